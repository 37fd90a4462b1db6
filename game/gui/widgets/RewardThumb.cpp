/*
 * Shows a reward as a small mesh or, if it has none, as a sprite. A hero's skin goes before the
 * look's own mesh, and a reward without a look gets the "gift" sprite.
 */
#include "game/gui/widgets/RewardThumb.h"

#include "framework/gui/Window.h"
#include "game/gui/widgets/RewardLook.h"

namespace QV::Gui {

COMPONENT(RewardThumb)

void RewardThumb::show(const Server::RewardDataRaw& reward) {
  auto look = RewardLook::of(reward, m_Tables->tables(), *m_Localization);
  std::string mesh = !look ? "" : look->hero ? look->hero->skin : look->mesh;
  m_Model->object().setActive(!mesh.empty());
  if (!mesh.empty()) m_Model->setMesh(mesh);
  m_Picture->object().setActive(mesh.empty());
  if (mesh.empty()) m_Picture->setSprite(look ? look->sprite : "gift");
}

}  // namespace QV::Gui
