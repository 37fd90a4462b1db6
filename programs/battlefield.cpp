// Shows a map with heroes in the middle of a fight, seen as in a match
// CMake links: game/match/view engine simulation lockstep
#include <cstdio>

#include "engine/core/ComponentClass.h"
#include "engine/core/Device.h"
#include "engine/core/Random.h"
#include "engine/core/ScriptedRun.h"
#include "engine/core/Template.h"
#include "engine/effects/Particles.h"
#include "engine/figures/Animator.h"
#include "engine/figures/Figure.h"
#include "engine/interface/Image.h"
#include "engine/interface/Label.h"
#include "engine/window/Program.h"
#include "engine/world/Camera.h"
#include "game/match/view/Scenery.h"
#include "simulation/maps/MapCompiler.h"

using namespace engine;

namespace {
struct Fighter {
  const char *hero, *weapon;
  int weaponType;
};
constexpr Fighter FIGHTERS[] = {
    {"BigBob", "Anvil", 3},     {"Sarah", "Triplet", 8},     {"Dolph", "Vanguard", 1},   {"Tommy", "Popper", 7},
    {"Dutch", "Mule", 3},       {"Lily", "Punk", 9},         {"Murphy", "Doorman", 4},   {"Smoke", "Buzzsaw", 2},
    {"Fitz", "Cadence", 8},     {"Goro", "Haymaker", 11},    {"Lockheart", "Wasp", 2},   {"Akira", "Whisper", 2},
    {"Leon", "Gatecrasher", 4}, {"Jenn", "Dictator", 9},     {"Apex", "Ranger", 1},      {"Ares", "Knuckles", 11},
    {"Breach", "Comet", 6},     {"JackO", "Twinstrike", 10}, {"Maverick", "Destiny", 9}, {"Riko", "Needle", 5},
    {"Zoe", "Hornet", 1},
};

void addSign(Object& figure, const char* name, Color color, const Camera& camera) {
  Object* sign = Template::create("FighterSign", &figure);
  sign->setLocalPosition({0, 2.5f, 0});
  sign->setRotation(camera.object().rotation());
  sign->below<Label>()->setText(name);
  sign->find("Left")->get<Image>()->setColor(color);
  sign->find("Left")->get<Image>()->setAmount(Random::between(0.3f, 1.f));
}

// Two groups that face each other; most fighters shoot, some run.
void addFighters(const GameMapData& map, Object& world, const Camera& camera, Vector3 middle) {
  int count = 0;
  for (const Fighter& fighter : FIGHTERS) {
    bool isFriend = count < 11;
    Vector3 at = middle;
    for (int tries = 0; tries < 50; tries++) {
      at = middle + Vector3{Random::between(-7.5f, 7.5f), 0,
                            isFriend ? Random::between(-11.f, -1.f) : Random::between(1.f, 13.f)};
      Vec2 flat{Fixed(int(at.x * 100)) / 100, Fixed(int(at.z * 100)) / 100};
      Fixed ground = map.GetHeightForPosition(flat, 100, Fixed(1) / 2);
      Band body{ground + Fixed(1) / 2, ground + 2};
      bool isFree = std::none_of(map.colliders().begin(), map.colliders().end(), [&](const StaticCollider& wall) {
        return !wall.isTrigger && wall.heights.overlaps(body) &&
               PlacedShape(Shape2D::circle(1), flat, 0).isNear(PlacedShape(wall.shape, wall.position, wall.rotation));
      });
      for (auto& other : world.children()) isFree &= !other->get<Figure>() || (other->position() - at).length() > 2;
      if (!isFree) continue;
      at.y = float(ground.raw) / 65536;
      break;
    }
    Object& object = Object::create(fighter.hero, &world);
    object.setLocalPosition(at);
    object.setLocalRotation(Quaternion::about(Vector3::up(), (isFriend ? 0.f : 180.f) + Random::between(-40.f, 40.f)));
    auto& figure = object.add<Figure>();
    Color color = isFriend ? Color{0.13f, 0.81f, 1} : Color{1, 0.23f, 0.36f};
    figure.setOutline(isFriend ? Color{0.05f, 0.2f, 0.32f} : Color{0.75f, 0.05f, 0.15f});
    figure.setMesh(fighter.hero);
    figure.hold("HandR", fighter.weapon);
    if (fighter.weaponType == 9 || fighter.weaponType == 11) figure.hold("HandL", fighter.weapon);
    auto& animator = object.add<Animator>();
    animator.setMoves("Hero");
    animator.set("weaponType", float(fighter.weaponType));
    animator.set("shootRate", 1);
    animator.set("speedSqr", count % 3 == 0 ? 20 : 0);
    animator.set("stride", Random::between(-70.f, 70.f));
    animator.set("shooting", count % 4 != 1);
    if (count % 4 != 1)
      if (Object* flash = Template::create("Firing", &object)) flash->setLocalPosition({0.25f, 1, 1.3f});
    addSign(object, fighter.hero, color, camera);
    count++;
  }
}

void addEffect(const GameMapData& map, Object& world, const char* name, Vector3 at) {
  at.y += float(map.GetHeightForPosition({Fixed(int(at.x)), Fixed(int(at.z))}, 100, Fixed(1) / 2).raw) / 65536;
  Object& place = Object::create(name, &world);
  place.setLocalPosition(at);
  Template::create(name, &place);
}

constexpr float NEAR = 38;  // units from the eye to the middle of the map; from farther away, no fighters are shown

void show(const std::string& name, float away) {
  static Assets assets;
  for (const std::string& mistake : loadMap(assets, "content/maps", name)) std::printf("%s\n", mistake.c_str());
  const auto& map = *assets.find<GameMapData>("Maps/" + name);
  Object& world = Object::create("World");
  Vector3 middle{0, 0, -4};
  Object& eye = Object::create("Eye");
  auto& camera = eye.add<Camera>();
  eye.setLocalRotation(Quaternion::degrees({56, 0, 0}));
  eye.setLocalPosition(middle + eye.rotation() * Vector3{0, 0, -away});
  camera.setFieldOfView(42);
  camera.setDepths(5, away * 3);
  camera.setShadows(true);
  buildScenery(map, world);
  for (const Building& house : map.buildings) buildHouse(map, house, world);
  if (away > NEAR) return;
  addFighters(map, world, camera, middle);
  addEffect(map, world, "Explosion", middle + Vector3{-5, 0.4f, -4});
  addEffect(map, world, "Heal", middle + Vector3{-3, 0, -8});
  addEffect(map, world, "PoisonCloud", middle + Vector3{4, 0, 13});
  addEffect(map, world, "Danger", middle + Vector3{4, 0, -6});
}
}  // namespace

int main(int argc, char** argv) {
  std::string file, name = "Team_Map_1";
  float away = NEAR;
  const ProgramOptions options(argc, argv,
                               {{"[MAP]", name, mapNames("content/maps"), "the place"},
                                {"--picture FILE", file, Path::New, "draws it"},
                                {"--away N", away, 10, 1000, "from so far; beyond 38, without the heroes"}});
  Window::Options window{.title = name, .isHidden = !file.empty()};
  return runProgram(options, window, [&](Engine& engine) {
    Random::setSeed(5);
    show(name, away);
    if (file.empty()) return;
    ScriptedRun run(engine);
    run.wait(0.2);
    run.picture(file);
    engine.quit();
  });
}
