#include "game/match/view/Scenery.h"

#include <ranges>

#include "engine/core/Engine.h"
#include "engine/core/Recipes.h"
#include "engine/world/Model.h"
#include "game/match/hub/Units.h"
#include "game/match/view/LayersAndMasks.h"

using namespace engine;
using QV::Game::real, QV::Game::toWorld, QV::Game::turnOf;

namespace {
// A number below a limit that looks random, but is the same for the same place in every match.
uint32_t chance(Vector3 at, uint32_t below) {
  uint32_t n = uint32_t(int(at.x * 16)) * 73856093u ^ uint32_t(int(at.z * 16)) * 19349663u;
  n = (n ^ n >> 15) * 2246822519u;
  return (n >> 12) % below;
}

Model& add(Object& parent, const std::string& mesh, Vector3 at, Fixed rotation) {
  Object& object = Object::create(mesh, &parent);
  object.setLayer(parent.layer());
  object.setLocalPosition(at);
  object.setLocalRotation(turnOf(rotation));
  auto& model = object.add<Model>();
  model.setMesh(mesh);
  return model;
}

bool isMesh(const std::string& name) { return Recipes::find(".meshes", name) != nullptr; }

// The map's ground decides how things on it look: on asphalt, a hut is the mesh hut-asphalt, if there is one.
// Some pieces come in several looks: car, car-2, car-3.
std::string lookOf(const GameMapData& map, const std::string& piece, Vector3 at) {
  std::string first = map.ground.empty() ? piece : piece + "-" + map.ground.front().name;
  if (!isMesh(first)) first = piece;
  uint32_t looks = 1;
  while (isMesh(first + "-" + std::to_string(looks + 1))) looks++;
  uint32_t look = chance(at, looks);
  return look == 0 ? first : first + "-" + std::to_string(look + 1);
}

// The rails along which the payload walks.
void addRails(const GroundPatch& track, Object& parent) {
  constexpr Fixed APART = 1.1_fp;
  Vec2 along = rotate(Vec2::right(), track.rotation);
  Fixed end = track.shape.extents.x - 1;
  for (Fixed at = APART / 2 - end; at < end; at += APART)
    add(parent, "sleeper", toWorld(track.center + along * at, 0), track.rotation);
  add(parent, "rails", toWorld(track.center, 0), track.rotation).setSize({real(end) * 2, 0.2f, 1.44f});
}

struct GroundKind {
  std::string_view name;
  const char* material;
  const char* platforms = "Stone";       // material of the map's platforms, if this kind comes first in map.ground
  Color beyond = {0.24f, 0.31f, 0.29f};  // the colour of the land around such a map
};

const GroundKind& kindOf(std::string_view ground) {
  static constexpr GroundKind KINDS[] = {{"", "Ground"},
                                         {"grass", "Meadow"},
                                         {"meadow", "Meadow"},
                                         {"sand", "Sand"},
                                         {"beach", "Sand", "Deck"},
                                         {"dirt", "Soil"},
                                         {"road", "Road"},
                                         {"asphalt", "Road"},
                                         {"tiles", "Paving"},
                                         {"plaza", "Paving"},
                                         {"concrete", "Paving", "Brickwork"},
                                         {"bricks", "Bricks"},
                                         {"planks", "Planks"},
                                         {"floor", "Planks"},
                                         {"snow", "Sand", "Stone", {0.47f, 0.56f, 0.7f}},
                                         {"ice", "Soil"},
                                         {"fairground", "Paving", "Deck", {0.2f, 0.17f, 0.3f}},
                                         {"sawdust", "Soil"}};
  auto known = std::ranges::find(KINDS, ground, &GroundKind::name);
  return known == std::end(KINDS) ? KINDS[0] : *known;
}

const GroundKind& firstKindOf(const GameMapData& map) {
  return kindOf(map.ground.empty() ? "" : map.ground.front().name);
}

void addGround(const GameMapData& map, Object& parent) {
  // `height` starts with the top patch, the last one in map.ground. That patch is drawn first, so that the ground under
  // it needn't be painted.
  float height = std::min(0.f, -0.296f + 0.004f * float(map.ground.size()));
  auto lay = [&](Vector3 at, Vector3 size, Fixed rotation, Color color, const char* material) {
    Model& patch = add(parent, "ground", {at.x, height, at.z}, rotation);
    patch.object().setLocalScale({size.x, 1, size.z});
    patch.setMaterial(material);
    patch.setColor(color);
    height -= 0.004f;
  };
  for (const GroundPatch& patch : std::views::reverse(map.ground)) {
    if (isMesh(patch.name)) {  // not ground, but something above people's heads, such as a crane
      add(parent, patch.name, toWorld(patch.center, 0), patch.rotation);
      continue;
    }
    auto known = map.colours.find(patch.name);
    uint32_t rgb = known == map.colours.end() ? 0x6f9a5a : known->second;
    Color color{float(rgb >> 16 & 255) / 255, float(rgb >> 8 & 255) / 255, float(rgb & 255) / 255};
    // map.colours suit MapImage, a flat picture of the map. Sunlit ground must be brighter and more vivid.
    float grey = (color.r + color.g + color.b) / 3;
    auto vivid = [&](float part) { return clamp01((grey + (part - grey) * 1.35f) * 1.2f); };
    color = {vivid(color.r), vivid(color.g), vivid(color.b)};
    Vector3 size{real(patch.shape.extents.x) * 2, 0, real(patch.shape.extents.y) * 2};
    lay(toWorld(patch.center, 0), size, patch.rotation, color, kindOf(patch.name).material);
    if (patch.name == "track") addRails(patch, parent);
  }
  lay({}, {400, 0, 400}, 0, firstKindOf(map).beyond, "Ground");
}

const HeightArea* topOf(const GameMapData& map, const StaticCollider& wall) {
  for (const HeightArea& area : map.heightAreas())
    if (area.center == wall.position && area.box.extents == wall.shape.extents && !area.isRamp()) return &area;
  return nullptr;
}

// The height of the platform on which a block stands; 0: it stands on the ground.
Fixed footOf(const GameMapData& map, const HeightArea& block) {
  Fixed foot = 0;
  for (const HeightArea& area : map.heightAreas()) {
    if (area.isRamp() || area.sideHeigh >= block.sideHeigh) continue;
    if (PlacedShape(area.box, area.center, area.rotation).isNear(PlacedShape(Shape2D::circle(0), block.center, 0)))
      foot = fixed::max(foot, area.sideHeigh);
  }
  return foot;
}

// Gives a model its size, and turns it if its mesh is longer the other way.
void stretch(Model& model, Vector3 size) {
  Vector3 own = model.mesh()->high() - model.mesh()->low();
  if ((own.x > own.z) != (size.x > size.z) && std::abs(own.x - own.z) > 0.5f) {
    std::swap(size.x, size.z);
    model.object().setLocalRotation(model.object().localRotation() * Quaternion::about(Vector3::up(), 90));
  }
  model.setSize(size);
}

void addPiece(const GameMapData& map, const StaticCollider& piece, Object& parent) {
  if (piece.name == "ramp" || piece.name == "border" || !isMesh(piece.name)) return;
  if (map.buildingAt(piece.position) && piece.text == "Building") return;
  const HeightArea* top = topOf(map, piece);
  Vector3 at = toWorld(piece.position, top ? footOf(map, *top) : piece.heights.bottom);
  std::string look = lookOf(map, piece.name, at);
  // Round things keep their size. Their direction is random, unless the map gives one.
  if (piece.shape.kind == Shape2D::CIRCLE) {
    Model& model = add(parent, look, at, piece.rotation);
    if (piece.rotation == 0) model.object().setLocalRotation(Quaternion::about(Vector3::up(), float(chance(at, 360))));
    return;
  }
  Vector3 size{real(piece.shape.extents.x) * 2, real(top ? top->sideHeigh : piece.heights.top) - at.y,
               real(piece.shape.extents.y) * 2};
  Model& model = add(parent, look, at, piece.rotation);
  if (piece.name == "platform") model.setMaterial(firstKindOf(map).platforms);
  if (piece.name == "water") model.setMaterial("Water");
  if (!top)
    size.y = std::min(size.y, model.mesh()->high().y - model.mesh()->low().y);  // the collider may be higher than that
  stretch(model, size);
}

// Ramps, and decks that one can walk below.
void addHeight(const GameMapData& map, const HeightArea& area, Object& parent) {
  bool isBlock = std::any_of(map.colliders().begin(), map.colliders().end(),
                             [&](auto& wall) { return wall.position == area.center && wall.name != "ramp"; });
  if (isBlock) return;
  float width = real(area.box.extents.x) * 2, depth = real(area.box.extents.y) * 2;
  if (area.isRamp()) {
    Vector3 foot = toWorld(area.center, area.middleHeigh);
    Model& ramp = add(parent, lookOf(map, "ramp", foot), foot, area.rotation);
    ramp.setMaterial(firstKindOf(map).platforms);
    ramp.object().setLocalScale({width / 3, real(area.sideHeigh - area.middleHeigh) / 0.75f, depth / 4});
  } else {
    add(parent, "deck", toWorld(area.center, area.sideHeigh - Fixed(1) / 4), area.rotation)
        .setSize({width, 0.5f, depth});
  }
}

// Woods around the map, so that it doesn't end in nothing.
void addSurroundings(const GameMapData& map, Object& parent) {
  float x = real(map.mapAreaDefinition.rightBottom.x), z = std::abs(real(map.mapAreaDefinition.rightBottom.y));
  static constexpr const char* GROWTH[] = {"far-tree", "far-tree", "far-rock", "far-bush", "far-tree"};
  // The camera looks at the map from its near end or its far end. Only low plants grow close to these ends, because
  // trees would stand between the camera and the map.
  auto grow = [&](float atX, float atZ, bool isLow) {
    Vector3 at{atX, 0, atZ};
    at += {float(chance(at, 20)) * 0.1f - 1, 0, float(chance(at * 3, 20)) * 0.1f - 1};
    Model& model = add(parent, lookOf(map, isLow ? "far-bush" : GROWTH[chance(at, 5)], at), at, 0);
    model.object().setLocalRotation(Quaternion::about(Vector3::up(), float(chance(at, 360))));
    model.object().setLocalScale(Vector3::one() * (0.9f + float(chance(at * 5, 60)) * 0.01f));
  };
  for (float row = 2.5f; row < 12; row += 4) {
    for (float along = -x - row; along < x + row; along += 4.2f) {
      grow(along, z + row, row < 10);
      grow(along, -z - row, row < 10);
    }
    for (float along = -z - row; along < z + row; along += 4.2f) {
      grow(x + row, along, false);
      grow(-x - row, along, false);
    }
  }
}
}  // namespace

