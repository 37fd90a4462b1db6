#pragma once
// The text of one counter (FPSModule.h), such as the frames in a second, in a corner of the screen. The component
// GuiFpsDisplay, on an object inside a canvas, shows the texts of all counters that are on.

#include "framework/modules/FPSModule.h"

namespace engine {
class Label;
}

namespace Corvane::Core {

class GuiFpsLabel {
 public:
  GuiFpsLabel(std::string name, engine::Object* parent, FPSAnchor anchor, engine::Vector2 labelPixelOffset,
              float labelFontSize);
  void UpdateText(const std::string& text);
  void DestroyGameObject();
  // How far the text is from its corner, towards the middle of the screen.
  void setPixelOffset(engine::Vector2 offset) {
    m_PixelOffset = offset;
    place();
  }
  void setFontSize(float size) {
    m_FontSize = size;
    place();
  }
  void setAnchor(FPSAnchor anchor) {
    m_AnchorSetting = anchor;
    place();
  }

 private:
  void place();
  engine::Ref<engine::Label> m_GuiText;
  engine::Vector2 m_PixelOffset;
  float m_FontSize;
  FPSAnchor m_AnchorSetting;
};

class GuiFpsDisplay : public engine::Component {
 public:
  NEEDS(m_Module)
  void onEnabled() override;
  void onFrame() override;
  void onDisabled() override;
  FIELDS(m_PixelOffset, m_FontSize, m_AlwaysOnTop)

 private:
  engine::Vector2 m_PixelOffset{20, 20};
  float m_FontSize = 28;
  bool m_AlwaysOnTop = true;  // true: drawn over its siblings
  engine::Ref<FPSModule> m_Module;
  std::vector<std::pair<engine::Ref<BaseCounter>, GuiFpsLabel>> m_Labels;
};

}  // namespace Corvane::Core
