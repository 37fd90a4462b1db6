#pragma once
#include "engine/interface/Label.h"

namespace Corvane::Core {

// Puts an icon and the texts beside it side by side, and their middle at `offset`, however long the texts are. It wants
// the pivots of texts at the edge that lies next to the icon, that of a text before an icon at its left one. Where the
// icon is a sprite, one label does all of this: "<icon=Gold> 250".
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
