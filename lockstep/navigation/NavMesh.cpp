/*
 * Turns a list of convex polygons into flat arrays that can be searched quickly, and answers which
 * polygon holds a point or lies nearest to it. The constructor copies the corners, then builds the
 * grid, the links, the corners that paths can turn at and the islands. That order matters: finding
 * corners needs the grid and the links, and islands spread along the links. Corners, links and
 * grid lists are stored as ranges that end where the next one begins, so each of these arrays of
 * starts has one extra entry at its end. The queries change nothing in the mesh.
 */
#include "lockstep/navigation/NavMesh.h"

#include "lockstep/navigation/Geometry.h"

namespace {
// Edges and corners this near to each other count as touching: rounding may have moved them apart.
constexpr Fixed SEAM = Fixed::fromRaw(16);
constexpr Fixed NARROWEST = 0.02_fp;  // nothing passes a gap narrower than this
}  // namespace

const char* text(PathResult result) {
  switch (result) {
    case PathResult::Found: return "found";
    case PathResult::Partial: return "the goal can't be reached";
    case PathResult::NoStart: return "there is no mesh near the start";
    case PathResult::NoGoal: return "there is no mesh near the goal";
    case PathResult::GaveUp: return "the search led nowhere";
  }
  return "";
}

NavMesh::NavMesh(std::span<const NavPolygon> polygons) {
  // The bounds start inside out, so that the first corner included sets both low and high.
  constexpr Vec2 lowest{-fixed::LARGEST, -fixed::LARGEST}, highest{fixed::LARGEST, fixed::LARGEST};
  m_Bounds = {highest, lowest};
  auto include = [](Box& box, Vec2 p) {
    box.low = {fixed::min(box.low.x, p.x), fixed::min(box.low.y, p.y)};
    box.high = {fixed::max(box.high.x, p.x), fixed::max(box.high.y, p.y)};
  };
  for (const NavPolygon& source : polygons) {
    // A region becomes one bit of a 64-bit mask, and shifting by 64 or more would be undefined.
    assert(source.corners.size() >= 3 && source.region < 64);
    Polygon polygon{int32_t(m_Corners.size()), 0, source.region < 0 ? 0 : uint64_t(1) << source.region, -1, 0,
                    {highest, lowest}};
    for (Vec2 corner : source.corners) {
      m_Corners.push_back(corner);
      include(polygon.bounds, corner);
      include(m_Bounds, corner);
    }
    m_Polygons.push_back(polygon);
  }
  // Must come before the steps below: size() doesn't count this entry, and corners() reads the
  // entry after the polygon asked for.
  m_Polygons.push_back({int32_t(m_Corners.size()), 0, 0, -1, 0, {}});
  // Without polygons the bounds would stay inside out; a box of size zero gives a grid of one
  // empty cell.
  if (polygons.empty()) m_Bounds = {};
  fillGrid();
  link();
  findCorners();
  findIslands();
}

// The end is reached by adding to a pointer, as for the last polygon it lies one past the last
// corner, where indexing isn't allowed.
std::span<const Vec2> NavMesh::corners(int polygon) const {
  return {&m_Corners[size_t(m_Polygons[size_t(polygon)].corners)],
          &m_Corners[0] + m_Polygons[size_t(polygon) + 1].corners};
}

int NavMesh::region(int polygon) const {
  uint64_t bit = m_Polygons[size_t(polygon)].region;
  return bit ? std::countr_zero(bit) : -1;
}

// Chooses the size of the grid's cells, so that there is about one polygon to a cell, and lists the polygons in each.
void NavMesh::fillGrid() {
  Vec2 extent = m_Bounds.high - m_Bounds.low;
  // For 10 polygons on 80 by 40 units the cells measure 80 / (1 + 3) = 20, which gives 5 columns
  // and 3 rows. The additional column and row take the points that lie exactly on the upper
  // bounds.
  m_CellSize = fixed::max(1, fixed::max(extent.x, extent.y) / int(1 + fixed::sqrt(size()).floor()));
  m_Columns = (extent.x / m_CellSize).floor() + 1;
  m_Rows = (extent.y / m_CellSize).floor() + 1;
  std::vector<std::vector<int32_t>> cells(size_t(m_Columns * m_Rows));
  for (int i = 0; i < size(); i++) {
    const Box& box = m_Polygons[size_t(i)].bounds;
    m_Polygons[size_t(i)].cell = cell(box.low);
    // Cells are numbered row by row, so the cells of the box's low and high corners give the
    // ranges of rows and columns. A polygon is listed in each cell its box touches, even where the
    // polygon itself doesn't reach.
    for (int low = cell(box.low), high = cell(box.high), row = low / m_Columns; row <= high / m_Columns; row++)
      for (int column = low % m_Columns; column <= high % m_Columns; column++)
        cells[size_t(row * m_Columns + column)].push_back(i);
  }
  for (const auto& polygons : cells) {
    m_CellStarts.push_back(int32_t(m_CellPolygons.size()));
    m_CellPolygons.insert(m_CellPolygons.end(), polygons.begin(), polygons.end());
  }
  m_CellStarts.push_back(int32_t(m_CellPolygons.size()));
}

