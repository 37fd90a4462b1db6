#include "simulation/maps/MapDraft.h"

#include <map>

#include "lockstep/numbers/Roots.h"
#include "simulation/field/Layers.h"
#include "simulation/field/ProximityHelper.h"
#include "simulation/maps/MapHash.h"

namespace {
constexpr Fixed WALKER = 0.6_fp, CAR = 1.6_fp;  // how far the navigation meshes for walkers and cars stay from walls
constexpr Fixed CART = 1.5_fp;                  // half the width of the mech that teams push

class Finisher {
 public:
  Finisher(MapDraft&& draft, const std::string& name, CompiledMap& result)
      : m_Draft(std::move(draft)), m_Name(name), m_Result(result), m_Map(*result.data) {}

  std::vector<MapMistake> finish() {
    if (m_Draft.size == Vec2()) return {{1, "the map has no area"}};
    addBorder();
    if (m_Draft.colliders.size() > StaticColliders::MOST_COLLIDERS)
      return {{1, "more than " + std::to_string(StaticColliders::MOST_COLLIDERS) + " colliders"}};
    m_Map.setHeightAreas(std::move(m_Draft.heights));
    m_Map.setColliders(std::move(m_Draft.colliders));
    setGroundHeights();
    addMeshes();
    finishPaths();
    check();
    m_Map.hash = hashOf(m_Map, *m_Mesh);
    return std::move(m_Mistakes);
  }

 private:
  void addBorder() {
    constexpr Fixed THICK = 2;
    auto wall = [this](Vec2 at, Vec2 half) {
      m_Draft.colliders.push_back({.shape = Shape2D::box(half),
                                   .position = at,
                                   .layer = Layers::WALL,
                                   .heights = {-MapDraft::SKY, MapDraft::SKY},
                                   .name = "border"});
    };
    for (int side : {-1, 1}) {
      wall({(m_Draft.size.x + THICK) * side, 0}, {THICK, m_Draft.size.y + THICK * 2});
      wall({0, (m_Draft.size.y + THICK) * side}, {m_Draft.size.x, THICK});
    }
  }

  Fixed top(Vec2 position) const { return m_Map.GetHeightForPosition(position, MapDraft::SKY, 0); }

  void setGroundHeights() {
    for (auto* points : {&m_Map.playerSpawnAreasByTeam, &m_Map.weaponSpawnPoints, &m_Map.bonusSpawnPoints,
                         &m_Map.zombieSpawnPoints, &m_Map.smallCratePositions})
      for (Spawnpoint& point : *points) point.height = top(point.center);
    for (BarrelData& barrel : m_Map.barrels) barrel.hPos = top(barrel.barrelPosition);
    for (auto* circles : {&m_Map.jumpPads, &m_Map.dominancePlaces})
      for (Circle& circle : *circles) {
        circle.hDown = top(circle.center) - STEP_UP;
        circle.hTop = circle.hDown + 4;
      }
    // An area that teams have to hold may lie on a hill. Its heights begin at the lowest ground on its edge, so that
    // the slopes belong to it.
    for (Circle& place : m_Map.dominancePlaces)
      for (Vec2 way : {Vec2{1, 0}, Vec2{0, 1}, Vec2{-1, 0}, Vec2{0, -1}})
        place.hDown = fixed::min(place.hDown, top(place.center + way * place.radius) - STEP_UP);
  }

  // Removes small patches without a connection to the rest of the mesh, such as a gap between two walls: characters get
  // there only if they are pushed. They then find the way back to the mesh.
  static std::vector<NavPolygon> withoutPockets(const std::vector<NavPolygon>& polygons) {
    constexpr Fixed POCKET = 20;  // units squared
    NavMesh mesh(polygons);
    std::map<int, Fixed> sizes;
    for (int i = 0; i < mesh.size(); i++) {
      std::span<const Vec2> corners = mesh.corners(i);
      for (size_t c = 2; c < corners.size(); c++)
        sizes[mesh.island(i)] += cross(corners[c - 1] - corners[0], corners[c] - corners[0]) / 2;
    }
    std::vector<NavPolygon> kept;
    for (int i = 0; i < mesh.size(); i++)
      if (mesh.island(i) < 0 || sizes[mesh.island(i)] > POCKET)
        kept.push_back({{mesh.corners(i).begin(), mesh.corners(i).end()}, mesh.region(i)});
    return kept;
  }

