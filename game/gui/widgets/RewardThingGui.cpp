/*
 * Draws a reward with one of four parts, a bust, a whole model, a weapon or a flat picture, and
 * switches the other three off. show() chooses the part and keeps both the reward and its look,
 * which the download handler, showWhole() and the details rely on later. ShopRewardGui puts texts
 * around such a thing and reads them from the look that show() has just stored.
 */
#include "game/gui/widgets/RewardThingGui.h"

#include "engine/world/MeshImage.h"
#include "game/gui/widgets/RewardDetails.h"
#include "game/gui/widgets/RewardTitle.h"
#include "game/heroes/LegendsManager.h"

namespace QV::Gui {
using Server::RewardType;

COMPONENT(RewardThingGui)
COMPONENT(ShopRewardGui)
OPERATION(RewardThingGui, press)

bool RewardThingGui::show(const Server::RewardDataRaw& reward) {
  auto look = RewardLook::of(reward, *m_LegendsManager);
  // Without a look the object is hidden, and m_Reward and m_Look stay as they were.
  object().setActive(look.has_value());
  if (!look) return false;
  m_Reward = reward;
  if (!look->word.empty()) look->tint = Color();  // white, not look->color: m_Light behind the word has that colour
  m_Look = *look;
  m_Light->setShadowColor(look->color.withAlpha(0.6f));
  const bool isHero = reward.type == RewardType::HeroSkin || (reward.type == RewardType::HeroCard && !m_HasCards);
  // An unknown hero has no bust to show, so he falls through to the model or the flat picture.
  if (isHero && !look->isUnknown) {
    showOnly(*m_Bust);
    m_Bust->show(look->mesh);
  } else if (reward.type == RewardType::HeroWeapon) {
    showOnly(*m_Gun);
    m_Gun->setMesh(look->mesh);
  } else if (look->ground.empty() && !look->mesh.empty()) {
    setMesh(look->mesh);
  } else {
    showOnly(*m_Flat);
    m_Flat->show(*look);
  }
  return true;
}
// Until the reward's own mesh is downloaded, RewardLook::of() gives another one. LegendsManager reports the download.
void RewardThingGui::ConnectEvents() {
  hear<Meta::LegendsManager>([this](auto& heroes) {
    // A look without a mesh has no download to wait for. For the others the look is worked out
    // again, and only a different mesh leads to a new show().
    const auto look = m_Look.mesh.empty() ? std::nullopt : RewardLook::of(m_Reward, heroes);
    if (!look || look->mesh == m_Look.mesh) return;
    // Has to be read before show(), which picks the bust again for a hero and would lose the full
    // figure.
    const bool isWhole = m_Model->object().isSwitchedOn();
    show(m_Reward);
    if (isWhole) showWhole();
  });
}
void RewardThingGui::setMesh(const std::string& mesh) {
  showOnly(*m_Model);
  m_Model->setMesh(mesh);
}
void RewardThingGui::showWhole() {
  // Does nothing unless the bust is on, so it may be called for other rewards too.
  if (m_Bust->object().isSwitchedOn()) setMesh(m_Look.mesh);
}
bool RewardThingGui::hasMore() const { return hasDetails(m_Reward); }
void RewardThingGui::press() { openDetails(*m_EventAggregator, m_Reward, {m_Reward.param}); }
void RewardThingGui::showOnly(const Component& part) {
  // The casts give the four parts one common type, so that their addresses can be compared with
  // that of `part`.
  for (const Component* each : {static_cast<Component*>(m_Bust.get()), static_cast<Component*>(m_Model.get()),
                                static_cast<Component*>(m_Gun.get()), static_cast<Component*>(m_Flat.get())})
    each->object().setActive(each == &part);
}

void ShopRewardGui::show(const Server::RewardDataRaw& reward) {
  object().setActive(m_Thing->show(reward));
  // Read after m_Thing->show(), which fills the look.
  const RewardLook& look = m_Thing->look();
  if (m_Title) m_Title->setText(look.isUnknown ? look.name : look.title);
  m_Amount->setText(rewardAmount(reward, look, *m_Localization));
  if (auto* button = get<Button>()) button->setEnabled(m_Thing->hasMore());
}

}  // namespace QV::Gui
