/*
 * Draws a map's ground patches and solid colliders as flat coloured shapes, and converts between
 * places on the map and points of the drawing. show sets the map and its orientation, on which the
 * other instance methods depend. The scale isn't stored: unit derives it from the rectangle's
 * present size, so resizing the rectangle changes drawing and conversions together. lookAt uses
 * this to zoom, by making the rectangle larger than its parent and sliding it.
 */
#include "game/gui/hud/parts/MapImage.h"

#include "engine/core/ComponentClass.h"
#include "game/match/hub/Units.h"
#include "simulation/field/GameMapData.h"

namespace QV::Gui {

using namespace engine;
using Game::real;

COMPONENT(MapImage)

static Vector2 flat(Vec2 v) { return {real(v.x), real(v.y)}; }

static Color colourOf(const GameMapData& map, const std::string& name) {
  auto known = map.colours.find(name);
  // A name without a colour of its own gets 0x5b6478, which is split into red 91, green 100 and
  // blue 120 out of 255.
  const uint32_t rgb = known == map.colours.end() ? 0x5b6478 : known->second;
  return {float(rgb >> 16 & 255) / 255, float(rgb >> 8 & 255) / 255, float(rgb & 255) / 255};
}

void MapImage::show(const GameMapData& map, bool isRotated) {
  // Maps are compared by address, so calling this on every update is cheap, but a map changed in
  // place isn't drawn again. The map must outlive its use here, as only the pointer is kept.
  if (m_Map == &map && m_IsRotated == isRotated) return;
  m_Map = &map;
  m_IsRotated = isRotated;
  redraw();
}

Vector2 MapImage::halfOf(const GameMapData& map) {
  const Vector2 half = flat(map.mapAreaDefinition.rightTop - map.mapAreaDefinition.GetMiddlePoint());
  // At least 1 each way, because unit() and fitFrame() divide by these.
  return {std::max(1.f, std::abs(half.x)), std::max(1.f, std::abs(half.y))};
}

float MapImage::unit() const {
  if (!m_Map) return 1;
  const Vector2 half = halfOf(*m_Map), room = object().rect()->size() / 2;
  // The tighter direction decides, so the whole field fits. A half field of 40 by 60 in a
  // rectangle of 400 by 400 gives min(5, 3.33) = 3.33.
  return std::min(room.x / half.x, room.y / half.y);
}

void MapImage::lookAt(Vec2 place, float across) {
  const Vector2 field = halfOf(*m_Map) * 2, window = object().parent()->rect()->size();
  Rect& sheet = *object().rect();
  // `across` is cut to the field's shorter side, so the sheet always covers the window. A field of
  // 80 by 120 in a window of 300 by 300 with `across` 40 is scaled by 7.5 to 600 by 900.
  sheet.setSize(field * (std::max(window.x, window.y) / std::min({across, field.x, field.y})));
  // Only now, since pointOf depends on the sheet's new size. In the example 150 is hidden on the
  // left and right: a place 30 units right of the middle lies at 225, but the sheet moves by only
  // 150.
  const Vector2 at = pointOf(place), hidden = (sheet.size() - window) / 2;
  auto within = [](float way, float most) { return std::clamp(way, -std::max(0.f, most), std::max(0.f, most)); };
  sheet.setAnchoredPosition({within(-at.x, hidden.x), within(-at.y, hidden.y)});
}

void MapImage::fitFrame(Rect& frame, const GameMapData& map, float above, float below) {
  constexpr float EDGES = 28, MARGINS = 40;
  const Vector2 half = halfOf(map),
                room = frame.object().parent()->rect()->size() - Vector2{MARGINS + EDGES, above + below + EDGES};
  const float unit = std::min(room.x / half.x, room.y / half.y);
  // `unit` is room per half field, so half * unit is the full drawn size. The edges taken off
  // above are added back here.
  frame.setSize(half * unit + Vector2{EDGES, EDGES});
  frame.setAnchoredPosition({0, (below - above) / 2});
}

Vector2 MapImage::pointOf(Vec2 place) const {
  if (!m_Map) return {};
  const Vector2 point = flat(place - m_Map->mapAreaDefinition.GetMiddlePoint()) * unit();
  // Seen from the other end, the map is turned by 180 degrees, which negates both coordinates.
  // placeOf undoes it with the same negation.
  return m_IsRotated ? -point : point;
}

Vec2 MapImage::placeOf(Vector2 point) const {
  const Vector2 way = (m_IsRotated ? -point : point) / unit();
  return m_Map->mapAreaDefinition.GetMiddlePoint() + Vec2{Game::fixedFrom(way.x), Game::fixedFrom(way.y)};
}

void MapImage::draw(Drawing& drawing, const Plane& plane) {
  if (!m_Map) return;
  const Vector2 middle = area().middle();
  const float scale = unit();
  const Vector2 most = halfOf(*m_Map) * scale;
  // Shapes may reach beyond the field; what lies outside its rectangle is cut off.
  drawing.clip = drawing.clip & Opening(plane, {middle - most, middle + most});
  auto fill = [&](const Shape2D& shape, Vec2 at, Fixed rotation, Color color, float edge) {
    // The axes ignore m_IsRotated: circles and boxes look the same after half a turn, so only
    // their centres have to move.
    const Vector2 right = flat(rotate({1, 0}, rotation)), up{-right.y, right.x}, center = middle + pointOf(at);
    Plane turned;
    turned.x = plane.x * right.x + plane.y * right.y;
    turned.y = plane.x * up.x + plane.y * up.y;
    turned.origin = plane.point(center);
    const bool isRound = shape.kind == Shape2D::CIRCLE;
    const Vector2 size = (isRound ? Vector2{1, 1} * real(shape.radius()) : flat(shape.extents)) * scale;
    Shape look{.top = color, .bottom = color};
    // A square whose corner radius is half its side is a circle.
    if (isRound) look.radius = size.x;
    look.edge = edge;
    look.edgeColor = {0, 0, 0, 0.35f};
    drawing.shape(turned, {-size, size}, look);
  };
  // Ground comes first, so that walls are drawn over it. Triggers are left out.
  for (const GroundPatch& patch : m_Map->ground)
    fill(patch.shape, patch.center, patch.rotation, colourOf(*m_Map, patch.name), 0);
  for (const StaticCollider& wall : m_Map->colliders())
    if (!wall.isTrigger) fill(wall.shape, wall.position, wall.rotation, colourOf(*m_Map, wall.name), 1.5f);
}

}  // namespace QV::Gui
