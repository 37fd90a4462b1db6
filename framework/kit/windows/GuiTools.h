#pragma once
#include "engine/interface/Label.h"

namespace Corvane::Core {

// Puts an icon and its texts side by side, with the middle of the whole at `offset`. The pivot of each text must be at
// its left edge, except for `leftText`, whose pivot must be at the right edge. If the icon is a sprite, a single label
// can show all of this instead: "<icon=coin> 250".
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
