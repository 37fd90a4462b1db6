#pragma once
// Something that is seen inside a canvas. A derived class says in draw() what it looks like, and calls redraw() when
// that changes. It needn't do so for moves, sizes, fading and masks.

#include "engine/core/Rect.h"
#include "engine/pictures/Drawing.h"

namespace engine {

class Tween;

// The base of components that change the look of everything below their object.
struct Veil {
  virtual ~Veil() = default;
  virtual float opacity() const { return 1; }
  virtual bool isDull() const { return false; }  // grey and dark, like a button that can't be used
};

class Graphic : public Component {
 public:
  static constexpr bool NEEDS_RECT = true;
  Color color() const { return m_Color; }
  void setColor(Color color);
  float alpha() const { return m_Color.a; }
  void setAlpha(float alpha) { setColor(m_Color.withAlpha(alpha)); }

  // Whether fingers touch this graphic instead of what lies behind. Such a finger presses or drags the nearest object,
  // this one or a parent, that can be pressed or dragged (Pointer.h).
  bool isTarget() const { return m_IsTarget; }
  void setTarget(bool isTarget) { m_IsTarget = isTarget; }
  virtual bool contains(Vector2 point) const;  // in the object's own space

  virtual Area area() const;  // in the object's own space
  void redraw() { m_IsOld = true; }

  void onFilled() override { redraw(); }
  void onEnabled() override { s_Changes++; }
  void onDisabled() override { s_Changes++; }
  void onResized() override { redraw(); }
  FIELDS(m_Color, m_IsTarget)

  // Grows whenever a graphic, canvas, group or mask is enabled or disabled.
  static inline uint32_t s_Changes = 0;

 protected:
  virtual void draw(Drawing& drawing, const Plane& plane) = 0;
  Color m_Color;
  bool m_IsTarget = true;

 private:
  friend class Canvas;
  // Draws it again if that is needed; false: nothing has changed.
  bool refresh(const Matrix& sheet, float alpha, bool isDull, const Opening& clip, int glyphVersion);
  Drawing m_Drawing;
  bool m_IsOld = true;
  uint32_t m_Moves = 0;
  int m_GlyphVersion = 0;
};

Tween fadeTo(Graphic& graphic, float alpha, float seconds);
Tween colorTo(Graphic& graphic, Color color, float seconds);

}  // namespace engine
