#pragma once
#include "engine/interface/Label.h"

namespace Corvane::Core {

// Puts an icon and its texts side by side, with the middle of all at `offset`, however long the texts are. A text's
// pivot must be at the edge next to the icon; only CenterAmountAndIcon wants it at the text's left edge. Where the icon
// is a sprite, one label does all of this: "<icon=Gold> 250".
struct GuiTools {
  using Label = engine::Label;
  using Rect = engine::Rect;
  static void CenterRectTransformAndAmount(Rect& icon, Label& text, std::string_view content, float space,
                                           float offset = 0);
  static void CenterAmountAndIcon(Rect& icon, Label& text, std::string_view content, float space, float offset = 0);
  static void CenterTextWithRectTransformInside(Label& leftText, Rect& icon, Label& rightText, std::string_view left,
                                                std::string_view right, float space, float offset = 0);
  static void CenterTextAnchoredToLeft(Label& text);
};

}  // namespace Corvane::Core
