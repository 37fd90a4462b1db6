#pragma once
// Bands in the world: a Beam through given points, and a Trail that an object leaves behind.
//
//   Tracer  Trail time=0.15 width=0.12 colors=[#fff2a0 #ff9a1f00@1]

#include <deque>

#include "engine/core/Curve.h"
#include "engine/world/Flats.h"
#include "engine/world/Visible.h"

namespace engine {

class Ribbon : public Visible {
 public:
  const Gradient& colors() const { return m_Colors; }
  void setColors(Gradient colors) { m_Colors = std::move(colors); }
  FIELDS(m_Width, m_Widths, m_Colors, m_Shape, m_Glow, m_IsOnGround)

 protected:
  struct Point {
    Vector3 place;
    float part;  // how far along the band, or how old, from 0 to 1
  };
  void draw(Sight& sight, const Camera& camera, const std::vector<Point>& points) const;

 private:
  float m_Width = 0.1f;
  Curve m_Widths;  // along the band; multiplied by m_Width
  Gradient m_Colors{Color()};
  Flat m_Shape = Flat::Beam;
  float m_Glow = 0;
  bool m_IsOnGround = false;  // lies flat instead of turning to the camera
};

class Beam : public Ribbon {
 public:
  void setPoints(std::vector<Vector3> points) { m_Points = std::move(points); }  // in the object's space
  const std::vector<Vector3>& points() const { return m_Points; }
  void show(Sight& sight, const Camera& camera) override;
  FIELDS(m_Points)

 private:
  std::vector<Vector3> m_Points;
};

class Trail : public Ribbon {
 public:
  void clear() { m_Places.clear(); }
  void setTime(float seconds) { m_Time = seconds; }
  void setEmitting(bool isEmitting) { m_IsEmitting = isEmitting; }
  void onEnabled() override;
  void onLateFrame() override;
  void show(Sight& sight, const Camera& camera) override;
  FIELDS(m_Time, m_Step)

 private:
  struct Place {
    Vector3 at;
    double when;
  };
  float m_Time = 0.4f;   // seconds for which a place stays; 0: for ever
  float m_Step = 0.15f;  // units between two places
  bool m_IsEmitting = true;
  std::deque<Place> m_Places;  // the oldest first
};

}  // namespace engine
