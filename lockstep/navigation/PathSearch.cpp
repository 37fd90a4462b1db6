// The search keeps views: from a root, through an opening, into the polygon behind it. A view is continued through each
// opening of that polygon, as far as it can be seen from the root. To reach what the root can't see, a path turns at an
// end of the opening that is a wall's corner. This corner becomes the root of further views. Only the shortest path to
// each corner is kept.

#include <algorithm>

#include "lockstep/navigation/Geometry.h"
#include "lockstep/navigation/NavMesh.h"

namespace {
Vec2 mirrored(Vec2 point, Vec2 a, Vec2 b) {
  __int128 side = 2 * turn(a, b, point);
  int64_t whole = std::max<int64_t>(along(a, b, b), 1);
  return {Fixed::fromRaw(point.x.raw + int64_t(side * (b.y.raw - a.y.raw) / whole)),
          Fixed::fromRaw(point.y.raw - int64_t(side * (b.x.raw - a.x.raw) / whole))};
}

// The length of the shortest path from a root through an opening to a point.
int64_t lengthThrough(Vec2 root, Vec2 left, Vec2 right, Vec2 goal) {
  // If the goal lies on the near side of the opening, the path goes through the opening and back. It is as long as the
  // path to the goal's mirror image on the far side.
  if (turn(right, left, goal) > 0) goal = mirrored(goal, right, left);
  if (turn(root, left, goal) > 0) return length(root, left) + length(left, goal);
  if (turn(root, right, goal) < 0) return length(root, right) + length(right, goal);
  return length(root, goal);
}

// A line of sight to an end of an opening.
class Sight {
 public:
  Sight(Vec2 root, Vec2 end) : m_Root(root), m_End(end), m_Rounding(rounding(root, end)) {}

  // On which side of the line a point lies; 0 when it is so near that rounding may have moved it. Without this
  // tolerance, a path could miss a corner by a hair's breadth and take a detour round the next wall.
  int64_t besides(Vec2 point) const {
    const int64_t side = turn(m_Root, m_End, point), width = std::abs(side);
    return width > 32 * m_Rounding || width > 2 * (m_Rounding + rounding(m_Root, point)) ? side : 0;
  }

 private:
  Vec2 m_Root, m_End;
  int64_t m_Rounding;
};

// Whether the root lies nearly in line with the opening, so that it sees only the opening's end. "Nearly", as rounding
// may have moved the points: with an exact test, the search could circle round a point without end.
template <class Link> bool isEdgeOn(Vec2 root, const Link& link) {
  return turn(root, link.right.point, link.left.point) <=
         2 * (rounding(root, link.right.point) + rounding(root, link.left.point));
}

bool isStraight(Vec2 from, Vec2 over, Vec2 to) {
  return std::abs(turn(from, to, over)) <= 2 * rounding(from, to) && along(over, from, to) <= 0;
}
}  // namespace

class NavMesh::Search {
 public:
  // Writes the path's corners in reverse order. False when no path was found.
  bool run(const NavMesh& mesh, Vec2 start, int first, Vec2 goal, int last, uint64_t regions,
           std::vector<Vec2>& corners) {
    begin(mesh, start, first, goal);
    View view{0, first, -1, {m_Roots[0].point, -1}, {m_Roots[0].point, -1}};
    for (int steps = 0; view.into != last; steps++) {
      if (steps > MOST_STEPS) return false;
      size_t before = m_Views.size();
      const Vec2 root = m_Roots[size_t(view.root)].point;
      const Sight right(root, view.right.point), left(root, view.left.point);
      for (int32_t i = mesh.m_Polygons[size_t(view.into)].links; i < mesh.m_Polygons[size_t(view.into) + 1].links;
           i++) {
        const Link& link = mesh.m_Links[size_t(i)];
        if (link.polygon == view.from) continue;
        if (link.isSwitched && !mesh.isOn(mesh.m_Polygons[size_t(link.polygon)], regions)) continue;
        if (link.polygon == last || !link.isDeadEnd) look(view, right, left, link);
      }
      // If only one view continues, it is followed at once.
      if (m_Views.size() == before + 1 && m_Views.back().into != last) {
        view = m_Views.back();
        m_Views.pop_back();
        continue;
      }
      for (size_t i = before; i < m_Views.size(); i++) weigh(int32_t(i));
      if (m_Open.empty()) return false;
      std::pop_heap(m_Open.begin(), m_Open.end());
      view = m_Views[size_t(m_Open.back().view)];
      m_Open.pop_back();
    }
    retrace(view, corners);
    return true;
  }

