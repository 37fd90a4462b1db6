/*
 * Keeps the signs of one entity sorted by priority and gives each an offset from the entity's
 * point on the canvas. Adding or removing a sign lays out all lines again, from the bars upwards,
 * each line starting where the one below it ends. The signs apply their offsets themselves in
 * their next late frame.
 */
#include "game/match/view/HudElementAligner.h"

#include "engine/core/Rect.h"

namespace QV::Graphic {

static float heightOf(const HudCameraElement& item) {
  return item.object().rect()->size().y * item.object().localScale().y;
}

void HudElementAligner::AddItem(HudCameraElement& item, int priority, Line line) {
  // A sign added again is moved, not doubled.
  RemoveItem(&item);
  // Signs of equal priority keep the order in which they were added.
  auto above = std::find_if(m_Items.begin(), m_Items.end(), [&](const Item& i) { return i.priority > priority; });
  m_Items.insert(above, {&item, priority, line});
  layer(item);
  arrange();
}

void HudElementAligner::layer(HudCameraElement& item) const {
  item.object().setSiblingIndex(m_IsOnTop ? -1 : 0);
  item.givesWay = !m_IsOnTop;
}

void HudElementAligner::setOnTop(bool isOnTop) {
  if (std::exchange(m_IsOnTop, isOnTop) == isOnTop) return;
  for (Item& item : m_Items)
    if (item.element) layer(*item.element);
}

void HudElementAligner::RemoveItem(const HudCameraElement* item) {
  // Entries whose sign no longer exists are dropped along the way.
  if (std::erase_if(m_Items, [&](const Item& i) { return !i.element || i.element.get() == item; })) arrange();
}

void HudElementAligner::arrange() {
  float top = stack(FILL_BARS, 0);
  top = spread(NAME, top);
  spread(INLINE_INDICATORS, top);
  spread(RELOADING, -spread(RELOADING, 0));  // RELOADING hangs below the bars: the inner call returns its height
}

float HudElementAligner::stack(Line line, float from) {
  for (const Item& item : m_Items) {
    if (item.line != line || !item.element) continue;
    const float height = heightOf(*item.element);
    // The offset is that of the middle: bars 10 and 6 high stand at 5 and 13, and the next line
    // starts at 16.
    item.element->hudOffset = {0, from + height / 2};
    from += height;
  }
  return from;
}

float HudElementAligner::spread(Line line, float from) {
  float width = 0, height = 0;
  for (const Item& item : m_Items) {
    if (item.line != line || !item.element) continue;
    width += item.element->GetWidth();
    height = std::max(height, heightOf(*item.element));
  }
  // Centres the line: widths of 30 and 10 start at -20, with middles at -5 and 15. An empty line
  // has no height and returns `from` unchanged.
  float left = -width / 2;
  for (const Item& item : m_Items) {
    if (item.line != line || !item.element) continue;
    const float own = item.element->GetWidth();
    item.element->hudOffset = {left + own / 2, from + height / 2};
    left += own;
  }
  return from + height;
}

}  // namespace QV::Graphic
