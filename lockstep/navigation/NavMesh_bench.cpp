/*
 * Measures path searches of NavMesh against those of Detour on the same ground and the same 64
 * journeys. map() carves the ground into polygons, triangles() cuts these into faces that share
 * whole edges, and Peer turns the faces into Detour's format. One bench gives both libraries the
 * triangles, which compares the searches alone; the other gives NavMesh the carved polygons
 * instead. Building the meshes stays outside the two functions of a row.
 */
#include <recastnavigation/DetourNavMesh.h>
#include <recastnavigation/DetourNavMeshBuilder.h>
#include <recastnavigation/DetourNavMeshQuery.h>

#include "lockstep/navigation/Carving.h"
#include "lockstep/navigation/Geometry.h"
#include "lockstep/numbers/RandomSession.h"
#include "tools/bench/Bench.h"

namespace {
constexpr uint64_t ALL = ~uint64_t(0);
constexpr int SIDE = 80, SEARCHES = 64;

struct Triangles {
  std::vector<Vec2> corners;
  std::vector<std::array<int, 3>> faces;
};

// A map of 80 by 80 units with 50 walls and rocks, carved into polygons as the map of a match is.
std::vector<NavPolygon> map() {
  RandomSession random(3);
  Carving ground;
  ground.add(boxShape({SIDE / 2, SIDE / 2}, {SIDE / 2, SIDE / 2}));
  for (int i = 0; i < 50; i++) {
    Vec2 center{random.nextFixed(Fixed(2), Fixed(SIDE - 2)), random.nextFixed(Fixed(2), Fixed(SIDE - 2))};
    // Of the 50 obstacles, 10 are circles, 10 are boxes turned by 45 degrees and 30 are upright
    // boxes. Each grows by 0.5, the agent radius that Peer also states.
    if (i % 5 == 0) ground.remove(circleShape(center, random.nextFixed(Fixed(1), Fixed(3)), 0.5_fp));
    else
      ground.remove(boxShape(center, {random.nextFixed(Fixed(1), Fixed(5)), random.nextFixed(Fixed(1), Fixed(2))},
                             i % 5 == 1 ? fixed::QUARTER_PI : 0, 0.5_fp));
  }
  return ground.polygons();
}

// The same ground in triangles that share whole edges: each polygon is cut into triangles around its middle.
Triangles triangles(const std::vector<NavPolygon>& polygons) {
  Triangles result;
  // Gives corners closer than 0.01 the same number. Neighbouring faces are recognised by equal
  // numbers, so rounding must not split a shared corner in two.
  auto number = [&result](Vec2 corner) {
    for (size_t i = 0; i < result.corners.size(); i++)
      if (distance(result.corners[i], corner) < 0.01_fp) return int(i);
    result.corners.push_back(corner);
    return int(result.corners.size()) - 1;
  };
  for (const NavPolygon& polygon : polygons)
    for (Vec2 corner : polygon.corners) number(corner);
  // All corners are numbered before any edge is divided, so an edge also finds those of later
  // polygons. The middles added below have higher numbers and are left out of that search.
  size_t onEdges = result.corners.size();
  for (const NavPolygon& polygon : polygons) {
    Vec2 middle;
    for (Vec2 corner : polygon.corners) middle += corner / int(polygon.corners.size());
    std::vector<int> round;
    for (size_t i = 0; i < polygon.corners.size(); i++) {
      Vec2 from = polygon.corners[i], to = polygon.corners[(i + 1) % polygon.corners.size()];
      // Where another polygon's corner lies on this edge, the edge is divided there. An edge from
      // 0 to 10 with such a corner at 4 becomes 0, 4, 10 and yields two triangles.
      std::vector<std::pair<Fixed, int>> between;
      for (size_t k = 0; k < onEdges; k++)
        if (distance(closestOnSegment(from, to, result.corners[k]), result.corners[k]) < 0.01_fp)
          between.push_back({distance(from, result.corners[k]), int(k)});
      // The search finds corners in order of their numbers; sorting by distance puts them in the
      // order of the walk along the edge.
      std::sort(between.begin(), between.end());
      for (auto [place, k] : between)
        if (round.empty() || round.back() != k) round.push_back(k);
    }
    // Each edge ends where the next begins, and the last one ends at the first corner, which would
    // otherwise make a triangle without area.
    if (round.front() == round.back()) round.pop_back();
    result.corners.push_back(middle);
    for (size_t i = 0; i < round.size(); i++)
      result.faces.push_back({int(result.corners.size()) - 1, round[i], round[(i + 1) % round.size()]});
  }
  return result;
}

// The Detour library on the same map. Its paths are a tenth longer than ours there, as it decides on the polygons first
// and on the corners later. Its ground lies in x and z, and it lists the corners of polygons in the opposite order.
struct Peer {
  dtNavMesh* mesh = dtAllocNavMesh();
  dtNavMeshQuery* query = dtAllocNavMeshQuery();
  dtQueryFilter filter;

