/*
 * Answers where one can stand, walk, spawn and get off, from map data loaded as an asset. Height
 * questions use a grid to find the height areas nearby, then test them exactly in each area's own
 * turned axes. Navigation questions first look for a raised area at the position and height, and
 * fall back to the main mesh. Spawn points are drawn from the frame's random numbers and pulled
 * onto that mesh. For the payload, progress and next targets follow from the number of checkpoints
 * passed.
 */
#include "simulation/field/GameMapData.h"

#include "simulation/model/Frame.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/WorldComponents.h"

// GetMaxYForPosition and IsNearUpperRoof treat each height area as this much smaller on every side.
static constexpr Fixed INSET = 0.2_fp;

static const GameMapData NO_MAP;

// Falls back to an empty static map, so callers get a reference that stays valid even if the asset
// isn't found.
const GameMapData& mapData(const Frame& f) {
  auto* map = f.assets.find<GameMapData>(f.Config().Map);
  return map ? *map : NO_MAP;
}

const NavMesh& GameMapData::mesh(const Frame& f, AssetRef id) const {
  // Stands in for a mesh that isn't found, so the result can be used without a null check.
  static const NavMesh none({});
  auto* found = f.assets.find<NavMesh>(id);
  return found ? *found : none;
}

// Rebuilds the placed shapes and the grid along with the list. The grid returns indexes that are
// used for both m_HeightAreas and m_Placed, so the three must keep the same order and change
// together.
void GameMapData::setHeightAreas(std::vector<HeightArea> areas) {
  m_HeightAreas = std::move(areas);
  m_Placed.clear();
  for (const HeightArea& area : m_HeightAreas) m_Placed.emplace_back(area.box, area.center, area.rotation);
  m_HeightGrid.fill(m_Placed);
}

// The position along the area's own sides, from its center.
static Vec2 localTo(const PlacedShape& area, Vec2 position) {
  return {dot(position - area.center, area.right), dot(position - area.center, area.up)};
}

static bool touches(const PlacedShape& area, Vec2 position, Fixed radius, Fixed inset = 0) {
  Vec2 local = localTo(area, position), size = area.extents - Vec2{inset, inset};
  // How far the position lies beyond each side; negative means within. If it is beyond both, the
  // corner decides: with radius 0.5, a point 0.4 beyond both sides doesn't touch, as 0.16 + 0.16
  // is more than 0.25.
  Fixed x = fixed::abs(local.x) - size.x, y = fixed::abs(local.y) - size.y;
  return x <= radius && y <= radius && (x < 0 || y < 0 || x * x + y * y <= radius * radius);
}

static Fixed surface(const HeightArea& area, const PlacedShape& placed, Vec2 position, Fixed radius) {
  if (!area.isRamp()) return area.sideHeigh;
  Fixed x = localTo(placed, position).x, half = placed.extents.x, flat = area.fractOffset;
  // Runs from 0 at the ramp's lowest point to 1 where the level share begins. One slope with half
  // length 4, flat 0.2 and radius 0 reaches 1 at x = 2.4: (0.3 + 0.5) / 0.8. On a single slope the
  // radius shifts the probe towards the low end.
  Fixed part =
      area.isFlat ? ((x - radius) / half / 2 + 0.5_fp) / (1 - flat) : (fixed::abs(x) / half - flat) / (1 - flat);
  return fixed::lerp(area.middleHeigh, area.sideHeigh, part);
}

Fixed GameMapData::GetHeightForPosition(Vec2 position, Fixed expectedHeigh, Fixed radius) const {
  // With a negative radius, touches() asks for positions at least that deep inside an area. The
  // grid can't search a negative reach, so it gets 0.
  Fixed reach = fixed::max(radius, 0);
  Fixed height = 0;
  for (int32_t index : m_HeightGrid.near(position, {reach, reach})) {
    const HeightArea& area = m_HeightAreas[size_t(index)];
    const PlacedShape& placed = m_Placed[size_t(index)];
    // An area whose highest point isn't above the height found so far can't change the result,
    // which spares the shape test.
    if (expectedHeigh >= area.fromHeight && height < area.sideHeigh && touches(placed, position, radius))
      height = fixed::max(height, surface(area, placed, position, radius));
  }
  return height;
}

Fixed GameMapData::GetMaxYForPosition(Vec2 position, Fixed expectedH, Fixed height, Fixed radius) const {
  Fixed limit = fixed::LARGEST;
  for (int32_t index : m_HeightGrid.near(position, {radius, radius})) {
    const HeightArea& area = m_HeightAreas[size_t(index)];
    // Undersides lower than the head don't count as a ceiling. Feet at 0, height 2 and an
    // underside at 3 give 1. With nothing above, the result is LARGEST minus the height, not
    // LARGEST itself.
    if (area.fromHeight >= expectedH + height && area.fromHeight < limit &&
        touches(m_Placed[size_t(index)], position, radius, INSET))
      limit = area.fromHeight;
  }
  return limit - height;
}

