#include "game/match/field/GroundWay.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Time.h"
#include "engine/world/Camera.h"
#include "game/match/hub/Units.h"
#include "simulation/field/GameMapData.h"

using namespace engine;

namespace QV::Game {

COMPONENT(GroundWay)

void GroundWay::show(Sight& sight, const Camera& camera) {
  constexpr float STEP = 1.6f, FIRST = 2, SPEED = 2;  // SPEED in units a second, the others in units
  float length = 0;
  for (size_t i = 1; i < m_Points.size(); i++) length += (m_Points[i] - m_Points[i - 1]).length();
  sight.flats.begin(0, true);
  float next = FIRST + float(std::fmod(Time::now() * SPEED, STEP)), start = 0;
  for (size_t i = 1; i < m_Points.size(); i++) {
    const Vector3 way = m_Points[i] - m_Points[i - 1], ahead = normalized(way), right = cross(Vector3::up(), ahead);
    const float end = start + way.length();
    for (; next < end; next += STEP) {
      const Vector3 place = m_Points[i - 1] + ahead * (next - start) + Vector3{0, 0.12f, 0};
      if (!camera.sees(place, 1)) continue;
      const float alpha = clamp01((next - FIRST) / STEP) * clamp01((length - next) / STEP);  // arrows fade in and out
      const auto draw = [&](float size, Color color) {
        sight.flats.add(place, right * size, ahead * size, color.withAlpha(color.a * alpha), {Flat::Arrow, 0.2f, 1, 0});
      };
      draw(m_Size * 1.25f, {0, 0, 0, 0.4f});  // a dark edge: yellow arrows get lost on sand
      draw(m_Size, m_Color);
    }
    start = end;
  }
}

std::vector<Vector3> straightWay(const GameMapData& map, Vec2 from, Fixed height, Vec2 to) {
  // Units. From the ground, the line steps up onto anything lower than this, such as a platform, but not onto a bridge.
  constexpr Fixed HIGHEST_STEP = 1;
  std::vector<Vector3> points;
  const Vec2 whole = to - from;
  const int steps = whole.length().floor() + 1;  // each of up to a unit
  for (int i = 0; i <= steps; i++) {
    const Vec2 place = from + whole * Fixed::ratio(i, steps);
    height = map.GetHeightForPosition(place, fixed::max(height, HIGHEST_STEP), 0);
    points.push_back(toWorld(place, height));
  }
  return points;
}

}  // namespace QV::Game
