/*
 * Sets the texts first, as their widths depend on them, then adds up the widths and gaps and
 * places the parts from left to right. The row starts half its width before the offset. Just x is
 * changed, so each part keeps its height.
 */
#include "framework/kit/windows/GuiTools.h"

namespace Corvane::Core {

static void moveTo(engine::Rect& rect, float x) { rect.setAnchoredPosition({x, rect.anchoredPosition().y}); }

static float widthOf(const engine::Label& text) {  // the width that is seen
  // A text wider than its rectangle counts with the rectangle's width.
  return text.text().empty() ? 0 : std::min(text.preferredSize().x, text.object().rect()->size().x);
}

void GuiTools::CenterRectTransformAndAmount(Rect& icon, Label& text, std::string_view content, float space,
                                            float offset) {
  text.setText(content);
  // With an icon of 40, a gap of 10 and a text of 50, the row is 100 wide and starts at -50. The
  // icon is placed by its middle, at -30, and the text by its left edge, at 0.
  const float width = icon.size().x, start = offset - (width + space + widthOf(text)) / 2;
  moveTo(icon, start + width / 2);
  moveTo(*text.object().rect(), start + width + space);
}

void GuiTools::CenterAmountAndIcon(Rect& icon, Label& text, std::string_view content, float space, float offset) {
  text.setText(content);
  const float width = icon.size().x, start = offset - (width + widthOf(text) + space) / 2;
  moveTo(*text.object().rect(), start);
  moveTo(icon, start + widthOf(text) + space + width / 2);
}

void GuiTools::CenterTextWithRectTransformInside(Label& leftText, Rect& icon, Label& rightText, std::string_view left,
                                                 std::string_view right, float space, float offset) {
  leftText.setText(left);
  rightText.setText(right);
  const float width = icon.size().x, before = widthOf(leftText);
  const float start = offset - (width + before + widthOf(rightText) + 2 * space) / 2;
  // This text is placed by its right edge, hence its own width is added.
  moveTo(*leftText.object().rect(), start + before);
  moveTo(icon, start + before + space + width / 2);
  moveTo(*rightText.object().rect(), start + before + space + width + space);
}

void GuiTools::CenterTextAnchoredToLeft(Label& text) { moveTo(*text.object().rect(), -widthOf(text) / 2); }

}  // namespace Corvane::Core
