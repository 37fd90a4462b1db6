#include "game/match/pictures/MapPicture.h"

using Point = Picture::Point;

static Colour mixed(Colour a, Colour b, double t) {
  float f = float(std::clamp(t, 0.0, 1.0));
  return {a.r + (b.r - a.r) * f, a.g + (b.g - a.g) * f, a.b + (b.b - a.b) * f, a.a + (b.a - a.a) * f};
}

static void fill(Picture& picture, const Shape2D& shape, Vec2 at, Fixed rotation, Colour colour) {
  if (shape.kind == Shape2D::CIRCLE) picture.circle(point(at), real(shape.radius()), colour);
  else picture.box(point(at), point(shape.extents), real(rotation), colour);
}

static Colour colourOf(const GameMapData& map, const std::string& name) {
  auto found = map.colours.find(name);
  return Colour::hex(found == map.colours.end() ? 0x3a3f4b : found->second);
}

// Ground at a height is lighter, and a ramp gets lighter on its way up.
static void drawHeights(Picture& picture, const GameMapData& map) {
  constexpr Colour LOW = Colour::hex(0xffffff, 0), HIGH = Colour::hex(0xf3ead2, 0.75f);
  auto shade = [&](Fixed height) { return mixed(LOW, HIGH, 0.25 + real(height) / 5); };
  for (const HeightArea& area : map.heightAreas()) {
    Vec2 right = rotate({1, 0}, area.rotation), half = area.box.extents;
    constexpr int STRIPES = 12;
    int stripes = area.isRamp() ? STRIPES : 1;
    for (int i = 0; i < stripes; i++) {
      Vec2 center = area.center + right * (half.x * (2 * i + 1 - stripes) / stripes);
      fill(picture, Shape2D::box({half.x / stripes, half.y}), center, area.rotation,
           shade(fixed::lerp(area.middleHeigh, area.sideHeigh, Fixed(i + 1) / stripes)));
    }
    Vec2 up = rotate({0, 1}, area.rotation);
    Vec2 x = right * half.x, y = up * half.y;
    picture.outline({point(area.center + x + y), point(area.center - x + y), point(area.center - x - y),
                     point(area.center + x - y)},
                    Colour::hex(0x2a2620, 0.8f), 0.12);
  }
}

Picture mapPicture(const GameMapData& map, double pixelsPerUnit, int margin) {
  Point high = point(map.mapAreaDefinition.rightBottom);
  Picture picture({-high.x - 1, -high.y - 1}, {high.x + 1, high.y + 1}, pixelsPerUnit, margin);
  for (const GroundPatch& patch : map.ground)
    fill(picture, patch.shape, patch.center, patch.rotation, colourOf(map, patch.name));
  constexpr Vec2 SHADOW{0.35_fp, -0.35_fp};
  auto hasTop = [&map](const StaticCollider& wall) {
    return std::any_of(map.heightAreas().begin(), map.heightAreas().end(),
                       [&](const HeightArea& area) { return area.center == wall.position; });
  };
  for (const StaticCollider& wall : map.colliders())
    if (!wall.isTrigger && wall.name != "ramp")
      fill(picture, wall.shape, wall.position + SHADOW * fixed::min(wall.heights.top / 3, 2), wall.rotation,
           Colour::hex(0, 0.35f));
  for (const StaticCollider& wall : map.colliders())
    if (!wall.isTrigger && wall.name != "ramp" && hasTop(wall))
      fill(picture, wall.shape, wall.position, wall.rotation, colourOf(map, wall.name));
  drawHeights(picture, map);
  for (const StaticCollider& wall : map.colliders())
    if (!wall.isTrigger && wall.name != "ramp" && !hasTop(wall))
      fill(picture, wall.shape, wall.position, wall.rotation, colourOf(map, wall.name));
  for (const StaticCollider& bush : map.colliders())
    if (bush.text == "HideArea")
      fill(picture, bush.shape, bush.position, bush.rotation, colourOf(map, bush.name).faded(0.65f));
  return picture;
}

void drawPlaces(Picture& picture, const GameMapData& map) {
  static constexpr unsigned TEAMS[] = {0x3fa9f5, 0xf5533f, 0x41d88d, 0xf5c53f, 0xb36ff0, 0xff8fc0};
  auto outline = [&](const Spawnpoint& area, Colour colour) {
    Vec2 x = rotate({area.size.x, 0}, area.rotation), y = rotate({0, area.size.y}, area.rotation);
    picture.outline({point(area.center + x + y), point(area.center - x + y), point(area.center - x - y),
                     point(area.center + x - y)},
                    colour, 0.25);
  };
  for (size_t team = 0; team < map.playerSpawnAreasByTeam.size(); team++) {
    Colour colour = Colour::hex(TEAMS[team % std::size(TEAMS)]);
    outline(map.playerSpawnAreasByTeam[team], colour);
    picture.text(point(map.playerSpawnAreasByTeam[team].center), "team " + std::to_string(team), 1.6, colour);
  }
  auto mark = [&](const std::vector<Spawnpoint>& points, const char* letter, Colour colour) {
    for (const Spawnpoint& spot : points) {
      outline(spot, colour.faded(0.7f));
      picture.text(point(spot.center), letter + (spot.modeInfos ? std::to_string(spot.modeInfos) : std::string()), 1.4,
                   colour);
    }
  };
  mark(map.weaponSpawnPoints, "W", Colour::hex(0xffe08a));
  mark(map.bonusSpawnPoints, "B", Colour::hex(0xffd000));
  mark(map.zombieSpawnPoints, "Z", Colour::hex(0x8cff5a));
  mark(map.smallCratePositions, "C", Colour::hex(0xe6b07a));
  mark(map.offMapAreas, "hole", Colour::hex(0xff5050));
  for (const BarrelData& barrel : map.barrels)
    picture.circle(point(barrel.barrelPosition), barrel.isBig ? 1 : 0.6, Colour::hex(0xe8452c));
  for (const Circle& pad : map.jumpPads) {
    picture.circle(point(pad.center), real(pad.radius), Colour::hex(0x40e0ff, 0.7f));
    picture.ring(point(pad.center), real(pad.radius), Colour::hex(0xffffff), 0.15);
  }
  for (const Circle& place : map.dominancePlaces)
    picture.ring(point(place.center), real(place.radius), Colour::hex(0xffffff, 0.9f), 0.4);
  for (const TeleportEdge& edge : map.teleportHAreas) picture.circle(point(edge.position), 0.25, Colour::hex(0xffffff));
  for (size_t team = 0; team < 2; team++) {
    Vec2 from = map.payloadPath.middlePoint;
    for (const auto& stop : map.payloadPath.paths[team].checkpoints) {
      picture.line(point(from), point(stop.position), Colour::hex(TEAMS[team], 0.8f), 0.4);
      picture.circle(point(stop.position), 0.6, Colour::hex(TEAMS[team]));
      from = stop.position;
    }
  }
}

void drawMesh(Picture& picture, const NavMesh& mesh) {
  for (int polygon = 0; polygon < mesh.size(); polygon++) {
    std::vector<Point> corners;
    for (Vec2 corner : mesh.corners(polygon)) corners.push_back(point(corner));
    picture.fill(corners, mesh.region(polygon) < 0 ? Colour::hex(0x60c8ff, 0.2f) : Colour::hex(0xffa040, 0.35f));
    picture.outline(corners, Colour::hex(0x9fe0ff, 0.8f), 0.08);
  }
}