 private:
  static constexpr int MOST_STEPS = 20'000;

  struct Root {
    Vec2 point;
    int32_t before;
    int64_t cost;  // length of the path from the start to this root
    bool bendsLeft = false;
  };
  struct View {
    int32_t root, into, from;
    End left, right;
  };
  struct Open {
    int64_t total;
    int32_t view;
    bool operator<(const Open& other) const { return total != other.total ? total > other.total : view < other.view; }
  };
  struct Turn {
    uint32_t search = 0;
    int32_t root = 0;
  };

  void begin(const NavMesh& mesh, Vec2 start, int first, Vec2 goal) {
    size_t turns = 2 * size_t(mesh.m_Turns);
    if (++m_Number == 0 || m_Turns.size() < turns) {
      m_Turns.assign(turns, {});
      m_Number = 1;
    }
    Vec2 middle;
    for (Vec2 corner : mesh.corners(first)) middle += corner / int(mesh.corners(first).size());
    // Moves the start a little into the polygon: seen from a point on an edge, an opening in that edge has no width.
    m_Roots.assign(1, {moveTowards(start, middle, Fixed::fromRaw(32)), -1, 0});
    m_Views.clear();
    m_Open.clear();
    m_Goal = goal;
  }

  // Writes the path from the goal back over the roots, without corners that lie on a straight line.
  void retrace(const View& view, std::vector<Vec2>& corners) const {
    corners.push_back(m_Goal);
    Vec2 root = m_Roots[size_t(view.root)].point;
    if (turn(root, view.left.point, m_Goal) > 0) corners.push_back(view.left.point);
    else if (turn(root, view.right.point, m_Goal) < 0) corners.push_back(view.right.point);
    for (int32_t at = view.root; at >= 0; at = m_Roots[size_t(at)].before) {
      Vec2 point = m_Roots[size_t(at)].point;
      if (corners.size() > 1 && isStraight(corners[corners.size() - 2], corners.back(), point)) corners.pop_back();
      if (at > 0 && point != corners.back()) corners.push_back(point);
    }
  }

  // False for a link that would make the path turn left and right at the same corner: no shortest path does that.
  bool goesOn(const View& view, const Link& link) const {
    const Root& root = m_Roots[size_t(view.root)];
    if (root.before < 0 || (root.point != link.left.point && root.point != link.right.point)) return true;
    Vec2 far = root.point == link.left.point ? link.right.point : link.left.point,
         before = m_Roots[size_t(root.before)].point;
    int64_t bend = turn(before, root.point, far) * (root.bendsLeft ? 1 : -1);
    bool isBackwards = along(root.point, before, far) > 0;
    return bend >= (isBackwards ? rounding(before, root.point) : 0);
  }

  void look(const View& view, const Sight& toRight, const Sight& toLeft, const Link& link) {
    if (!goesOn(view, link)) return;
    Vec2 root = m_Roots[size_t(view.root)].point;
    End right = link.right, left = link.left;
    int64_t rightEnd = toRight.besides(right.point), leftEnd = toRight.besides(left.point);
    if (rightEnd < 0 || leftEnd < 0) {
      End edge = leftEnd <= 0 ? left : End{between(right.point, left.point, rightEnd, rightEnd - leftEnd), -1};
      turnAt(view, view.right, false, link, edge, right);
      if (leftEnd <= 0) return;
      right = edge;
    }
    rightEnd = toLeft.besides(link.right.point);
    leftEnd = toLeft.besides(left.point);
    if (rightEnd > 0 || leftEnd > 0) {
      End edge = rightEnd >= 0 ? right : End{between(link.right.point, left.point, rightEnd, rightEnd - leftEnd), -1};
      turnAt(view, view.left, true, link, left, edge);
      if (rightEnd >= 0) return;
      left = edge;
    }
    if (left.point != root && right.point != root && isEdgeOn(root, link)) {
      // The root lies in line with the opening: the path turns at the opening's nearer end.
      bool toLeft = length(root, left.point) < length(root, right.point);
      return turnAt(view, toLeft ? left : right, toLeft, link, left, right);
    }
    if (left.point != right.point) m_Views.push_back({view.root, link.polygon, view.into, left, right});
  }