std::vector<std::function<void()>> sceneryOf(const GameMapData& map, Object& parent) {
  parent.setLayer(QV::Game::LayersAndMasks::Map);
  std::vector<std::function<void()>> steps{[&] { addGround(map, parent); }};
  for (const StaticCollider& piece : map.colliders()) steps.push_back([&] { addPiece(map, piece, parent); });
  for (const HeightArea& area : map.heightAreas()) steps.push_back([&] { addHeight(map, area, parent); });
  steps.push_back([&] { addSurroundings(map, parent); });
  return steps;
}

void buildScenery(const GameMapData& map, Object& parent) {
  for (const auto& build : sceneryOf(map, parent)) build();
}

Object& buildHouse(const GameMapData& map, const Building& house, Object& parent) {
  const Vector3 middle = toWorld(house.box.center, house.box.height);
  Object& object = Object::create("Building", &parent);
  object.setLocalPosition(middle);
  object.setLocalRotation(turnOf(house.box.rotation));
  Object &walls = Object::create("Walls", &object), &shell = Object::create("Shell", &object);
  walls.setLayer(QV::Game::LayersAndMasks::Map);
  shell.setLayer(QV::Game::LayersAndMasks::MapAndMinimap);
  auto addPart = [&](Object& to, const char* part, Vec2 place, Fixed turned) -> Model& {
    const Vec2 at = rotate(place - house.box.center, -house.box.rotation);
    return add(to, lookOf(map, house.name + part, middle), toWorld(at, 0), turned - house.box.rotation);
  };
  const Vector3 size{real(house.box.size.x) * 2, 1, real(house.box.size.y) * 2};
  Model& dark = add(object, "ground", {0, 0.03f, 0}, 0);
  dark.object().setName("Dark");
  dark.object().setLocalScale(size);
  dark.setMaterial("Plain");
  dark.setColor({0.16f, 0.14f, 0.22f});
  float high = 0;
  for (const StaticCollider& wall : map.colliders()) {
    if (wall.text != "Building" || map.buildingAt(wall.position) != &house) continue;
    Model& model = addPart(walls, "-wall", wall.position, wall.rotation);
    high = model.mesh()->high().y;
    stretch(model, {real(wall.shape.extents.x) * 2, high, real(wall.shape.extents.y) * 2});
  }
  Model& roof = addPart(shell, "-roof", house.box.center, house.box.rotation);
  roof.object().setLocalPosition({0, high, 0});
  stretch(roof, {size.x, roof.mesh()->high().y, size.z});
  for (const Building::Door& door : house.doors) {
    Model& awning = addPart(shell, "-awning", door.place, signedAngle(Vec2::up(), door.outward));
    awning.object().setLocalScale({real(door.width) / 3, 1, 1});
  }
  return object;
}
