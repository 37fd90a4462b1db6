#pragma once
// Where agents can stand, and how they get from one place to another.
//
// A mesh is a set of convex polygons that touch along their edges; an edge may meet several others. Paths are the
// shortest there are, however the ground was cut into polygons: the search looks from the start through the shared
// edges into the polygons behind, and where a wall ends the view, it goes on looking from that corner. Among all views
// it follows the one that promises the shortest way to the goal (A*). See PathSearch.cpp.
//
// Polygons may belong to one of 64 regions, such as a doorway. The caller's mask says which regions are open.

#include <optional>
#include <span>
#include <vector>

#include "lockstep/numbers/Vec2.h"
#include "lockstep/state/Assets.h"

struct NavPolygon {
  std::vector<Vec2> corners;  // convex, counter-clockwise
  int region = -1;            // 0 to 63: can be entered only while this bit of the mask is set; -1: always
};

enum class PathResult {
  Found,
  Partial,  // the goal can't be reached: the path ends at the nearest point that can
  NoStart,  // no mesh within CORRECTION of the start
  NoGoal,
  GaveUp,  // the search took too long: polygons that overlap can lead it round in circles
};
const char* text(PathResult result);

class NavMesh final : public Asset {
 public:
  static constexpr Fixed CORRECTION = 5;  // a start or goal beside the mesh is moved onto it, this far at most

  explicit NavMesh(std::span<const NavPolygon> polygons);

  bool contains(Vec2 point, uint64_t regions) const { return polygonAt(point, regions) >= 0; }
  std::optional<Vec2> closestPoint(Vec2 point, Fixed within, uint64_t regions) const;
  Vec2 clampToBounds(Vec2 point) const { return m_Bounds.clamp(point); }

  // Writes the corners from the first turn to the end of the path. There are none unless the result is Found or
  // Partial.
  PathResult findPath(Vec2 start, Vec2 goal, uint64_t regions, std::vector<Vec2>& corners) const;

  // For drawings and checks.
  int size() const { return int(m_Polygons.size()) - 1; }
  std::span<const Vec2> corners(int polygon) const;
  int region(int polygon) const;
  int island(int polygon) const { return m_Polygons[size_t(polygon)].island; }

 private:
  struct Box {
    Vec2 low, high;
    Vec2 clamp(Vec2 point) const {
      return {fixed::clamp(point.x, low.x, high.x), fixed::clamp(point.y, low.y, high.y)};
    }
  };
  struct Polygon {
    int32_t corners, links;  // where its corners and links begin; they end where the next polygon's begin
    uint64_t region;         // the bit of its region; 0: it has none
    int32_t island;  // the same for all polygons that stay connected when all regions are closed; -1: it has a region
    int32_t cell;    // the lowest number of a grid cell that it touches
    Box bounds;
  };
  struct End {
    Vec2 point;
    int32_t corner;  // number of a corner that paths may turn at; -1: open ground all around
  };
  struct Link {  // a stretch of edge shared with `polygon`; left and right are as seen when entering that polygon
    int32_t polygon;
    // isSwitched: `polygon` has a region, so it may be closed. isDeadEnd: `polygon` has no other link.
    bool isSwitched, isDeadEnd;
    End left, right;
  };
  class Search;

  bool isOn(const Polygon& polygon, uint64_t regions) const { return !polygon.region || polygon.region & regions; }
  bool isInside(int polygon, Vec2 point) const;
  Vec2 closestPointOf(int polygon, Vec2 point) const;
  int polygonAt(Vec2 point, uint64_t regions) const;                        // the first that contains it, or -1
  int closestPolygon(Vec2& point, Fixed within, uint64_t regions) const;    // moves the point onto it; -1: none so near
  int32_t nearestReachable(int first, Vec2& goal, uint64_t regions) const;  // moves the goal onto it
  // Visits each polygon whose bounding box may lie within reach, and each only once, in the order of the grid's cells.
  template <class Visit> void eachNear(Vec2 point, Fixed reach, Visit&& visit) const;
  void fillGrid();
  void link();
  void findCorners();
  void findIslands();
  int cell(Vec2 point) const;

  std::vector<Polygon> m_Polygons;  // the last entry only tells where the last polygon's corners and links end
  std::vector<Vec2> m_Corners;
  std::vector<Link> m_Links;
  int32_t m_Turns = 0;  // number of corners at which paths can turn
  Box m_Bounds;

  // A uniform grid that lists for each cell the polygons that touch it.
  Fixed m_CellSize;
  int m_Columns = 0, m_Rows = 0;
  std::vector<int32_t> m_CellStarts, m_CellPolygons;
};
