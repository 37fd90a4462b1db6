/*
 * Plays short fights in a TestArena and checks what is left afterwards: health, ammunition, raised
 * events and entities that still exist. The cases change weapons, boosters and configs before
 * arena.start, then place the fighters and let time pass with tick. A tick is a sixtieth of a
 * second, and the targets start with 1000 health points, so the expected numbers follow from
 * speed, distance and damage.
 */
#include "simulation/combat/ShootingSystem.h"

#include <doctest/doctest.h>

#include "simulation/combat/TestArena.h"
#include "simulation/combat/heroes/Goro.h"
#include "simulation/model/AiComponents.h"
#include "simulation/model/WorldComponents.h"

TEST_CASE("a burst fires its shots a tenth of the pause apart, then waits; Jenn's first one has one more") {
  struct {
    PlayerAbility hero;
    uint8_t burst;
    // In frames: a tenth of the 1 s pause is 6. With the additional bullet, batchBullets starts at
    // 2 for a gun without bursts, which gives 6, 60, 60, and at 4 for a burst of 3.
    std::vector<int> pauses;
  } cases[] = {{PlayerAbility::Grenades, 0, {60, 60, 60, 60}},
               {PlayerAbility::Grenades, 3, {6, 6, 60, 6, 6, 60}},
               {PlayerAbility::MakeItRain, 0, {6, 60, 60}},
               {PlayerAbility::MakeItRain, 3, {6, 6, 6, 60, 6, 6, 60}}};
  for (auto& c : cases) {
    TestArena arena;
    WeaponAttack& gun = arena.weapon(WeaponType::BurstRifle);
    gun.bulletsInBatch = c.burst;
    gun.toFirstShoot = 0.1_fp;
    arena.player(0).playerAbility = c.hero;
    arena.player(0).passiveAbilityBoost = 2;  // after so many seconds without a shot, a burst has one more bullet
    Frame& f = arena.start<ShootingSystem>();
    EntityRef hero = arena.character(0, {0, 0});
    arena.tick(150);  // a pause long enough for the additional bullet
    f.need<Shooter>(hero).shooting(true);
    std::vector<int> shots;
    while (shots.size() <= c.pauses.size()) {
      arena.tick();
      for ([[maybe_unused]] const EventShoot& shot : arena.raised<EventShoot>()) shots.push_back(f.Number);
    }
    std::vector<int> pauses;
    for (size_t i = 1; i < shots.size(); i++) pauses.push_back(shots[i] - shots[i - 1]);
    CHECK(pauses == c.pauses);
    CHECK(f.need<Weapon>(hero).ammo == 30 - int(shots.size()));
  }
}

TEST_CASE("the last shot tells that the gun is empty, and the trigger lets go") {
  TestArena arena;
  Frame& f = arena.start<ShootingSystem>();
  EntityRef hero = arena.character(0, {0, 0});
  f.need<Weapon>(hero).ammo = 1;
  f.need<Shooter>(hero).shooting(true);
  arena.tick();
  auto shots = arena.raised<EventShoot>();
  REQUIRE(shots.size() == 1);
  CHECK(shots[0].outOfAmmo);
  // The trigger goes only in the next frame, because UpdateForWeapon looks at the ammunition
  // before it fires, not after.
  arena.tick();
  CHECK_FALSE(f.need<Shooter>(hero).shooting());
}

TEST_CASE("shots that slow enemies down do so for parts of a second, too") {
  TestArena arena;
  arena.boosters.SetData(BoosterType::DamageSlowEnemy, 0, {std::vector<Fixed>{10, 0.8_fp}});
  arena.player(0).boosters.AddBooster(BoosterType::DamageSlowEnemy, 0, 1);
  Frame& f = arena.start<ShootingSystem>();
  f.need<Shooter>(arena.character(0, {0, 0})).shooting(true);
  arena.tick();
  // Counted because the loop would pass without a single check if no bullet carried the effect.
  int slowing = 0;
  for (auto [entity, bullet, slow] : f.each<Bullet, SlowDownEffect>()) {
    CHECK(slow.duration == 47);  // frames, not 48: in fixed point, 0.8 s is a little less
    slowing++;
  }
  CHECK(slowing > 0);
}

namespace {
// Lets one bullet of player 0 fly up the map.
void shootUp(Frame& f, EntityRef source, Vec2 from = {0, 0}) {
  // Speed 30 makes half a unit a frame, for up to 30 units. 100 damage takes a target from 1000 to
  // 900.
  ShootingSystem::Shoot(f, {.source = source,
                            .sourceType = EntityTypes::PlayerCharacter,
                            .owner = 0,
                            .damage = 100,
                            .position = from,
                            .h = 1,
                            .direction = Vec2::up(),
                            .speed = 30,
                            .liveTime = 1,
                            .weaponSpecific = 3});
}
}  // namespace

