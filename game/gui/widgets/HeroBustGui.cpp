#include "game/gui/widgets/HeroBustGui.h"

#include "engine/world/MeshImage.h"

namespace QV::Gui {

COMPONENT(HeroBustGui)

void HeroBustGui::show(std::string_view mesh) { m_Figure->setMesh(mesh); }

void HeroBustGui::fit() {
  constexpr float TALL = 2.17f, WIDE = 1.75f;  // the whole of him, in heights of what is seen
  const float height = object().rect()->size().y;
  m_Figure->object().rect()->setSize({height * WIDE, height * TALL});
  get<Mask>()->setInset({-height, 0, -height, -height});
}

}  // namespace QV::Gui
