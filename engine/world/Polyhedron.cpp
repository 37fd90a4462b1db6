/*
 * Builds boxes, turned profiles and slabs from points and triangles, and computes the normals of
 * their corners. A box turns each face outward as it is added, while lathe and slab wind their
 * triangles consistently and let turnOutside flip them all together if needed. corners reads the
 * points as they are at that moment, so it has to run again after they are moved. It merges points
 * at the same place, gathers the faces around each, and makes several corners where an edge is
 * sharp.
 */
#include "engine/world/Polyhedron.h"

#include <algorithm>
#include <numbers>
#include <numeric>

namespace engine {
namespace {
Vector3 faceOf(const Polyhedron& p, const std::array<uint32_t, 3>& t) {  // its normal, as long as twice its area
  return cross(p.points[t[1]] - p.points[t[0]], p.points[t[2]] - p.points[t[0]]);
}

// Adds a face of a convex body around 0,0,0, turned so that it is seen from outside.
void addOutward(Polyhedron& p, std::array<uint32_t, 3> t) {
  // The sum of the three points leads from 0,0,0 towards the middle of the face, so a negative
  // product means that the normal looks inward. This holds only while 0,0,0 lies inside the body.
  if (dot(faceOf(p, t), p.points[t[0]] + p.points[t[1]] + p.points[t[2]]) < 0) std::swap(t[1], t[2]);
  p.triangles.push_back(t);
}
// The four points must go around the face in order, since it is split along the line from a to c.
void addOutward(Polyhedron& p, uint32_t a, uint32_t b, uint32_t c, uint32_t d) {
  addOutward(p, {a, b, c});
  addOutward(p, {a, c, d});
}
}  // namespace

// Each of the eight corners is cut off, and has one point on each of its three sides.
Polyhedron Polyhedron::box(Vector3 size, float bevel) {
  Polyhedron p;
  Vector3 half = size / 2;
  // Stopping short of the half size keeps `inner` above zero, so that points of opposite corners
  // can't meet or change sides.
  float cut = std::min({bevel, half.x * 0.98f, half.y * 0.98f, half.z * 0.98f});
  auto point = [](uint32_t corner, uint32_t side) { return corner * 3 + side; };
  for (uint32_t corner = 0; corner < 8; corner++)
    for (uint32_t side = 0; side < 3; side++) {
      Vector3 inner = half - Vector3::one() * cut;
      (side == 0 ? inner.x : side == 1 ? inner.y : inner.z) += cut;
      // Bits 0, 1 and 2 of the corner choose the signs of x, y and z. With size 2,2,2 and bevel
      // 0.1, corner 5 and side 1 give point 16 at 0.9,-1,0.9.
      p.points.push_back(inner * Vector3{corner & 1 ? 1.f : -1.f, corner & 2 ? 1.f : -1.f, corner & 4 ? 1.f : -1.f});
    }
  for (uint32_t side = 0; side < 3; side++) {
    uint32_t one = 1u << side, two = 1u << (side + 1) % 3, three = 1u << (side + 2) % 3;
    for (uint32_t end : {0u, one})
      addOutward(p, point(end, side), point(end | two, side), point(end | two | three, side), point(end | three, side));
    // Without a cut, the three points of a corner coincide and the bevel faces would have no area.
    // A box has 12 triangles then, and 44 with a bevel.
    if (cut <= 0) continue;
    for (uint32_t edge : {0u, two, three, two | three})  // along the axis `side`
      addOutward(p, point(edge, (side + 1) % 3), point(edge | one, (side + 1) % 3), point(edge | one, (side + 2) % 3),
                 point(edge, (side + 2) % 3));
  }
  for (uint32_t corner = 0; corner < 8 && cut > 0; corner++)
    addOutward(p, {point(corner, 0), point(corner, 1), point(corner, 2)});
  return p;
}

// Neighbouring rings are joined by two triangles per side, less the one that would collapse at a
// tip. A tip, a ring and a tip with 6 sides give 8 points and 12 triangles. No caps are added, so
// ends away from the axis stay open.
Polyhedron Polyhedron::lathe(const std::vector<Vector2>& profile, int sides) {
  Polyhedron p;
  std::vector<std::pair<uint32_t, bool>> rings;  // a ring's first point; true: its only one, on the axis
  for (Vector2 at : profile) {
    bool isTip = at.x < 1e-4f;
    rings.emplace_back(uint32_t(p.points.size()), isTip);
    for (int i = 0; i < (isTip ? 1 : sides); i++) {
      // The half step makes flat sides face the axes: 4 sides have their points at 45, 135, 225
      // and 315 degrees.
      float angle = (float(i) + 0.5f) / float(sides) * 2 * std::numbers::pi_v<float>;
      p.points.push_back({std::sin(angle) * at.x, at.y, std::cos(angle) * at.x});
    }
  }
  for (size_t ring = 1; ring < rings.size(); ring++) {
    auto [low, isLowTip] = rings[ring - 1];
    auto [high, isHighTip] = rings[ring];
    for (uint32_t i = 0; i < uint32_t(sides); i++) {
      uint32_t next = (i + 1) % uint32_t(sides);
      if (!isLowTip) p.triangles.push_back({low + i, high + (isHighTip ? 0 : i), low + next});
      if (!isHighTip) p.triangles.push_back({low + (isLowTip ? 0 : next), high + i, high + next});
    }
  }
  p.turnOutside();
  return p;
}

Polyhedron Polyhedron::slab(const std::vector<Vector2>& outline, float thickness, float bevel) {
  Polyhedron p;
  Vector2 middle;
  for (Vector2 at : outline) middle += at / float(outline.size());
  auto count = uint32_t(outline.size());
  // The limit keeps the four rings in order along z. Thickness 1 with bevel 0.1 puts them at -0.5,
  // -0.4, 0.4 and 0.5.
  float half = thickness / 2, cut = std::min(bevel, half * 0.98f);
  // From front to back: the smaller face, the full outline twice, the smaller face again.
  for (float z : {-half, -half + cut, half - cut, half})
    for (Vector2 at : outline) {
      Vector2 inward = std::abs(z) == half ? normalized(middle - at) * cut : Vector2{};
      p.points.push_back({at + inward, z});
    }
  for (uint32_t ring = 0; ring < 3; ring++)
    for (uint32_t i = 0; i < count; i++) {
      uint32_t a = ring * count + i, b = ring * count + (i + 1) % count;
      p.triangles.push_back({a, b, a + count});
      p.triangles.push_back({b, b + count, a + count});
    }
  // Each end is a fan around a middle point. The two fans run in opposite senses to agree with the
  // bands between the rings, because turnOutside can only flip the body as a whole.
  for (float z : {-half, half}) {
    auto center = uint32_t(p.points.size()), first = z < 0 ? 0 : 3 * count;
    p.points.push_back({middle, z});
    for (uint32_t i = 0; i < count; i++) {
      uint32_t a = first + i, b = first + (i + 1) % count;
      p.triangles.push_back(z < 0 ? std::array{center, b, a} : std::array{center, a, b});
    }
  }
  p.turnOutside();
  return p;
}

// Adds up signed tetrahedra between 0,0,0 and each triangle. For a closed body, parts outside it
// cancel out, so 0,0,0 needn't lie inside; the sum is negative if the faces look inward.
float Polyhedron::volume() const {
  float sum = 0;
  for (auto& t : triangles) sum += dot(points[t[0]], cross(points[t[1]], points[t[2]])) / 6;
  return sum;
}

void Polyhedron::turnOutside() {
  if (volume() >= 0) return;
  for (auto& t : triangles) std::swap(t[1], t[2]);
}

Polyhedron::Corners Polyhedron::corners(float edgeDegrees) const {
  // Points at the same place are treated as one point. A box without a bevel, for example, has three points at each
  // corner.
  struct Place {
    std::array<int64_t, 3> key;
    uint32_t point;
    bool operator<(const Place& b) const { return key < b.key; }
  };
  std::vector<Place> places(points.size());
  std::vector<uint32_t> same(points.size());
  // Points count as the same if they round to the same step of 1/4096 on all three axes. The first
  // of each sorted group stands for the others in `same`.
  auto whole = [](float v) { return int64_t(std::lround(v * 4096)); };
  for (uint32_t i = 0; i < places.size(); i++)
    places[i] = {{whole(points[i].x), whole(points[i].y), whole(points[i].z)}, i};
  std::sort(places.begin(), places.end());
  for (size_t i = 0; i < places.size(); i++)
    same[places[i].point] = i > 0 && places[i].key == places[i - 1].key ? same[places[i - 1].point] : places[i].point;

  struct Face {
    Vector3 whole, normal;
  };
  // Where each point's faces begin in `faces`. While `faces` is filled, each entry moves on to where they end.
  std::vector<uint32_t> ends(points.size() + 1);
  for (auto& t : triangles)
    for (uint32_t point : t) ends[same[point] + 1]++;
  // Counts become beginnings here: 3, 0 and 4 faces give 0, 3, 3, 7. After filling, the entries
  // are 3, 3, 7, 7, so a point's faces begin where those of the point before it end.
  std::partial_sum(ends.begin(), ends.end(), ends.begin());
  std::vector<Face> faces(triangles.size() * 3);
  std::vector<Vector3> normals;
  for (auto& t : triangles) {
    Vector3 whole = faceOf(*this, t);
    normals.push_back(normalized(whole));
    for (uint32_t point : t) faces[ends[same[point]]++] = {whole, normals.back()};
  }
  Corners result;
  std::vector<std::vector<uint32_t>> known(points.size());
  float least = std::cos(toRadians(edgeDegrees));
  for (size_t i = 0; i < triangles.size(); i++) {
    Vector3 own = normals[i];
    // A triangle without a normal is left out, so indices into the result's triangles can differ
    // from those into `triangles`.
    if (own == Vector3{}) continue;
    std::array<uint32_t, 3> corners;
    for (size_t c = 0; c < 3; c++) {
      uint32_t point = same[triangles[i][c]];
      // `smooth` takes only faces within edgeDegrees of this one, but `away` takes all of them, so
      // it is the same on both sides of an edge. At 30 degrees, a cube without a bevel keeps its
      // sides apart and gets 8 * 3 = 24 corners.
      Vector3 smooth, away;
      for (uint32_t f = point ? ends[point - 1] : 0; f < ends[point]; f++) {
        const Face& face = faces[f];
        away += face.normal;
        if (dot(face.normal, own) >= least) smooth += face.whole;  // large faces count more, and so stay flat
      }
      smooth = normalized(smooth);
      auto& there = known[point];
      // A corner is reused only at the same point and with nearly the same normal, within about
      // 2.6 degrees.
      auto equal = std::find_if(there.begin(), there.end(),
                                [&](uint32_t k) { return dot(result.corners[k].normal, smooth) > 0.999f; });
      if (equal != there.end()) {
        corners[c] = *equal;
        continue;
      }
      corners[c] = uint32_t(result.corners.size());
      there.push_back(corners[c]);
      result.corners.push_back({point, smooth, normalized(away)});
    }
    result.triangles.push_back(corners);
  }
  return result;
}

}  // namespace engine