TEST_CASE("a bullet hits what stands first in its way") {
  TestArena arena;
  auto map = std::make_unique<StaticColliders>();
  map->Id = arena.config.Map = {77};
  StaticCollider wall{.shape = Shape2D::box({2, 0.5_fp}), .position = {0, 4}, .layer = Layers::WALL, .heights = {0, 3}};
  map->setColliders({wall});
  arena.assets.add(std::move(map));
  Frame& f = arena.start<ShootingSystem>();
  EntityRef hero = arena.character(0, {0, 0});
  EntityRef before = arena.target(1, {0, 2}), behind = arena.target(1, {0, 6});
  f.need<LiveData>(before).hp = 100;  // one bullet kills it
  shootUp(f, hero);
  arena.tick(30);
  CHECK(f.need<LiveData>(before).hp == 0);
  // The first target is dead, and 30 ticks would bring this bullet 15 units far, so the wall at y
  // = 4 has to keep it from the target at y = 6.
  shootUp(f, hero);
  arena.tick(30);
  CHECK(f.need<LiveData>(behind).hp == 1000);
}

TEST_CASE("a hero boss on a platform hits whoever stands below it") {
  TestArena arena;
  arena.weapons.weaponAttacks.back()->shootHeight = 1.2_fp;
  Frame& f = arena.start<ShootingSystem>();
  EntityRef boss = arena.character(0, {0, 0}), below = arena.target(1, {0, 4});
  f.add<HeroBoss>(boss);
  // The height of the feet is added to the shooting height, so the bullet starts higher than on
  // the ground, yet must still meet a target 1.9 high.
  f.need<TransformVertical>(boss).Position = 0.48_fp;
  f.need<TransformVertical>(below).Height = 1.9_fp;
  f.need<Shooter>(boss).shooting(true);
  arena.tick(30);
  CHECK(f.need<LiveData>(below).hp < 1000);
}

TEST_CASE("a shield sends a bullet back as its owner's, and lets its own team shoot through") {
  TestArena arena;
  Frame& f = arena.start<ShootingSystem>();
  EntityRef hero = arena.character(0, {0, 0});
  EntityRef shield = f.create();
  f.add<Transform2D>(shield, {.Position = {0, 3}});
  f.add<TransformVertical>(shield, {.Height = 2});
  // 10 tenths send every bullet back, so the result doesn't hang on chance.
  auto& wall = f.add<BulletShield>(shield, {.reflect = 10, .stopFrame = 100000, .owner = 1, .halfSize = 1});
  EntityRef behind = arena.target(owner::ZOMBIES, {0, 5});

  shootUp(f, hero);
  arena.tick(20);
  // Three units there and three back fit into 20 ticks. The returning bullet hurts its own shooter
  // because it now belongs to player 1.
  CHECK(f.need<LiveData>(hero).hp == 900);
  CHECK(f.need<LiveData>(behind).hp == 1000);

  wall.owner = 0;
  shootUp(f, hero);
  arena.tick(20);
  CHECK(f.need<LiveData>(behind).hp == 900);
}

TEST_CASE("a dome stops every bullet of the other teams, wherever their steps end") {
  TestArena arena;
  Frame& f = arena.start<ShootingSystem>();
  EntityRef hero = arena.character(0, {0, 0}), inside = arena.target(1, {0, 6});
  f.add<ShieldSphere>(f.create(), {.owner = 1, .hPos = 1, .position = {0, 6}});
  // Starts 0.05 apart cover more than the 0.5 units of one step, so the steps end at many
  // different distances from the dome's edge.
  for (int i = 0; i < 20; i++) shootUp(f, hero, {0, Fixed::ratio(i, 20)});
  arena.tick(30);
  CHECK(f.need<LiveData>(inside).hp == 1000);
}

TEST_CASE("a turret's victims turn to it, and are slowed down once, however often it hits") {
  TestArena arena;
  arena.weapons.specialAttackShoot.assign(3, {.bulletSpeed = 20, .overShoot = 1});
  Frame& f = arena.start<ShootingSystem>();
  EntityRef turret = arena.target(0, {0, 0}), enemy = arena.target(owner::ZOMBIES, {0, 4});
  f.add<Turret>(turret);
  f.add<AimData>(turret, {.aimDirection = Vec2::up()});
  f.add<Shooter>(turret).shooting(true);
  f.add<AttackData>(turret, {.damage = 10,
                             .specialWeaponCode = WeaponDefinition::TURRET_GADGET_INDEX,
                             .range = 9,
                             .shootHeight = 1,
                             .timeToShoot = 0.2_fp});
  // 600 frames outlast the 120 ticks, so the slowdown cannot have ended before it is checked.
  f.add<SlowDownEffect>(turret, {.percent = 20, .duration = 600});
  f.add<SimpleNPC>(enemy);
  f.add<AiTargeting>(enemy);
  arena.tick(120);
  // Below 950 means at least six hits of 10, which makes the check for 20 percent tell: added up,
  // the slowdowns would be far more.
  CHECK(f.need<LiveData>(enemy).hp < 950);
  CHECK(SlowDown::UpdateAndCount(f, enemy, 100) == 20);
  CHECK(f.need<AiTargeting>(enemy).AIToFollow == turret);
}

