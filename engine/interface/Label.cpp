/*
 * Shapes a text, finds the size and lines with which it fits its rectangle, and draws it glyph by
 * glyph. The results are cached in two steps: m_Shaped depends on the text and its look, m_LaidOut
 * also on sizes, margins and space. Changes drop what they make stale, and laidOut() builds it
 * again when drawing, hit tests or bounds next ask for it.
 */
#include "engine/interface/Label.h"

#include "engine/core/ComponentClass.h"
#include "engine/pictures/Sprite.h"

namespace engine {

COMPONENT(Label)

namespace {
constexpr float SHRINKS_TO = 0.6f, BOLD = 0.022f, ITALIC = 0.2f;
// Letters on what is dull are light grey. Dullness leaves 0.4 of their light, and makes it bluer.
constexpr Color ON_DULL{1.85f, 1.85f, 0.8f};
}  // namespace

void Label::onFilled() {
  // Both caches go before hug(), which measures with shaped() and would otherwise get the old
  // text's size.
  m_Shaped.reset();
  m_LaidOut.reset();
  hug();
  redraw();
}

void Label::onResized() {
  // Only a wrapped text's height depends on the width. The layout needs no reset here, as
  // laidOut() compares the space itself.
  if (m_IsWrapped) hug();
  redraw();
}

void Label::hug() {
  if (!m_Hugs) return;
  Rect& rect = *object().rect();
  Vector2 size = preferredSize(m_Text, m_IsWrapped ? rect.size().x : 0);
  rect.setSize({m_IsWrapped ? rect.size().x : size.x, size.y});
}

void Label::setText(std::string_view text) {
  if (text == m_Text) return;
  m_Text = text;
  onFilled();
}

const Text& Label::shaped() const {
  if (!m_Shaped) m_Shaped.emplace(m_Text, look());
  return *m_Shaped;
}

Vector2 Label::preferredSize(std::string_view text, float width) const {
  // The margins are taken off the width before wrapping and added to the result: a width of 200
  // with margins of 10 leaves 180 for the letters. A width of 0 means no wrapping.
  Text::Room room{m_Size, width > 0 ? width - 2 * m_Margin.x : 0, m_Leading, m_Side};
  Vector2 size = text == m_Text ? shaped().measure(room) : Text(text, look()).measure(room);
  return size + m_Margin * 2;
}

// Lays the text out in full first, and a second time with limits only if it is too large and may
// be cut. The caller's room is changed on purpose: laidOut() reads its width afterwards to place
// the corner.
Text::Layout Label::layOut(Text::Room& room, Vector2 space) const {
  constexpr float SLIP = 0.5f;  // units by which a text may be too large, as in Text::fit
  Text::Layout layout = shaped().layOut(room);
  // The test for no lines also protects the division by their number below.
  const bool mayRunOn = m_HasTags || m_RunsOn || m_Hugs || layout.lines.empty();
  if (mayRunOn || (layout.size.x <= space.x + SLIP && layout.size.y <= space.y + SLIP)) return layout;
  const float line = layout.size.y / float(layout.lines.size());
  room.width = space.x;
  // As many whole lines as fit, but at least one: a height of 100 with lines of 30 gives 100.5 /
  // 30, so 3.
  room.lines = m_IsWrapped ? size_t(std::max((space.y + SLIP) / line, 1.0f)) : 1;
  return shaped().layOut(room);
}

const Label::LaidOut& Label::laidOut() const {
  Area space = area();
  Vector2 whole = space.size();
  // The glyph version is part of the key, so a change of the glyph sheet leads to a new layout
  // even if text and space are the same.
  if (m_LaidOut && m_LaidOut->glyphVersion == GlyphSheet::version() && m_LaidOut->space == whole) return *m_LaidOut;
  space.min += m_Margin;
  space.max = space.max - m_Margin;
  Vector2 size = space.size();
  Text::Room room{m_Size, m_IsWrapped ? size.x : 0, m_Leading, m_Side};
  room.size = shaped().fit(room, m_Smallest > 0 ? m_Smallest : m_Size * SHRINKS_TO, size);
  // Read before laying out: if that itself raises the version, the next call sees a difference and
  // lays out again.
  int version = GlyphSheet::version();
  Text::Layout layout = layOut(room, size);
  // Without a room width, the block is moved as a whole: a text 60 wide in a space of 100 starts
  // 20 further right when centered. With one, the corner stays at the left edge. The y axis points
  // up, so spare height is taken off the top.
  float spareX = room.width > 0 ? 0 : size.x - layout.size.x, spareY = size.y - layout.size.y;
  Vector2 corner{space.min.x + spareX * (m_Side == TextSide::Center  ? 0.5f
                                         : m_Side == TextSide::Right ? 1
                                                                     : 0),
                 space.max.y - spareY * (m_Height == TextHeight::Middle   ? 0.5f
                                         : m_Height == TextHeight::Bottom ? 1
                                                                          : 0)};
  return m_LaidOut.emplace(LaidOut{std::move(layout), room.size, corner, whole, version});
}

Area Label::textArea() const {
  const LaidOut& text = laidOut();
  if (text.layout.lines.empty()) return {text.corner, text.corner};
  // Starts inside out, so that the first line sets both sides. Without the return above, an empty
  // text would keep these bounds.
  Area area{{1e9f, 0}, {-1e9f, 0}};
  for (auto& line : text.layout.lines) {
    area.min.x = std::min(area.min.x, line.left);
    area.max.x = std::max(area.max.x, line.right);
  }
  area.min.y = -text.layout.size.y;
  return {area.min + text.corner, area.max + text.corner};
}

std::string Label::linkAt(Vector2 point) const {
  const LaidOut& text = laidOut();
  Vector2 at = point - text.corner;
  for (auto& glyph : text.layout.glyphs) {
    if (glyph.style->link < 0) continue;
    auto& line = text.layout.lines[size_t(glyph.line)];
    float reach = glyph.size * 0.6f;
    if (at.y <= line.top && at.y >= line.bottom && at.x >= glyph.pen.x - reach * 0.2f && at.x <= glyph.pen.x + reach)
      return shaped().links()[size_t(glyph.style->link)];
  }
  return "";
}

float Label::edgeOf(int character) const {
  // A character without a glyph of its own gets the place of the next glyph. Behind the last one,
  // the rightmost end of all lines counts.
  const LaidOut& text = laidOut();
  for (auto& glyph : text.layout.glyphs)
    if (glyph.character >= character) return text.corner.x + glyph.pen.x;
  return textArea().max.x;
}

// Draws a picture inside a text, as high as the letters. Only icons take the colour of the text.
static void drawSprite(Drawing& drawing, const Plane& plane, const Sprite& sprite, Vector2 pen, float size,
                       Color color) {
  Shape look;
  look.top = look.bottom = sprite.isIcon ? color : Color{}.withAlpha(color.a);
  // At size 100 the picture reaches from 5 to 105 beside the pen, and from 14 below the baseline
  // to 86 above it.
  Vector2 middle = pen + Vector2{0.55f, 0.36f} * size;
  Vector2 half{size / 2, size / 2};
  sprite.draw(drawing, plane, {middle - half, middle + half}, look);
}

void Label::draw(Drawing& drawing, const Plane& plane) {
  const LaidOut& text = laidOut();
  Drawing::Ink ink;
  auto write = [&](bool isShadow) {
    for (auto& glyph : text.layout.glyphs) {
      // Hidden characters are skipped only here, after the layout, so the visible ones don't move
      // as more appear.
      if (m_VisibleCharacters >= 0 && glyph.character >= m_VisibleCharacters) continue;
      const Text::Style& style = *glyph.style;
      Color color = style.hasColor ? style.color.withAlpha(style.color.a * m_Color.a) : m_Color;
      // Replaces colours from tags, too, but keeps their alpha. The shadow comes after this and so
      // keeps its own colour.
      if (drawing.isDull) color = ON_DULL.withAlpha(color.a);
      if (isShadow) color = m_ShadowColor.withAlpha(m_ShadowColor.a * color.a);
      ink.top = color;
      ink.bottom = isShadow ? color : color * m_Below;
      ink.outline = m_Outline;
      ink.outlineColor = isShadow ? color : m_OutlineColor.withAlpha(m_OutlineColor.a * color.a);
      ink.weight = m_Weight + glyph.weight + (style.isBold ? BOLD : 0);
      ink.slant = style.isItalic ? ITALIC : 0;
      Vector2 pen = text.corner + glyph.pen + (isShadow ? m_Shadow * glyph.size : Vector2{});
      if (glyph.sprite) {
        if (!isShadow) drawSprite(drawing, plane, *glyph.sprite, pen, glyph.size, color);
        continue;
      }
      drawing.glyph(plane, pen, glyph.glyph, glyph.size, ink, pen.y + glyph.size * 0.73f, pen.y);
    }
  };
  // The whole shadow is drawn first, so that no letter's shadow falls on its neighbour.
  if (m_Shadow.squaredLength() > 0) write(true);
  write(false);
}

}  // namespace engine