bool GameMapData::IsNearUpperRoof(Vec2 position, Fixed h, Fixed characterRadius, Fixed characterHeight) const {
  constexpr Fixed REACH = 2;
  std::optional<Fixed> headRoom;  // computed only where there is a roof
  for (int32_t index : m_HeightGrid.near(position, {REACH, REACH})) {
    const HeightArea& area = m_HeightAreas[size_t(index)];
    const PlacedShape& placed = m_Placed[size_t(index)];
    // Leaves out areas with a negative underside, tops no higher than the feet, and ramps that
    // begin at or below the feet.
    if (area.fromHeight < 0 || area.sideHeigh <= h || (area.isRamp() && area.fromHeight <= h)) continue;
    if (!headRoom) headRoom = GetMaxYForPosition(position, h, characterHeight, characterRadius);
    // The feet can't rise to this area's underside, because something above the character stops
    // them first.
    if (area.fromHeight >= *headRoom) continue;
    // The character stands beside this area, not on it.
    if (touches(placed, position, REACH, INSET) && !touches(placed, position, characterRadius, INSET) &&
        surface(area, placed, position, 0) > h)
      return true;
  }
  return false;
}

Fixed GameMapData::GetTeleportH(Vec2 position, Fixed checkH) const {
  for (const TeleportEdge& edge : teleportHAreas)
    if (edge.downH <= checkH && sqrDistance(position, edge.position) < 0.25_fp) return edge.topH;
  return -1;
}

const NavMeshArea* GameMapData::GetNavmeshArea(Vec2 position, Fixed h) const {
  for (const NavMeshArea& area : navmeshAreas)
    if (area.h <= h && area.IsInside(position)) return &area;
  return nullptr;
}

const NavMesh& GameMapData::GetNavmesh(const Frame& f, Vec2 position, Fixed h) const {
  const NavMeshArea* area = GetNavmeshArea(position, h);
  return area ? mesh(f, area->navmesh) : GetMainNavmesh(f);
}

Vec2 GameMapData::GetPointOnEdgeOfNavmesh(Vec2 position, Fixed h, Vec2 target) const {
  const NavMeshArea* area = GetNavmeshArea(position, h);
  if (!area) return target;
  // Several areas can share one mesh and then count as one raised part. If the target's position
  // is within that part too, walking straight to it needs no crossing of the border, so the
  // nearest way off is taken.
  bool sameMesh = std::any_of(navmeshAreas.begin(), navmeshAreas.end(), [&](const NavMeshArea& other) {
    return other.navmesh == area->navmesh && other.IsInside(target);
  });
  return sameMesh ? area->ComputeNearLeavePoint(position) : area->ComputeCrossLeavePoint(position, target);
}

bool NavMeshArea::IsInside(Vec2 position) const {
  Vec2 way = position - center;
  // Too far away, however the area is turned.
  if (fixed::max(fixed::abs(way.x), fixed::abs(way.y)) > halfSize.x + halfSize.y + 1) return false;
  Vec2 local = rotate(way, -rotation);
  // The border itself counts as outside.
  return fixed::abs(local.x) < halfSize.x && fixed::abs(local.y) < halfSize.y;
}

Vec2 NavMeshArea::awayFromEdge(Vec2 position, Fixed margin) const {
  Vec2 local = rotate(position - center, -rotation);
  // A margin wider than the area leaves only its middle: half size 3 by 1 with margin 2 gives a
  // reach of 1 by 0.
  const Vec2 reach{fixed::max(halfSize.x - margin, 0), fixed::max(halfSize.y - margin, 0)};
  if (fixed::abs(local.x) <= reach.x && fixed::abs(local.y) <= reach.y) return position;
  local = {std::clamp(local.x, -reach.x, reach.x), std::clamp(local.y, -reach.y, reach.y)};
  return center + rotate(local, rotation);
}

Vec2 NavMeshArea::ComputeNearLeavePoint(Vec2 from) const {
  Vec2 best = from;
  Fixed bestDistance = fixed::LARGEST;
  // Takes edges whatever their inMain says. Without a border, the walker's own position comes
  // back.
  for (const Edge& edge : border) {
    Vec2 point = NearestPointToLineSegment(edge.point, edge.direction, from);
    Fixed distance = sqrDistance(from, point);
    if (distance < bestDistance) {
      bestDistance = distance;
      best = point;
    }
  }
  return best;
}

namespace {
struct Crossing {
  bool found;
  Vec2 point;  // if not found: the end of the edge to head for
};
}  // namespace

static Crossing crossing(const NavMeshArea::Edge& edge, Vec2 from, Vec2 way) {
  Fixed parallel = cross(way, edge.direction);
  if (parallel == 0) return {false, edge.point};
  // Both are shares of their line's length, from 0 to 1. From (0, 0) along (4, 0), an edge at (2,
  // -1) with direction (0, 2) gives 0.5 for both, so they cross at (2, 0).
  Fixed onEdge = cross(edge.point - from, way) / parallel, onWay = cross(edge.point - from, edge.direction) / parallel;
  if (onEdge < 0) return {false, edge.point};
  if (onEdge > 1 || onWay < 0 || onWay > 1) return {false, edge.point + edge.direction};
  return {true, from + way * onWay};
}