TEST_CASE("a chain strikes each enemy once, for half of the damage before") {
  TestArena arena;
  WeaponAttack& gun = arena.weapon(WeaponType::ChainGun);
  // So long that only one shot leaves in the 120 ticks, and all the losses come from one chain.
  gun.timeToShoot = 100;
  Frame& f = arena.start<ShootingSystem>();
  EntityRef hero = arena.character(0, {0, 0});
  std::vector<EntityRef> enemies;
  for (int i = 0; i < 6; i++) enemies.push_back(arena.target(owner::ZOMBIES, {i % 2, 3 + i * 2}));
  f.need<Shooter>(hero).shooting(true);
  arena.tick(120);
  std::vector<int> lost;
  for (EntityRef enemy : enemies) lost.push_back(1000 - f.need<LiveData>(enemy).hp);
  // Halves are rounded down, so 25 is followed by 12 and 6. The sixth enemy loses nothing: the
  // chain ends after five.
  CHECK(lost == std::vector<int>{100, 50, 25, 12, 6, 0});
}

TEST_CASE("a shell flies over what is low and comes down at the end of its range") {
  TestArena arena;
  arena.weapons.grenadeData = {.bulletSize = 0.2_fp, .explosionRadius = 2};
  Frame& f = arena.start<ShootingSystem>();
  EntityRef hero = arena.character(0, {0, 0});
  // The explosion reaches 2 units around y = 25, so the target at y = 12 could be hurt only by the
  // shell on its way.
  EntityRef between = arena.target(owner::ZOMBIES, {0, 12}), there = arena.target(owner::ZOMBIES, {0, 25});
  f.need<TransformVertical>(between).Height = 1;
  ShootingSystem::Shoot(f, {.source = hero,
                            .owner = 0,
                            .damage = 100,
                            .position = {0, 0},
                            .h = 1,
                            .direction = Vec2::up(),
                            .speed = 25,
                            .liveTime = 1,
                            .weapon = WeaponType::GrenadeLauncher});
  arena.tick(70);
  CHECK(f.need<LiveData>(between).hp == 1000);
  CHECK(f.need<LiveData>(there).hp == 900);
}

TEST_CASE("an axe hurts whom it meets once a round, until it is spent or too far out") {
  TestArena arena;
  auto& goro = static_cast<GoroConfig&>(*arena.heroes.allConfigs[size_t(GoroConfig::ABILITY)]);
  goro.axeEndRadius = 4;
  // From 1, the radius needs 6 s to get to 4, so the axe is still there after 5 s and gone after
  // 7.
  goro.axeRadiusSpeed = 0.5_fp;
  goro.axeRotateSpeed = fixed::TWO_PI;  // a round a second
  Frame& f = arena.start<ShootingSystem>();
  EntityRef hero = arena.character(0, {0, 0}), friendly = arena.target(0, {0, -2});
  std::vector<EntityRef> crowd;
  for (int i = 0; i < 6; i++) crowd.push_back(arena.target(owner::ZOMBIES, {i * 0.1_fp, 2}));
  auto throwAxe = [&](uint8_t hits) {
    EntityRef axe = f.create();
    f.add<Transform2D>(axe);
    f.add<TransformVertical>(axe, {.Height = 0.1_fp});
    f.add<RotatingAxe>(axe,
                       {.hits = hits, .damage = 100, .owner = 0, .character = hero, .axeRadius = 0.5_fp, .radius = 1});
    return axe;
  };
  // Six enemies hit four times use 24 of these hits, so the axe cannot be spent early.
  EntityRef axe = throwAxe(100);
  arena.tick(5 * 60);
  CHECK(f.exists(axe));
  // A touch that lasts several frames counts once a round. In five rounds the radius goes from 1
  // to 3.5, and one round passes too far from y = 2 to touch.
  for (EntityRef enemy : crowd) CHECK(f.need<LiveData>(enemy).hp == 1000 - 4 * 100);
  CHECK(f.need<LiveData>(friendly).hp == 1000);
  arena.tick(2 * 60);
  CHECK_FALSE(f.exists(axe));

  axe = throwAxe(1);
  // After 2 s the radius is about 2, well below 4, so the axe can be gone only because its one hit
  // is spent.
  arena.tick(2 * 60);
  CHECK_FALSE(f.exists(axe));
}
