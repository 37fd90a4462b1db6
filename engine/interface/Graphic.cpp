/*
 * Holds what graphics share: a drawing that is kept between frames and made again only when
 * something it depends on has changed. Setters mark it as old, and the canvas calls refresh() to
 * bring it up to date.
 */
#include "engine/interface/Graphic.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Tween.h"

namespace engine {

COMPONENT(Graphic)

void Graphic::setColor(Color color) {
  if (color == m_Color) return;
  m_Color = color;
  redraw();
}

Area Graphic::area() const { return {object().rect()->min(), object().rect()->max()}; }

bool Graphic::contains(Vector2 point) const { return area().contains(point); }

bool Graphic::refresh(const Matrix& sheet, float alpha, bool isDull, const Opening& clip, int glyphVersion) {
  if (!m_IsOld && m_Moves == object().moves() && m_Drawing.alpha == alpha && m_Drawing.isDull == isDull &&
      m_Drawing.clip == clip && m_GlyphVersion == glyphVersion)
    return false;
  bool wasEmpty = m_Drawing.vertices.empty();
  m_Drawing.clear();
  m_Drawing.alpha = alpha;
  m_Drawing.isDull = isDull;
  m_Drawing.clip = clip;
  // Cleared before draw(), so that a redraw() called from there isn't lost.
  m_IsOld = false;
  const Matrix& world = object().world();
  m_Moves = object().moves();
  m_GlyphVersion = glyphVersion;
  // A faded or fully clipped graphic stays empty, but its state is noted, so it isn't tried again
  // until something changes.
  if (alpha > 0 && !clip.isEmpty()) draw(m_Drawing, Plane(sheet * world));
  // From empty to empty is no change, which spares the canvas rebuilding its painting.
  return !wasEmpty || !m_Drawing.vertices.empty();
}

Tween fadeTo(Graphic& graphic, float alpha, float seconds) {
  return tween(graphic, &Graphic::alpha, &Graphic::setAlpha, alpha, seconds);
}

Tween colorTo(Graphic& graphic, Color color, float seconds) {
  return tween(graphic, &Graphic::color, &Graphic::setColor, color, seconds);
}

}  // namespace engine