// The point where the straight way from `from` to `to` crosses the area's border; of several such points, the one
// nearest to `to`. If the way doesn't cross the border: a point of the border near `to`, from which walkers get onto
// the main mesh.
Vec2 NavMeshArea::ComputeCrossLeavePoint(Vec2 from, Vec2 to) const {
  Vec2 best = to;
  Fixed bestDistance = fixed::LARGEST;
  bool crossed = false;
  for (const Edge& edge : border) {
    auto [found, point] = crossing(edge, from, to - from);
    // The first real crossing discards the best edge end so far, however near to the target it
    // was. From then on only crossings compete; until then only edges that lead to the main mesh
    // do.
    if (found && !crossed) {
      crossed = true;
      bestDistance = fixed::LARGEST;
    }
    if (crossed ? !found : !edge.inMain) continue;
    Fixed distance = sqrDistance(point, to);
    if (distance < bestDistance) {
      bestDistance = distance;
      best = point;
    }
  }
  return best;
}

bool GameMapData::IsInsideOffmapPart(Vec2 pos) const {
  return std::any_of(offMapAreas.begin(), offMapAreas.end(),
                     [pos](const Spawnpoint& area) { return area.IsInside(pos); });
}

const Building* GameMapData::buildingAt(Vec2 pos) const {
  auto found = std::ranges::find_if(buildings, [pos](const Building& house) { return house.box.IsInside(pos); });
  return found == buildings.end() ? nullptr : &*found;
}

bool GameMapData::IsInsidePlayerSpawnarea(Vec2 position, int areaIndex) const {
  // An index without an area, including a negative one, which the cast makes huge, allows every
  // position.
  return size_t(areaIndex) >= playerSpawnAreasByTeam.size() ||
         playerSpawnAreasByTeam[size_t(areaIndex)].IsInside(position);
}

Vec2 GameMapData::GetRandomPointForPlayer(Frame& f, int areaIndex, const MapAndEnviroment* zone) const {
  constexpr int TRIES = 5;
  Vec2 point;
  // Draws again while the point is inside a building, but keeps the fifth even if it is. The test
  // sees the point after the pull onto the mesh, which could have moved it indoors.
  for (int i = 0; i < TRIES && (i == 0 || IsInsideHideableBuilding(point)); i++) {
    point = size_t(areaIndex) < playerSpawnAreasByTeam.size()
                ? playerSpawnAreasByTeam[size_t(areaIndex)].GetRamdomInside(f.RNG())
                : mapAreaDefinition.GetRandomPointInside(f.RNG(), zone);
    point = GetMainNavmesh(f).closestPoint(point, 5, f.Global().NavMeshRegions).value_or(point);
  }
  return point;
}

bool GameMapData::GetRandomPointOnMainNavmesh(Frame& f, Vec2& position) const {
  // Overwrites the caller's position even on failure, then with a point that is off the mesh.
  position = mapAreaDefinition.GetRandomPointInside(f.RNG(), &f.Global().mapData);
  std::optional<Vec2> onMesh = GetMainNavmesh(f).closestPoint(position, 5, f.Global().NavMeshRegions);
  if (onMesh) position = *onMesh;
  return onMesh.has_value();
}

Fixed PayloadPath::ComputePathPercent(const Payload& mech, const Transform2D& transform) const {
  if (mech.side >= paths.size() || paths[mech.side].totalPath == 0) return 0;
  const TeamPath& path = paths[mech.side];
  size_t passed = std::min<size_t>(mech.pathPart, path.checkpoints.size());
  // Distance from the last checkpoint passed, or from the middle, plus all parts behind it. Two
  // parts of 10 and 5 and 3 beyond make 18; of a total of 30 that is 0.6.
  Fixed way = distance(transform.Position, passed ? path.checkpoints[passed - 1].position : middlePoint);
  for (size_t i = 0; i < passed; i++) way += path.checkpoints[i].distanceFromPrevious;
  return way / path.totalPath;
}

Vec2 PayloadPath::GetCheckpoint(int team, int part) const {
  const auto& path = paths[size_t(team)].checkpoints;
  return path.empty() ? middlePoint : path[std::min(size_t(part), path.size() - 1)].position;
}

Vec2 PayloadPath::pointAhead(const Payload& mech, int further) const {
  int own = mech.side == Payload::NEUTRAL ? mech.controlingTeam : mech.side;
  // Nobody controls a neutral mech, so it heads for the middle.
  if (own > 1) return middlePoint;
  if (mech.side == Payload::NEUTRAL || mech.side == mech.controlingTeam)
    return GetCheckpoint(own, mech.pathPart + further);
  // The other team pushes the mech back the way it came. With pathPart 2 it heads for checkpoint
  // 1, then 0, then the middle; under its own side it would head for 2, then 3.
  int back = mech.pathPart - 1 - further;
  return back < 0 ? middlePoint : GetCheckpoint(own, back);
}
