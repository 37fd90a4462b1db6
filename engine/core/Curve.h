#pragma once
// Values that change over time, described by points. Templates write them as lists: [0,0 0.4,1.2 1,1] is a smooth curve
// through three points, [#fff@0 #ff000080@1] a gradient.

#include "engine/core/Value.h"

namespace engine {

class Curve {
 public:
  Curve() = default;
  explicit Curve(std::vector<Vector2> points);  // x: time, y: value
  float at(float time) const;                   // outside of the points, the value of the nearest one
  bool isEmpty() const { return m_Points.empty(); }
  const std::vector<Vector2>& points() const { return m_Points; }

 private:
  std::vector<Vector2> m_Points;
  std::vector<float> m_Slopes;
};
void read(const Value& from, Curve& to);

class Gradient {
 public:
  struct Stop {
    float time;
    Color color;
  };
  Gradient(Color color = {}) : m_Stops{{0, color}} {}
  explicit Gradient(std::vector<Stop> stops);
  Color at(float time) const;

 private:
  std::vector<Stop> m_Stops;
};
void read(const Value& from, Gradient& to);  // a colour without a time is a gradient of that colour only

}  // namespace engine