  AssetRef addMesh(const std::string& name, std::vector<NavPolygon> polygons) {
    auto mesh = std::make_unique<NavMesh>(polygons);
    mesh->path = "Maps/" + m_Name + "/" + name;
    mesh->Id = Assets::refOf(mesh->path);
    if (!m_Mesh) m_Mesh = mesh.get();
    return m_Result.parts.emplace_back(std::move(mesh))->Id;
  }

  void addMeshes() {
    std::vector<Terrace> terraces;
    for (const Terrace& terrace : m_Draft.terraces) {
      bool hasRamp = std::any_of(m_Draft.terraces.begin(), m_Draft.terraces.end(),
                                 [&](const Terrace& ramp) { return leadsOnto(ramp, terrace); });
      if (terrace.kind != Terrace::BLOCK || hasRamp) terraces.push_back(terrace);
      else m_Draft.obstacles.push_back({terrace.box, terrace.center, terrace.rotation});
    }
    m_Map.mainNavMesh =
        addMesh("walkers", withoutPockets(walkableGround(m_Draft.size, m_Draft.obstacles, terraces, WALKER)));
    for (const Building& house : m_Map.buildings)  // no car is put into a house
      m_Draft.obstacles.push_back({Shape2D::box(house.box.size), house.box.center, house.box.rotation});
    m_Map.giantNavMesh =
        addMesh("cars", withoutPockets(walkableGround(m_Draft.size, m_Draft.obstacles, terraces, CAR)));
    for (const Terrace& terrace : terraces)
      if (!terrace.isRamp() && terrace.high > STEP_UP) addNavArea(terrace, terraces);
  }

  // Decks have a mesh of their own, a little longer than they are, so that it begins on the ramps, and a little wider,
  // so that one can walk off the edge.
  void addNavArea(const Terrace& terrace, const std::vector<Terrace>& terraces) {
    constexpr Fixed BEYOND = 1;
    NavMeshArea area{.center = terrace.center,
                     .halfSize = terrace.box.extents,
                     .rotation = terrace.rotation,
                     .h = terrace.high - STEP_UP * 2,
                     .navmesh = m_Map.mainNavMesh};
    for (const Terrace& ramp : terraces)
      if (leadsOnto(ramp, terrace))
        area.enterPoints.push_back(ramp.topEnd() - ramp.right() * (terrace.floats() ? BEYOND / 2 : Fixed(-1)));
    for (int end : {-1, 1}) {  // one can also enter where a platform joins the deck's end
      Vec2 beyond = terrace.center + terrace.right() * ((terrace.box.extents.x + BEYOND / 2) * end);
      if (terrace.floats() && top(beyond) == terrace.high) area.enterPoints.push_back(beyond);
    }
    if (terrace.floats()) {
      area.halfSize += {BEYOND, BEYOND};
      area.navmesh = addMesh("deck" + std::to_string(m_Map.navmeshAreas.size()),
                             {{boxShape(terrace.center, area.halfSize, terrace.rotation)}});
      for (int side : {-1, 1}) {  // walkers jump off only at the sides: ramps or platforms join the deck's ends
        Vec2 along = terrace.right() * fixed::max(terrace.box.extents.x - BEYOND, terrace.box.extents.x / 4);
        Vec2 edge = terrace.center + terrace.up() * ((area.halfSize.y - 0.1_fp) * side);
        area.border.push_back({edge - along, along * 2});
      }
    }
    m_Map.navmeshAreas.push_back(std::move(area));
  }

  bool blocksCart(Vec2 from, Vec2 to) const {
    Vec2 way = to - from;
    PlacedShape track(Shape2D::box({way.length() / 2 + CART, CART}), from + way / 2, signedAngle(Vec2::right(), way));
    for (int32_t index : m_Map.grid().near(track.center, track.reach))
      if (!m_Map.colliders()[size_t(index)].isTrigger && meet(track, m_Map.placed(index))) return true;
    return std::any_of(m_Map.barrels.begin(), m_Map.barrels.end(), [&](const BarrelData& barrel) {
      return meet(track, PlacedShape(Shape2D::circle(1), barrel.barrelPosition, 0));
    });
  }