  explicit Peer(const Triangles& triangles) {
    // Detour takes corners as 16-bit whole numbers, so the 80 units are spread over 60000 steps: a
    // coordinate of 40 becomes 30000. `cs` below holds the size of a step to turn them back.
    constexpr int GRID = 60000;
    // Each face gets a flag that isn't zero, as Detour's default filter passes over polygons
    // without flags.
    std::vector<unsigned short> corners, faces, flags(triangles.faces.size(), 1);
    for (Vec2 corner : triangles.corners)
      for (int64_t value : {corner.x.raw, int64_t(0), corner.y.raw})
        corners.push_back(static_cast<unsigned short>(value * GRID / (int64_t(SIDE) << 16)));
    // Maps each directed edge to its face. A neighbour walks the shared edge the other way, so
    // looking up the reversed edge finds it.
    std::map<std::pair<int, int>, int> edges;
    for (size_t i = 0; i < triangles.faces.size(); i++)
      for (int k = 0; k < 3; k++)
        edges[{triangles.faces[i][size_t(k)], triangles.faces[i][size_t((k + 1) % 3)]}] = int(i);
    for (auto [a, b, c] : triangles.faces) {
      for (int corner : {a, c, b}) faces.push_back(static_cast<unsigned short>(corner));
      // The three neighbours follow the three corners, in the same order as the edges between
      // them. 0xffff marks an edge with nothing behind it.
      for (auto edge : {std::pair(a, c), std::pair(c, b), std::pair(b, a)}) {
        auto neighbour = edges.find(edge);
        faces.push_back(neighbour == edges.end() ? 0xffff : static_cast<unsigned short>(neighbour->second));
      }
    }
    std::vector<unsigned char> areas(triangles.faces.size(), 0);
    dtNavMeshCreateParams params{};
    params.verts = corners.data();
    params.vertCount = int(triangles.corners.size());
    params.polys = faces.data();
    params.polyCount = int(triangles.faces.size());
    params.nvp = 3;
    params.polyFlags = flags.data();
    params.polyAreas = areas.data();
    params.bmax[0] = params.bmax[2] = SIDE;
    params.bmax[1] = 1;
    params.walkableHeight = 2;
    params.walkableRadius = 0.5f;
    params.walkableClimb = 0.5f;
    params.cs = float(SIDE) / GRID;
    params.ch = 1;
    params.buildBvTree = true;
    unsigned char* data = nullptr;
    int size = 0;
    // DT_TILE_FREE_DATA hands the data over to the mesh, which frees it. A failure ends the
    // program, since times taken without a working mesh would mean nothing.
    if (!dtCreateNavMeshData(&params, &data, &size) || dtStatusFailed(mesh->init(data, size, DT_TILE_FREE_DATA)) ||
        dtStatusFailed(query->init(mesh, 8192)))
      std::abort();
  }

  // Takes Detour's usual steps: the nearest polygon to each end, a chain of at most 512 polygons
  // between them, then at most 256 corners along that chain. The reach of 5 equals
  // NavMesh::CORRECTION.
  int findPath(Vec2 from, Vec2 to) {
    auto place = [](Vec2 point) {
      return std::array<float, 3>{float(point.x.raw) / 65536, 0, float(point.y.raw) / 65536};
    };
    std::array<float, 3> start = place(from), end = place(to), reach{5, 5, 5}, nearStart, nearEnd;
    dtPolyRef first, last, way[512];
    query->findNearestPoly(start.data(), reach.data(), &filter, &first, nearStart.data());
    query->findNearestPoly(end.data(), reach.data(), &filter, &last, nearEnd.data());
    int length = 0, count = 0;
    query->findPath(first, last, nearStart.data(), nearEnd.data(), &filter, way, &length, 512);
    float corners[256 * 3];
    query->findStraightPath(nearStart.data(), nearEnd.data(), way, length, corners, nullptr, nullptr, &count, 256);
    return count;
  }
};

std::vector<std::pair<Vec2, Vec2>> journeys() {
  RandomSession random(9);
  auto place = [&random] {
    return Vec2{random.nextFixed(Fixed(1), Fixed(SIDE - 1)), random.nextFixed(Fixed(1), Fixed(SIDE - 1))};
  };
  std::vector<std::pair<Vec2, Vec2>> result;
  for (int i = 0; i < SEARCHES; i++) {
    Vec2 from = place();
    result.push_back({from, place()});
  }
  return result;
}

BenchRow pathSearch(std::string what, const NavMesh* mesh, Peer* peer) {
  // Both functions capture a copy of the same journeys, so they search between the same pairs of
  // points.
  auto ways = journeys();
  return {what,
          [=] {
            std::vector<Vec2> corners;
            for (auto [from, to] : ways) mesh->findPath(from, to, ALL, corners);
          },
          [=] {
            for (auto [from, to] : ways) peer->findPath(from, to);
          }};
}

const std::vector<NavPolygon> POLYGONS = map();
// Stays below POLYGONS: globals of one source file are initialised in the order of their
// definition.
const Triangles TRIANGLES = triangles(POLYGONS);
}  // namespace

BENCH(pathOnSameTriangles) {
  std::vector<NavPolygon> faces;
  for (auto [a, b, c] : TRIANGLES.faces)
    faces.push_back({{TRIANGLES.corners[size_t(a)], TRIANGLES.corners[size_t(b)], TRIANGLES.corners[size_t(c)]}});
  // Mesh and peer are on the heap because the returned row holds pointers to them and is used
  // after this function has ended.
  auto* mesh = new NavMesh(faces);
  auto* peer = new Peer(TRIANGLES);
  return pathSearch("64 paths on " + std::to_string(TRIANGLES.faces.size()) + " triangles / Detour", mesh, peer);
}

BENCH(pathAsInAMatch) {
  return pathSearch("the same ground in " + std::to_string(POLYGONS.size()) + " polygons / Detour",
                    new NavMesh(POLYGONS), new Peer(TRIANGLES));
}
