#pragma once
// Arrows on the ground that run towards a place, around corners too.

#include "engine/world/Visible.h"
#include "lockstep/physics/Transforms.h"

class GameMapData;

namespace QV::Game {

class GroundWay : public engine::Visible {
 public:
  void setWay(std::vector<engine::Vector3> points) { m_Points = std::move(points); }
  void setColor(engine::Color color) { m_Color = color; }
  void show(engine::Sight& sight, const engine::Camera& camera) override;
  FIELDS(m_Color, m_Size)

 private:
  engine::Color m_Color;
  float m_Size = 0.55f;  // units from an arrow's middle to its edge
  std::vector<engine::Vector3> m_Points;
};

// Points on the ground along the straight line from `from` to `to`, also over raised ground. `height` is the height at
// which the line begins: it decides whether the line leads over a bridge or below it.
std::vector<engine::Vector3> straightWay(const GameMapData& map, Vec2 from, Fixed height, Vec2 to);

}  // namespace QV::Game
