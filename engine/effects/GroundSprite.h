#pragma once
// A flat sign that lies in its object's x-z plane: the ring of an area, a countdown, an arrow, a shadow.
//
//   Area  GroundSprite shape=Disc size=8,8 color=enemy edge=0.04

#include "engine/world/Flats.h"
#include "engine/world/Visible.h"

namespace engine {

class GroundSprite : public Visible {
 public:
  void setShape(Flat shape) { m_Shape = shape; }
  Color color() const { return m_Color; }
  void setColor(Color color) { m_Color = color; }
  void setAlpha(float alpha) { m_Color.a = alpha; }
  void setSize(Vector2 size) { m_Size = size; }
  Vector2 size() const { return m_Size; }
  void setAmount(float amount) { m_Amount = amount; }
  float amount() const { return m_Amount; }
  void setEdge(float edge) { m_Edge = edge; }

  void show(Sight& sight, const Camera& camera) override;
  FIELDS(m_Shape, m_Size, m_Color, m_Edge, m_Amount, m_Glow, m_Lift, m_Reach, m_Spin, m_Pulse)

 private:
  Flat m_Shape = Flat::Disc;
  Vector2 m_Size{1, 1};  // in x and z
  Color m_Color;
  float m_Edge = 0.06f, m_Amount = 1, m_Glow = 0;
  float m_Lift = 0.04f;  // units above the ground
  float m_Reach = 0;     // units by which it is drawn nearer to the eye, so that a kerb in front doesn't hide it
  // m_Spin: degrees a second. m_Pulse: the part of its size by which the sprite grows and shrinks, once a second.
  float m_Spin = 0, m_Pulse = 0;
};

}  // namespace engine
