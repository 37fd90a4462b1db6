#include "engine/interface/Graphic.h"

#include "engine/core/ComponentClass.h"

namespace engine {

COMPONENT(Graphic)

void Graphic::setColor(Color color) {
  if (color == m_Color) return;
  m_Color = color;
  redraw();
}

Area Graphic::area() const { return {object().rect()->min(), object().rect()->max()}; }

bool Graphic::contains(Vector2 p) const {
  Area a = area();
  return p.x >= a.min.x && p.y >= a.min.y && p.x <= a.max.x && p.y <= a.max.y;
}

bool Graphic::refresh(const Matrix& sheet, float alpha, bool isDull, const Area& clip, int glyphVersion) {
  if (!m_IsOld && m_Moves == object().moves() && m_Drawing.alpha == alpha && m_Drawing.isDull == isDull &&
      m_Drawing.clip == clip && m_GlyphVersion == glyphVersion)
    return false;
  bool wasEmpty = m_Drawing.vertices.empty();
  m_Drawing.clear();
  m_Drawing.alpha = alpha, m_Drawing.isDull = isDull, m_Drawing.clip = clip;
  m_IsOld = false;
  const Matrix& world = object().world();
  m_Moves = object().moves(), m_GlyphVersion = glyphVersion;
  if (alpha > 0 && !clip.isEmpty()) draw(m_Drawing, Plane(sheet * world));
  return !wasEmpty || !m_Drawing.vertices.empty();
}

}  // namespace engine