template <class Visit> void NavMesh::eachNear(Vec2 point, Fixed reach, Visit&& visit) const {
  // cell() clamps to the bounds, so a reach that extends past the mesh ends at the outermost
  // cells.
  int low = cell(point - Vec2{reach, reach}), high = cell(point + Vec2{reach, reach});
  for (int row = low / m_Columns; row <= high / m_Columns; row++)
    for (int column = low % m_Columns; column <= high % m_Columns; column++) {
      auto at = size_t(row * m_Columns + column);
      for (int32_t i = m_CellStarts[at]; i < m_CellStarts[at + 1]; i++) {
        // A polygon that lies in several of these cells is visited only in the first of them.
        int polygon = m_CellPolygons[size_t(i)], begin = m_Polygons[size_t(polygon)].cell;
        // The first common cell has the larger of the two first rows and of the two first columns.
        // If a polygon begins in column 2 and the query in column 4, it is visited in column 4.
        // This needs no list of visited polygons.
        if (std::max(begin / m_Columns, low / m_Columns) == row &&
            std::max(begin % m_Columns, low % m_Columns) == column)
          visit(polygon);
      }
    }
}

int NavMesh::cell(Vec2 point) const {
  Vec2 place = (clampToBounds(point) - m_Bounds.low) / m_CellSize;
  return place.y.floor() * m_Columns + place.x.floor();
}

// Joins polygons wherever an edge of one runs along an edge of the other.
void NavMesh::link() {
  // Compares each polygon with each other one, so the time grows with the square of their number;
  // the boxes rule out pairs that are apart.
  for (int i = 0; i < size(); i++) {
    m_Polygons[size_t(i)].links = int32_t(m_Links.size());
    const Box& mine = m_Polygons[size_t(i)].bounds;
    std::span<const Vec2> own = corners(i);
    for (int j = 0; j < size(); j++) {
      const Box& theirs = m_Polygons[size_t(j)].bounds;
      if (i == j || theirs.low.x > mine.high.x + SEAM || theirs.low.y > mine.high.y + SEAM ||
          mine.low.x > theirs.high.x + SEAM || mine.low.y > theirs.high.y + SEAM)
        continue;
      std::span<const Vec2> other = corners(j);
      for (size_t a = 0; a < own.size(); a++) {
        Vec2 right = own[a], left = own[(a + 1) % own.size()];  // as seen by somebody who walks out across the edge
        for (size_t b = 0; b < other.size(); b++) {
          // Both polygons run counter-clockwise, so a shared edge runs the opposite way in the
          // other one: its end lies towards `right`, its start towards `left`. If the own edge
          // spans 0 to 10 and the other 4 to 12, the stretch found is 4 to 10.
          Vec2 from = closestOnSegment(right, left, other[(b + 1) % other.size()]),
               to = closestOnSegment(right, left, other[b]);
          // Drops edges that run the same way, and those whose projection shrinks to a point.
          if (along(right, left, to) <= along(right, left, from)) continue;
          Vec2 near = closestOnSegment(other[b], other[(b + 1) % other.size()], from),
               far = closestOnSegment(other[b], other[(b + 1) % other.size()], to);
          // Projected back, both ends must land on the other edge again. This rejects edges that
          // are parallel but apart, or that cross at an angle.
          if (length(from, near) <= SEAM.raw && length(to, far) <= SEAM.raw && length(from, to) > NARROWEST.raw)
            m_Links.push_back({.polygon = j, .left = {to, -1}, .right = {from, -1}});
        }
      }
    }
  }
  m_Polygons.back().links = int32_t(m_Links.size());
  // Needs a pass of its own, since the number of links of a target is known only when all polygons
  // have been linked.
  for (Link& link : m_Links) {
    const auto to = size_t(link.polygon);
    link.isSwitched = m_Polygons[to].region;
    link.isDeadEnd = m_Polygons[to + 1].links - m_Polygons[to].links == 1;
  }
}

