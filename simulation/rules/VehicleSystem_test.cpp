/*
 * Drives a car through the real systems, frame by frame, and checks what becomes of the car, its
 * driver and those it hits. Road provides the map, the car's shape and round configuration values;
 * begin starts the systems and seats the hero, and must come first in each test. After that, hold
 * feeds the input of player 0 and lets frames pass, while mount and speedOf read the state. Many
 * expected numbers below come straight from Road's constructor, so the two have to be changed
 * together.
 */
#include "simulation/combat/VehicleSystem.h"

#include <doctest/doctest.h>

#include "simulation/combat/DamageDealer.h"
#include "simulation/combat/ItemSpawning.h"
#include "simulation/combat/TestArena.h"
#include "simulation/field/GameMapData.h"
#include "simulation/field/Layers.h"
#include "simulation/field/PhysicsSystem.h"
#include "simulation/model/Events.h"
#include "simulation/model/GameObjects.h"
#include "simulation/rules/CreateHelpers.h"
#include "simulation/rules/LiveObjectsSystem.h"
#include "simulation/rules/PlayerCharacterSystem.h"

namespace {
// Bits of the input word. With MOVE alone the remaining bits are 0, and the hero or his car moves
// towards larger y.
constexpr uint32_t MOVE = 1u << 31, DASH = 1u << 30;

struct Road : TestArena {
  EntityRef hero, car;

  // Configuration that has to differ, such as the game type, is set by a test between this
  // constructor and begin.
  Road() : TestArena(3) {
    auto map = std::make_unique<GameMapData>();
    map->Id = config.Map = {7};
    assets.add(std::move(map));
    auto body = std::make_unique<DynamicGameobjectDefinition>();
    body->path = "Resources/DB/GameItems/vehicle-physic";
    body->shape = Shape2D::box({1, 2});
    body->height = 1;
    assets.add(std::move(body));
    config.vehicleBaseHP = 500;
    config.vehicleSpeed = 10;
    config.vehicleNitroSpeed = 20;
    config.vehicleSpeedUp = config.vehicleBreaking = 100;
    config.vehicleRorationSpeed = 60;
    config.vehicleNitroDuration = config.vehicleNitroColldown = 1;
    config.vehicleAutodestructionTimer = 1;
    config.vehicleCollisionDamage = 40;
    config.vehicleDeathScraps = 11;
    config.leaveCarCatapultDuration = 0.5_fp;
    config.leaveCarCatapultFallSpeed = 4;
    weapon(WeaponType::SMG).runSpeedFactor = 4;
  }

  // A hero beside a car, with which he drives off.
  Frame& begin() {
    Frame& f = start<PhysicsSystem, PlayerCharacterSystem, VehicleSystem, LiveObjectsSystem>();
    f.Number = 600;
    hero = CreateHelpers::CreateCharacter(f, f.Global().playerHolders[0], {0, 0},
                                          {.weaponIndex = uint16_t(weapons.weaponAttacks.size() - 1)});
    // Lets the hero finish spawning before he enters the car.
    tick(CreateHelpers::SPAWN_FRAMES);
    car = VehicleSystem::SpawnVehicle(f, {3, 0}, 0);
    VehicleSystem::TryEnterVehicle(f, 0, hero, car);
    // Ends the test here if he isn't seated; otherwise the later checks would be about a man on
    // foot.
    REQUIRE(mount() == car);
    return f;
  }
  // Sets the input once and then runs the frames, so a DASH meant as a short press needs a call
  // with one frame of its own.
  void hold(uint32_t word, int frames = 1) {
    frame->SetPlayerInput(0, {word});
    tick(frames);
  }
  // Empty when the hero is on foot.
  EntityRef mount() { return frame->need<PlayerCharacter>(hero).mount; }
  Fixed speedOf(EntityRef entity) { return frame->need<Body2D>(entity).velocity.length(); }
};
}  // namespace

TEST_CASE("a car is driven, boosted and left by a jump from its roof") {
  Road road;
  Frame& f = road.begin();
  road.hold(MOVE, 5);
  // Five frames are enough to reach vehicleSpeed.
  CHECK(road.speedOf(road.car) == 10);
  road.hold(MOVE | DASH);
  road.hold(MOVE, 59);
  // Sixty frames after the press the nitro still gives vehicleNitroSpeed. Five frames later the
  // car is back at 10, although DASH is held again.
  CHECK(road.speedOf(road.car) == 20);
  road.hold(MOVE | DASH, 5);  // the nitro has to cool down
  CHECK(road.speedOf(road.car) == 10);
  // The driver's own position moves along with the car.
  CHECK(f.need<Transform2D>(road.hero).Position.y > 10);

  VehicleSystem::LeaveVehicle(f, road.hero);
  CHECK_FALSE(road.mount());
  // The car's body is 1 high, so he starts from its roof. Ten frames later the catapult has lifted
  // him above it, and the car, now without a driver, has stopped.
  CHECK(f.need<TransformVertical>(road.hero).Position == 1);
  road.hold(0, 10);
  CHECK(f.need<TransformVertical>(road.hero).Position > 1);
  CHECK(road.speedOf(road.car) == 0);
}

