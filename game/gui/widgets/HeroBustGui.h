#pragma once
#include "framework/gui/WindowKit.h"

namespace engine {
class MeshImage;
}

namespace QV::Gui {

// A hero's head and chest. Hair and hats may stick out above the rectangle; its lower edge cuts the hero off. A
// window's template adds one by the line `Who hero-bust 300x260`, and the window's code chooses the hero by
// `m_Who->show("Zoe")`.
class HeroBustGui : public Component {
 public:
  static constexpr bool NEEDS_RECT = true;
  void show(std::string_view mesh);
  void onFilled() override { fit(); }
  void onResized() override { fit(); }
  FIELDS(m_Figure)

 private:
  void fit();
  Ref<MeshImage> m_Figure;
};

}  // namespace QV::Gui
