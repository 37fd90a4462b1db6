/*
 * Turns rectangles and letters into pieces of four vertices that carry their whole look with them.
 * Corners go through the plane first and are clipped last, in add(), so a clip is given in the
 * coordinates of the sheet. A piece that the clip cuts becomes a polygon and then pieces of four
 * again, with new corners mixed from the old ones. The clip, alpha and isDull count at the moment
 * of the call and don't change pieces that were added before.
 */
#include "engine/pictures/Drawing.h"

#include "engine/pictures/Typeface.h"

namespace engine {
namespace {
// Units by which a shape is drawn larger on each side. That leaves room for its edge, which is smoothed over one pixel:
// even in a window that is only 540 pixels wide, a pixel takes no more than 2 units.
constexpr float FRINGE = 2;

// Red goes into the lowest byte and alpha into the highest. A dull colour is darkened and moved
// four fifths of the way to a dark, slightly blue grey: white becomes 0.4, 0.4, 0.464.
uint32_t packed(Color c, float alpha, bool isDull) {
  if (isDull) {
    float grey = (c.r * 0.3f + c.g * 0.6f + c.b * 0.1f) * 0.4f;
    c = mix(c * Color{0.4f, 0.4f, 0.4f, 1}, {grey, grey, grey * 1.2f, c.a}, 0.8f);
  }
  auto byte = [](float v) { return uint32_t(clamp01(v) * 255 + 0.5f); };
  return byte(c.r) | byte(c.g) << 8 | byte(c.b) << 16 | byte(c.a * alpha) << 24;
}

// Each byte is mixed by itself, since mixing the whole number would carry from one channel into
// the next. t must lie in 0..1: 0 and 255 at 0.5 give 128.
uint32_t mixed(uint32_t a, uint32_t b, float t) {
  uint32_t result = 0;
  for (int shift = 0; shift < 32; shift += 8) {
    float from = float(a >> shift & 255), to = float(b >> shift & 255);
    result |= uint32_t(from + (to - from) * t + 0.5f) << shift;
  }
  return result;
}

Drawing::Vertex between(const Drawing::Vertex& a, const Drawing::Vertex& b, float t) {
  Drawing::Vertex v = a;
  v.position = mix(a.position, b.position, t);
  v.local = mix(a.local, b.local, t);
  v.uv = mix(a.uv, b.uv, t);
  v.color = mixed(a.color, b.color, t);
  return v;
}

// Keeps the part of a polygon where the distance is not negative.
template <class Distance> void cut(std::vector<Drawing::Vertex>& polygon, Distance distance) {
  // This is swapped with the polygon at the end, so that both keep their memory for later cuts.
  static std::vector<Drawing::Vertex> kept;
  kept.clear();
  for (size_t i = 0; i < polygon.size(); i++) {
    const auto &from = polygon[i], &to = polygon[(i + 1) % polygon.size()];
    float a = distance(from.position), b = distance(to.position);
    // A corner right on the line counts as inside, and may come twice if the next one is outside.
    if (a >= 0) kept.push_back(from);
    // The signs differ here, so a - b can't be 0. Distances of 3 and -1 put the new corner at 3/4
    // of the way.
    if ((a >= 0) != (b >= 0)) kept.push_back(between(from, to, a / (a - b)));
  }
  polygon.swap(kept);
}
}  // namespace

Opening::Opening(const Plane& plane, const Area& inner) {
  Vector2 corners[] = {plane.point(inner.min), plane.point({inner.min.x, inner.max.y}), plane.point(inner.max),
                       plane.point({inner.max.x, inner.min.y})};
  area = {corners[0], corners[0]};
  for (Vector2 corner : corners) {
    area.min = {std::min(area.min.x, corner.x), std::min(area.min.y, corner.y)};
    area.max = {std::max(area.max.x, corner.x), std::max(area.max.y, corner.y)};
  }
  constexpr float EVEN = 1e-3f;
  // After no turn, or a half or quarter turn, the area describes the opening completely. Without
  // edges, add() can copy pieces that lie inside it without cutting them.
  bool isUpright = (std::abs(plane.x.y) < EVEN && std::abs(plane.y.x) < EVEN) ||
                   (std::abs(plane.x.x) < EVEN && std::abs(plane.y.y) < EVEN);
  if (isUpright) return;
  float side = plane.x.x * plane.y.y - plane.x.y * plane.y.x < 0 ? -1.f : 1.f;  // -1 for a mirrored plane
  for (int i = 0; i < 4; i++) {
    // The corners go up the left side first, so the inside is to the right of each edge: along (0,
    // 20) gives (20, 0). In a mirrored plane they go the other way round, and `side` turns the
    // direction back.
    Vector2 along = corners[(i + 1) % 4] - corners[i], inward = normalized(Vector2{along.y, -along.x}) * side;
    edges.push_back({inward, dot(corners[i], inward)});
  }
}

bool Opening::contains(Vector2 p) const {
  return area.contains(p) &&
         std::all_of(edges.begin(), edges.end(), [p](const Edge& edge) { return edge.depth(p) >= 0; });
}

Opening Opening::operator&(const Opening& other) const {
  Opening both(area & other.area);
  both.edges = edges;
  both.edges.insert(both.edges.end(), other.edges.begin(), other.edges.end());
  return both;
}

void Drawing::clear() {
  vertices.clear();
  texture = nullptr;
}

// Adds a piece, or what the clip leaves of it. Its corners are given in their order around it.
void Drawing::add(const Vertex (&corners)[4]) {
  Vector2 low = corners[0].position, high = low;
  for (auto& corner : corners) {
    low = {std::min(low.x, corner.position.x), std::min(low.y, corner.position.y)};
    high = {std::max(high.x, corner.position.x), std::max(high.y, corner.position.y)};
  }
  const Area& c = clip.area;
  if (low.x >= c.max.x || low.y >= c.max.y || high.x <= c.min.x || high.y <= c.min.y) return;
  if (low.x >= c.min.x && low.y >= c.min.y && high.x <= c.max.x && high.y <= c.max.y && clip.edges.empty())
    return (void)vertices.insert(vertices.end(), corners, corners + 4);
  static std::vector<Vertex> polygon;
  polygon.assign(corners, corners + 4);
  cut(polygon, [&](Vector2 p) { return p.x - c.min.x; });
  cut(polygon, [&](Vector2 p) { return c.max.x - p.x; });
  cut(polygon, [&](Vector2 p) { return p.y - c.min.y; });
  cut(polygon, [&](Vector2 p) { return c.max.y - p.y; });
  for (const Opening::Edge& edge : clip.edges) cut(polygon, [&](Vector2 p) { return edge.depth(p); });
  // The polygon is split as a fan around its first corner, two triangles to a piece. Five corners
  // give 0 1 2 3 and 0 3 4 4: the repeated corner makes an empty triangle, so that the count stays
  // a multiple of four. Fewer than three corners give nothing.
  for (size_t i = 1; i + 1 < polygon.size(); i += 2)
    for (size_t corner : {size_t(0), i, i + 1, std::min(i + 2, polygon.size() - 1)})
      vertices.push_back(polygon[corner]);
}

void Drawing::shape(const Plane& plane, const Area& area, const Shape& look) {
  picture(plane, area, nullptr, {}, look);
}

void Drawing::picture(const Plane& plane, const Area& area, const std::shared_ptr<Texture>& picture, const Area& part,
                      const Shape& look) {
  Vector2 half = area.size() / 2, middle = area.middle();
  bool isSeen = look.top.a > 0 || look.bottom.a > 0 || (look.edge > 0 && look.edgeColor.a > 0);
  // The sizes must be positive, since the corners' places are divided by them below.
  if (half.x <= 0 || half.y <= 0 || alpha <= 0 || !isSeen) return;
  if (picture) texture = picture;
  // At most 127, which leaves the lowest bit of `kind` free for isCut.
  auto glint = uint8_t(clamp01(look.glint) * 127);
  // A plain picture has hard edges, so that no seam is seen between pictures that lie side by side.
  bool isPart = picture && look.radius <= 0 && look.edge <= 0 && !glint;
  // A half width of 50 without softness or lip gives 52.
  Vector2 outer = half + Vector2{1, 1} * (isPart ? 0 : look.softness + look.lip + FRINGE);
  Vertex corners[4];
  for (int i = 0; i < 4; i++) {
    Vertex& v = corners[i];
    Vector2 side{i == 0 || i == 3 ? -1.0f : 1.0f, i < 2 ? -1.0f : 1.0f};
    v.local = outer * side;
    v.position = plane.point(middle + v.local);
    // This goes beyond 0..1 in the fringe: 52 of 50 gives 1.02. The texture continues at the same
    // scale there, while the colour is clamped.
    Vector2 at = {v.local.x / half.x / 2 + 0.5f, v.local.y / half.y / 2 + 0.5f};
    v.uv = part.min + part.size() * at;
    // Without a picture, uv isn't needed for a texture and carries the lip instead.
    if (!picture) v.uv = {look.lip, 0};
    else if (!picture->isBottomFirst()) v.uv.y = 1 - v.uv.y;
    v.half = isPart ? Vector2{1e6f, 1e6f} : half;
    // Larger corners would overlap, so the radius ends at half the shorter side.
    v.radius = std::min({look.radius, half.x, half.y});
    v.edge = look.edge;
    v.softness = look.softness;
    v.arc = look.arc;
    v.color = packed(mix(look.bottom, look.top, clamp01(at.y)), alpha, isDull);
    v.edgeColor = packed(look.edgeColor, alpha, isDull);
    v.texture = picture ? OwnTexture : NoTexture;
    v.corners = look.corners;
    v.kind = uint8_t(look.isCut | glint << 1);
    v.pattern = uint8_t(look.pattern);
  }
  add(corners);
}

void Drawing::glyph(const Plane& plane, Vector2 pen, const Glyph& glyph, float size, const Ink& ink, float lineTop,
                    float lineBottom) {
  if (glyph.isEmpty() || alpha <= 0) return;
  Vertex corners[4];
  for (int i = 0; i < 4; i++) {
    Vertex& v = corners[i];
    bool isRight = i == 1 || i == 2, isHigh = i >= 2;
    Vector2 at{isRight ? glyph.box.max.x : glyph.box.min.x, isHigh ? glyph.box.max.y : glyph.box.min.y};
    // The slant moves a point by its height above the pen's line: 0.7 high with a slant of 0.2 at
    // size 100 moves 14 to the right, and what hangs below the line moves left.
    Vector2 place = pen + Vector2{at.x + at.y * ink.slant, at.y} * size;
    v.position = plane.point(place);
    v.local = {};
    // A letter has no use for a half size, so the first number carries the glyph's detail.
    v.half = {glyph.detail, 0};
    // y is swapped: the upper corners take the smaller texture coordinate.
    v.uv = {isRight ? glyph.place.max.x : glyph.place.min.x, isHigh ? glyph.place.min.y : glyph.place.max.y};
    v.radius = ink.weight;
    v.edge = ink.outline;
    v.softness = ink.softness;
    v.arc = 1;
    v.color = packed(mix(ink.bottom, ink.top, clamp01((place.y - lineBottom) / (lineTop - lineBottom))), alpha, isDull);
    v.edgeColor = packed(ink.outlineColor, alpha, isDull);
    v.texture = Glyphs;
    v.corners = v.kind = v.pattern = 0;
  }
  add(corners);
}

}  // namespace engine