TEST_CASE("whoever looks for people finds a car with its driver, and then him alone") {
  Road road;
  Frame& f = road.begin();
  auto found = [&] {
    std::vector<EntityRef> entities;
    // The circle lies around the place where the car was spawned. No frame passes between the
    // checks, so entering and leaving must change the layers at once.
    for (const Hit2D& hit : f.Physics().overlap(Shape2D::circle(1), {3, 0}, 0, EngineLayers::PlayerMask, HIT_MOVING))
      entities.push_back(hit.entity);
    return entities;
  };
  CHECK(found() == std::vector{road.car});
  VehicleSystem::LeaveVehicle(f, road.hero);
  CHECK(found() == std::vector{road.hero});
  VehicleSystem::TryEnterVehicle(f, 0, road.hero, road.car);
  CHECK(found() == std::vector{road.car});
}

TEST_CASE("a car throws aside whom it hits, and hurts enemies") {
  for (bool isEnemy : {false, true}) {
    Road road;
    Frame& f = road.begin();
    // Team 0 is the hero's own, team 1 an enemy's.
    f.Global().playerHolders[1].team = isEnemy;
    // He stands in the car's way, 4 ahead of it.
    EntityRef hit = road.character(1, {3, 4});
    road.hold(MOVE, 20);
    CHECK(f.need<PlayerCharacter>(hit).jumpTimer > 0);
    // An enemy loses vehicleCollisionDamage: 1000 - 40 = 960. A teammate is thrown aside too, but
    // keeps all his hit points.
    CHECK(f.need<LiveData>(hit).hp == (isEnemy ? 960 : 1000));
  }
}

TEST_CASE("a wreck throws its driver out and scatters its scraps") {
  Road road;
  Frame& f = road.begin();
  // Far more than the car's 500 hit points, so one blow is enough.
  DamageDealer::DealDamage(f, {.damage = 60000, .target = road.car, .source = 2, .type = DamageType::Explosion});
  int scraps = 0;
  for ([[maybe_unused]] auto item : f.each<TakeableItem>()) scraps++;
  // Counted before a frame has passed: the scraps drop during the blow itself, while the driver is
  // out one frame later.
  CHECK(scraps == 11);
  road.tick();
  CHECK_FALSE(road.mount());
  road.tick(200);
  CHECK_FALSE(f.exists(road.car));
  CHECK(f.need<LiveData>(road.hero).hp > 0);
}

TEST_CASE("two cars that burst in the same moment are two explosions") {
  Road road;
  Frame& f = road.begin();
  // The second car has no driver and stands well apart from the first.
  for (EntityRef car : {road.car, VehicleSystem::SpawnVehicle(f, {20, 0}, 0)})
    VehicleSystem::AutodestructVehicle(f, car);
  road.tick(60);
  const auto explosions = road.raised<EventVehicleExplosion>();
  REQUIRE(explosions.size() == 2);
  // Events that agree in their hash couldn't be told apart by it, so the two must differ in
  // content.
  CHECK(eventHash(explosions[0]) != eventHash(explosions[1]));
}

TEST_CASE("whoever dies at the wheel walks when he lives again") {
  Road road;
  road.config.gameType = GameType::TeamDominance;  // the dead come back
  Frame& f = road.begin();
  DamageDealer::DealDamage(
      f, {.damage = 60000, .target = road.hero, .source = owner::OFF_AREA, .type = DamageType::OffArea});
  road.tick(240);
  // The car doesn't outlast its driver, but his entity remains for his next life.
  CHECK_FALSE(f.exists(road.car));
  REQUIRE(f.exists(road.hero));
  CreateHelpers::ResetOnStartSpawn(f, f.Global().playerHolders[0], {0, 0});
  road.tick(CreateHelpers::SPAWN_FRAMES);
  road.hold(MOVE, 30);
  // If he were still tied to the vanished car, MOVE wouldn't make him walk.
  CHECK(f.need<Transform2D>(road.hero).Position.y > 1);
}
