#include "simulation/maps/Refuges.h"

#include "simulation/field/Layers.h"
#include "simulation/maps/MapDraft.h"

namespace {
constexpr Fixed HERO = 0.4_fp, TALL = 1.9_fp;                  // a hero's half width, without elbows, and his height
constexpr Fixed LOWEST_SHOT = 0.75_fp, HIGHEST_SHOT = 1.2_fp;  // above the feet of whoever holds the gun

class Range {
 public:
  Range(const Assets& assets, const GameMapData& map) : m_Assets(assets), m_Map(map) {}

  // Heights on which one could stand there, the highest first.
  std::vector<Fixed> floorsAt(Vec2 place) const {
    std::vector<Fixed> floors;
    for (Fixed below = MapDraft::SKY; floors.empty() || floors.back() > 0; below = floors.back() - STEP_UP * 2) {
      const Fixed floor = m_Map.GetHeightForPosition(place, fixed::max(below, 0), 0);
      if (!floors.empty() && floor >= floors.back()) break;
      floors.push_back(floor);
    }
    std::erase_if(floors, [&](Fixed floor) {
      const Band body{floor + 0.1_fp, floor + TALL};
      return isBlocked(m_Map, PlacedShape(Shape2D::circle(HERO), place, 0), body,
                       EngineLayers::BulletCheckMask | EngineLayers::MapMask);
    });
    return floors;
  }

  // Raised ground needs no way that leads there: players also land on it or climb up.
  bool canBeAt(Vec2 place, Fixed floor) const { return floor > STEP_UP || canWalkTo(place, floor); }

  bool canBeHit(Vec2 place, Fixed floor) const {
    constexpr int DIRECTIONS = 16;
    for (const Fixed away : {1.5_fp, 2.5_fp, 3.5_fp})
      for (int i = 0; i < DIRECTIONS; i++) {
        const Vec2 from = place + rotate({0, away}, fixed::TWO_PI * i / DIRECTIONS);
        for (const Fixed feet : floorsAt(from))
          if (canWalkTo(from, feet) && hits(from, feet, place, floor)) return true;
      }
    return false;
  }

 private:
  bool canWalkTo(Vec2 place, Fixed floor) const {
    const NavMeshArea* area = m_Map.GetNavmeshArea(place, floor);
    const auto* mesh = m_Assets.find<NavMesh>(area ? area->navmesh : m_Map.mainNavMesh);
    return mesh && mesh->contains(place, ~uint64_t(0));
  }

  // Whether somebody at `from` hits a player at `place` with every gun.
  bool hits(Vec2 from, Fixed feet, Vec2 place, Fixed floor) const {
    if (feet + LOWEST_SHOT < floor || feet + HIGHEST_SHOT > floor + TALL) return false;
    const Vec2 way = place - from;
    const PlacedShape flight(Shape2D::box({way.length() / 2, 0.05_fp}), from + way / 2,
                             signedAngle(Vec2::right(), way));
    return !isBlocked(m_Map, flight, {feet + LOWEST_SHOT, feet + HIGHEST_SHOT}, EngineLayers::LineOfSightCheckMask);
  }

  const Assets& m_Assets;
  const GameMapData& m_Map;
};
}  // namespace

std::vector<Refuge> refugesOn(const Assets& assets, const GameMapData& map) {
  std::vector<Refuge> refuges;
  const Range range(assets, map);
  const Vec2 end = map.mapAreaDefinition.rightBottom;
  for (Fixed x = -end.x + 1; x < end.x; x += 1)
    for (Fixed y = -end.y + 1; y < end.y; y += 1)
      for (const Fixed floor : range.floorsAt({x, y}))
        if (range.canBeAt({x, y}, floor) && !range.canBeHit({x, y}, floor)) refuges.push_back({{x, y}, floor});
  return refuges;
}