  void finishPaths() {
    for (size_t team = 0; team < 2; team++) {
      auto& path = m_Map.payloadPath.paths[team];
      Vec2 from = m_Map.payloadPath.middlePoint;
      for (auto& stop : path.checkpoints) {
        Vec2 way = stop.position - from;
        path.totalPath += stop.distanceFromPrevious = way.length();
        if (blocksCart(from, stop.position))
          m_Mistakes.push_back({m_Draft.stopLines[team][size_t(&stop - path.checkpoints.data())],
                                "something stands in the cart's way to this stop"});
        m_Map.ground.push_back({"track", Shape2D::box({stop.distanceFromPrevious / 2 + 1, 1}), from + way / 2,
                                signedAngle(Vec2::right(), way)});
        from = stop.position;
      }
    }
  }

  // Whether items find room in the area, by the same test that the rules make before they put one there.
  bool hasRoomForItems(const Spawnpoint& area) const {
    const Band aboveGround{.bottom = top(area.center)};
    for (Fixed x = -1; x <= 1; x += 0.5_fp)  // five by five spots, from edge to edge
      for (Fixed y = -1; y <= 1; y += 0.5_fp) {
        const Vec2 spot = area.center + rotate({x * area.size.x, y * area.size.y}, area.rotation);
        const PlacedShape room(Shape2D::circle(ProximityHelper::ROOM), spot, 0);
        if (!isBlocked(m_Map, room, aboveGround, EngineLayers::CheckBonusMask)) return true;
      }
    return false;
  }

  void check() {
    if (m_Map.barrels.size() > 256 || m_Map.jumpPads.size() > 256)
      m_Mistakes.push_back({1, "more than 256 barrels or jump pads"});
    if (m_Map.dominancePlaces.size() > 5) m_Mistakes.push_back({1, "more than 5 places to hold"});
    for (const Terrace& ramp : m_Draft.terraces)
      if (ramp.isRamp() && std::none_of(m_Draft.terraces.begin(), m_Draft.terraces.end(),
                                        [&](const Terrace& other) { return leadsOnto(ramp, other); }))
        m_Mistakes.push_back({ramp.line, "the ramp's upper end meets no platform of its height"});
    for (const MapDraft::Marked& low : m_Draft.onGround)  // in a match it would be under the platform
      if (top(low.position) > 0) m_Mistakes.push_back({low.line, low.what + " stands on the ground only"});
    for (const MapDraft::ItemPlace& place : m_Draft.itemPlaces)
      if (!hasRoomForItems(place.area))
        m_Mistakes.push_back({place.line, "all of this place is too near to walls for items"});
    constexpr uint64_t ALL = ~uint64_t(0);
    // Places on the ground come first: the paths to all other places start at the first of them.
    std::stable_partition(m_Draft.mustReach.begin(), m_Draft.mustReach.end(),
                          [this](const MapDraft::Marked& place) { return top(place.position) <= STEP_UP; });
    std::optional<Vec2> start;
    std::vector<Vec2> corners;
    for (const MapDraft::Marked& place : m_Draft.mustReach) {
      std::optional<Vec2> ground = m_Mesh->closestPoint(place.position, place.around, ALL);
      if (!ground) {
        m_Mistakes.push_back({place.line, place.what + " stands in a wall"});
        continue;
      }
      if (!start) start = ground;
      if (m_Mesh->findPath(*start, *ground, ALL, corners) != PathResult::Found)
        m_Mistakes.push_back({place.line, "no way leads to " + place.what});
    }
  }

  MapDraft m_Draft;
  const std::string& m_Name;
  CompiledMap& m_Result;
  GameMapData& m_Map;
  std::vector<MapMistake> m_Mistakes;
  const NavMesh* m_Mesh = nullptr;  // the main one
};
}  // namespace

bool isBlocked(const GameMapData& map, const PlacedShape& room, Band heights, uint32_t layers) {
  for (int32_t index : map.grid().near(room.center, room.reach)) {
    const StaticCollider& wall = map.colliders()[size_t(index)];
    if (!wall.isTrigger && (layers >> wall.layer & 1) && wall.heights.overlaps(heights) &&
        meet(room, map.placed(index)))
      return true;
  }
  return false;
}

std::vector<MapMistake> finishMap(MapDraft draft, const std::string& name, CompiledMap& map) {
  return Finisher(std::move(draft), name, map).finish();
}
