#include "game/gui/widgets/HeroBustGui.h"

#include "engine/world/MeshImage.h"

namespace QV::Gui {

COMPONENT(HeroBustGui)

void HeroBustGui::show(std::string_view mesh) { m_Figure->setMesh(mesh); }

void HeroBustGui::fit() {
  constexpr float TALL = 2.17f, WIDE = 1.75f;  // size of the whole figure, in heights of the part that is seen
  constexpr float ASIDE = 0.05f;               // part of the width by which broad shoulders may stick out at each side
  const float height = object().rect()->size().y, aside = object().rect()->size().x * ASIDE;
  m_Figure->object().rect()->setSize({height * WIDE, height * TALL});
  get<Mask>()->setInset({-aside, 0, -aside, -height});
}

}  // namespace QV::Gui
