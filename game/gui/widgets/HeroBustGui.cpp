#include "game/gui/widgets/HeroBustGui.h"

#include "engine/world/MeshImage.h"

namespace QV::Gui {

COMPONENT(HeroBustGui)

void HeroBustGui::show(std::string_view mesh) { m_Figure->setMesh(mesh); }

void HeroBustGui::fit() {
  constexpr float TALL = 2.17f, WIDE = 1.75f;  // the whole of him, in heights of what is seen
  constexpr float ASIDE = 0.05f;               // of the width: broad shoulders end there
  const float height = object().rect()->size().y, aside = object().rect()->size().x * ASIDE;
  m_Figure->object().rect()->setSize({height * WIDE, height * TALL});
  get<Mask>()->setInset({-aside, 0, -aside, -height});
}

}  // namespace QV::Gui