// Finds the corners that paths may turn at: the ends of links, except those with open ground all around. Ground that
// belongs to a region doesn't count as open, as the region may be closed. Links that end at the same point get the same
// coordinates for it.
void NavMesh::findCorners() {
  std::vector<End> ends;
  auto near = [](Vec2 a, Vec2 b) { return fixed::abs(a.x - b.x) <= SEAM && fixed::abs(a.y - b.y) <= SEAM; };
  auto openAround = [&](Vec2 point) {
    Fixed angle;
    eachNear(point, SEAM, [&](int i) {
      const Polygon& polygon = m_Polygons[size_t(i)];
      if (polygon.region || !near(point, polygon.bounds.clamp(point))) return;
      std::span<const Vec2> own = corners(i);
      // A point along an edge has half a circle of ground on this side; at a corner, the polygon's
      // inner angle replaces that. Where one edge meets two square corners, the sum is a full
      // circle and the point is open. With one of the squares missing, three quarters remain and
      // paths may turn there.
      Fixed here = near(closestPointOf(i, point), point) ? fixed::PI : 0;
      for (size_t k = 0; k < own.size(); k++)
        if (near(own[k], point))
          here = fixed::abs(
              signedAngle(own[(k + 1) % own.size()] - own[k], own[(k + own.size() - 1) % own.size()] - own[k]));
      angle += here;
    });
    return angle > fixed::TWO_PI - 0.02_fp;
  };
  auto settle = [&](End& end) {
    size_t i = 0;
    while (i < ends.size() && !near(ends[i].point, end.point)) i++;
    if (i == ends.size()) ends.push_back({end.point, openAround(end.point) ? -1 : m_Turns++});
    // Copies point and number together, so ends that nearly coincide become equal. The first one
    // found decides both.
    end = ends[i];
  };
  for (Link& link : m_Links) {
    settle(link.left);
    settle(link.right);
  }
}

// Floods outward from each polygon not yet reached, without entering regions. An island's number
// is the lowest index among its polygons, as the outer loop counts upwards.
void NavMesh::findIslands() {
  std::vector<int32_t> waiting;
  for (int32_t i = 0; i < size(); i++) {
    if (m_Polygons[size_t(i)].region || m_Polygons[size_t(i)].island >= 0) continue;
    waiting.push_back(i);
    m_Polygons[size_t(i)].island = i;
    while (!waiting.empty()) {
      size_t at = size_t(waiting.back());
      waiting.pop_back();
      for (int32_t l = m_Polygons[at].links; l < m_Polygons[at + 1].links; l++) {
        Polygon& next = m_Polygons[size_t(m_Links[size_t(l)].polygon)];
        if (next.region || next.island >= 0) continue;
        // Marked when it is put on the list, not when it is taken off, so no polygon waits twice.
        next.island = i;
        waiting.push_back(m_Links[size_t(l)].polygon);
      }
    }
  }
}

bool NavMesh::isInside(int polygon, Vec2 point) const {
  std::span<const Vec2> own = corners(polygon);
  Vec2 from = own.back();
  for (Vec2 to : own) {
    // Inside means left of every edge. The tolerance lets points on a shared edge count as inside
    // both polygons, although their coordinates are rounded.
    if (turn(from, to, point) < -rounding(from, to)) return false;
    from = to;
  }
  return true;
}

int NavMesh::polygonAt(Vec2 point, uint64_t regions) const {
  // cell() would move an outside point into a border cell, so such points are turned away first.
  // For the rest one cell is enough, as it lists the polygons whose boxes touch it, in rising
  // order of index.
  if (clampToBounds(point) != point) return -1;
  int at = cell(point);
  for (int32_t i = m_CellStarts[size_t(at)]; i < m_CellStarts[size_t(at) + 1]; i++) {
    int polygon = m_CellPolygons[size_t(i)];
    if (isOn(m_Polygons[size_t(polygon)], regions) && isInside(polygon, point)) return polygon;
  }
  return -1;
}

Vec2 NavMesh::closestPointOf(int polygon, Vec2 point) const {
  if (isInside(polygon, point)) return point;
  std::span<const Vec2> own = corners(polygon);
  Vec2 best = own[0], from = own.back();
  for (Vec2 to : own) {
    Vec2 candidate = closestOnSegment(from, to, point);
    if (sqrDistance(candidate, point) < sqrDistance(best, point)) best = candidate;
    from = to;
  }
  return best;
}

int NavMesh::closestPolygon(Vec2& point, Fixed within, uint64_t regions) const {
  if (int at = polygonAt(point, regions); at >= 0) return at;
  int best = -1;
  Fixed bestDistance = within * within;
  Vec2 bestPoint = point;
  eachNear(point, within, [&](int i) {
    const Polygon& polygon = m_Polygons[size_t(i)];
    // The box is never farther away than the polygon in it, so this skips the costlier test. Equal
    // distances must pass, for the tie below.
    if (!isOn(polygon, regions) || sqrDistance(polygon.bounds.clamp(point), point) > bestDistance) return;
    Vec2 candidate = closestPointOf(i, point);
    Fixed distance = sqrDistance(candidate, point);
    // Among equally near polygons the lowest index wins, whatever the order of the cells. A
    // polygon exactly `within` away is still accepted while none has been found.
    if (distance < bestDistance || (distance == bestDistance && (best < 0 || i < best))) {
      best = i;
      bestDistance = distance;
      bestPoint = candidate;
    }
  });
  point = bestPoint;
  return best;
}

std::optional<Vec2> NavMesh::closestPoint(Vec2 point, Fixed within, uint64_t regions) const {
  // `point` is a copy here, so moving it leaves the caller's value alone.
  if (closestPolygon(point, within, regions) < 0) return {};
  return point;
}