  void turnAt(const View& view, const End& end, bool toLeft, const Link& link, const End& left, const End& right) {
    if (end.corner < 0) return;
    const Root& from = m_Roots[size_t(view.root)];
    int64_t cost = from.cost + length(from.point, end.point);
    Turn& known = m_Turns[size_t(2 * end.corner + toLeft)];
    if (known.search != m_Number || cost < m_Roots[size_t(known.root)].cost) {
      known = {m_Number, int32_t(m_Roots.size())};
      m_Roots.push_back({end.point, view.root, cost, toLeft});
    } else if (cost > m_Roots[size_t(known.root)].cost) {
      return;
    }
    if (left.point != right.point) m_Views.push_back({known.root, link.polygon, view.into, left, right});
  }

  void weigh(int32_t number) {
    const View& view = m_Views[size_t(number)];
    const Root& root = m_Roots[size_t(view.root)];
    m_Open.push_back({root.cost + lengthThrough(root.point, view.left.point, view.right.point, m_Goal), number});
    std::push_heap(m_Open.begin(), m_Open.end());
  }

  Vec2 m_Goal;
  std::vector<Root> m_Roots;
  std::vector<View> m_Views;
  std::vector<Open> m_Open;
  // Two for each corner: for paths that turn right there, and for those that turn left. Entries with another number
  // than m_Number are left over from earlier searches.
  std::vector<Turn> m_Turns;
  uint32_t m_Number = 0;
};

// Visits all polygons that can be reached from the first one, and moves the goal to the nearest point on them.
int32_t NavMesh::nearestReachable(int first, Vec2& goal, uint64_t regions) const {
  std::vector<bool> seen(m_Polygons.size());
  std::vector<int32_t> reached{first};
  seen[size_t(first)] = true;
  int32_t best = first;
  Vec2 wanted = goal;
  goal = closestPointOf(first, wanted);
  Fixed nearest = sqrDistance(goal, wanted);
  for (size_t i = 0; i < reached.size(); i++) {
    size_t at = size_t(reached[i]);
    if (sqrDistance(m_Polygons[at].bounds.clamp(wanted), wanted) < nearest) {
      Vec2 candidate = closestPointOf(int(at), wanted);
      if (Fixed distance = sqrDistance(candidate, wanted); distance < nearest) {
        goal = candidate;
        nearest = distance;
        best = int32_t(at);
      }
    }
    for (int32_t l = m_Polygons[at].links; l < m_Polygons[at + 1].links; l++) {
      int32_t next = m_Links[size_t(l)].polygon;
      if (seen[size_t(next)] || !isOn(m_Polygons[size_t(next)], regions)) continue;
      seen[size_t(next)] = true;
      reached.push_back(next);
    }
  }
  return best;
}

PathResult NavMesh::findPath(Vec2 start, Vec2 goal, uint64_t regions, std::vector<Vec2>& corners) const {
  corners.clear();
  int first = closestPolygon(start, CORRECTION, regions);
  if (first < 0) return PathResult::NoStart;
  int last = closestPolygon(goal, CORRECTION, regions);
  if (last < 0) return PathResult::NoGoal;

  Vec2 wanted = goal;
  int32_t island = m_Polygons[size_t(first)].island;
  if (island < 0 || island != m_Polygons[size_t(last)].island) last = nearestReachable(first, goal, regions);

  thread_local Search search;  // kept only so that its memory is used again
  if (!search.run(*this, start, first, goal, last, regions, corners)) return PathResult::GaveUp;
  std::reverse(corners.begin(), corners.end());
  return goal == wanted ? PathResult::Found : PathResult::Partial;
}
