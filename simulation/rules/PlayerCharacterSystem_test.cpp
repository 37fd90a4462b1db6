/*
 * Plays the hero systems in a small arena and checks positions, speeds and health after a given
 * number of frames. Field sets round numbers in the config, lets a hero land at the origin and
 * feeds him raw input words, so that the expected values can be worked out by hand at 60 frames a
 * second. Tests change config, boosters and map before begin() where the start depends on them.
 * The later cases call the spawning, damage and reloading helpers directly.
 */
#include "simulation/rules/PlayerCharacterSystem.h"

#include <doctest/doctest.h>

#include "simulation/combat/DamageDealer.h"
#include "simulation/combat/TestArena.h"
#include "simulation/enums/BattleEffect.h"
#include "simulation/field/GameMapData.h"
#include "simulation/field/PhysicsSystem.h"
#include "simulation/model/MotionComponents.h"
#include "simulation/model/StatusComponents.h"
#include "simulation/model/WorldComponents.h"
#include "simulation/rules/CreateHelpers.h"
#include "simulation/rules/Reloading.h"

namespace {
// The flags take the top bits of the input word and leave the lower ones for the angles.
constexpr uint32_t MOVE = 1u << 31, DASH = 1u << 30, SHOOT = 1u << 29, AIM = 1u << 28;
constexpr uint32_t BACKWARDS = 256;  // half a turn, in the unit in which inputs give angles

struct Field : TestArena {
  EntityRef hero;

  // The dash lasts 15 frames at full speed and 15 more while it fades. Running at 4, aiming at 2,
  // dashing at 16 and jumping at 10 lie far enough apart for a speed to tell which of them is at
  // work.
  Field() : TestArena(2) {
    config.dashMainDuration = 0.25_fp;
    config.dashSlowDownDuration = 0.25_fp;
    config.dashSlowDown = 1;
    config.dashSpeed = 16;
    config.dashCooldown = 2;
    config.jumpDuration = 1;
    config.jumpMoveSpeed = 10;
    config.jumpFallSpeed = 5;
    config.hookGoUp = 4;
    config.hookCooldown = 3;
    config.maxSpeedup = config.maxSlowDown = 100;
    WeaponAttack& gun = weapon(WeaponType::SMG);
    gun.runSpeedFactor = 4;
    gun.moveAndAimSpeedFactor = 2;
    gun.reloadTime = 1;
  }

  // Starts with a character that has landed.
  Frame& begin(std::unique_ptr<GameMapData> map = std::make_unique<GameMapData>()) {
    map->Id = {7};
    config.Map = assets.add(std::move(map)).Id;
    // Physics runs before the hero system, so a velocity set in one frame moves the body in the
    // next.
    Frame& f = start<PhysicsSystem, PlayerCharacterSystem>();
    // Takes the last weapon in the list, the one that the tests reach with weaponAttacks.back().
    RuntimePlayer player{.weaponIndex = uint16_t(weapons.weaponAttacks.size() - 1)};
    hero = CreateHelpers::CreateCharacter(f, f.Global().playerHolders[0], {0, 0}, player);
    tick(CreateHelpers::SPAWN_FRAMES);
    return f;
  }
  // The word is set once and holds for all these frames, so a test has to call hold(0) to stop the
  // hero.
  void hold(uint32_t word, int frames = 1) {
    frame->SetPlayerInput(0, {word});
    tick(frames);
  }
  Vec2 at() { return frame->need<Transform2D>(hero).Position; }
  Fixed height() { return frame->need<TransformVertical>(hero).Position; }
  // Needs the body, which a hero has only once he has landed.
  Fixed speed() { return frame->need<Body2D>(hero).velocity.length(); }
  PlayerCharacter& character() { return frame->need<PlayerCharacter>(hero); }
};

bool near(Fixed a, Fixed b, Fixed by = 0.02_fp) { return fixed::abs(a - b) < by; }
}  // namespace

TEST_CASE("a character lands after a second, then walks, and slower while it fires backwards") {
  Field field;
  Frame& f = field.begin();
  CHECK(f.need<LiveData>(field.hero).hp == f.need<LiveData>(field.hero).maxHP);
  // 60 moves at a speed of 4 make one second of walking, hence the way of 4 below.
  field.hold(MOVE, 61);  // 61, as the body follows one frame later
  CHECK(near(field.at().y, 4));
  CHECK(near(field.speed(), 4));
  field.hold(MOVE | SHOOT | AIM);
  CHECK(near(field.speed(), 2));
  // The half turn lands in bit 26, below the flags. The speed expected is three quarters of the 2
  // for aiming forwards.
  field.hold(MOVE | SHOOT | AIM | BACKWARDS << 18);
  CHECK(near(field.speed(), 1.5_fp));
  field.hold(0);
  CHECK(field.speed() == 0);
}

TEST_CASE("a dash is fast, fades out and has to recharge") {
  Field field;
  field.begin();
  field.hold(DASH);
  CHECK(near(field.speed(), 16));
  // With the frame before, the dash has had 16 frames, of which 15 moved the body: 15/60 of a
  // second at 16 is a way of 4.
  field.hold(0, 15);
  Fixed way = field.at().y;
  CHECK(near(way, 4, 0.5_fp));
  // Now 32 frames have passed, more than the 30 that the dash and its fading take.
  field.hold(0, 16);
  CHECK(field.speed() == 0);
  // Half a second after the first dash, the cooldown of 2 seconds still runs: the try is refused
  // and its frame noted.
  field.hold(DASH);
  CHECK(field.character().denyDashFrame == field.frame->Number);
  CHECK(field.speed() == 0);
  // 120 frames more are enough whether the cooldown counts from the start of the dash or from its
  // end.
  field.hold(0, 120);
  field.hold(DASH);
  CHECK(near(field.speed(), 16));
}

TEST_CASE("a jump pad throws a character forward and up, and wears out with its last jump") {
  Field field;
  Frame& f = field.begin();
  EntityRef pad = f.create();
  f.add<Transform2D>(pad, {.Position = {0, 2}});
  f.add<TransformVertical>(pad, {0, 1});
  f.add<Collider2D>(pad, {.shape = Shape2D::circle(0.5_fp), .layer = Layers::TRAP, .isTrigger = true});
  f.add<JumpPad>(pad, {.usage = 2});
  for (int jump = 1; jump <= 2; jump++) {
    // Back to the start, so that the second jump begins with the same run-up as the first.
    f.need<Transform2D>(field.hero).Position = {0, 0};
    field.hold(MOVE, 35);
    CHECK(f.exists(pad) == (jump == 1));
    CHECK(field.height() > 0);
    // Walking gives 4 and the jump 10, so more than 8 can only come from the pad.
    CHECK(field.speed() > 8);
    field.hold(0, 90);
    CHECK(field.height() == 0);
    const auto uses = field.raised<EventJumppadUsed>();
    // One event per round shows that a single crossing doesn't use the pad twice.
    REQUIRE(uses.size() == 1);
    CHECK(uses[0].lastTime == (jump == 2));
  }
}

TEST_CASE("the hook pulls up to an edge while there is one") {
  Field field;
  auto map = std::make_unique<GameMapData>();
  map->setHeightAreas(
      {{.box = Shape2D::box({2, 2}), .center = {0, 4}, .fromHeight = 1, .sideHeigh = 3, .middleHeigh = 3}});
  map->setColliders({{.shape = Shape2D::box({2, 2}), .position = {0, 4}, .layer = Layers::WALL, .heights = {0, 3}}});
  Frame& f = field.begin(std::move(map));
  field.hold(MOVE, 15);
  REQUIRE(field.character().canGrappingHook());
  // Set by hand, without a command, so the cooldown checked below can only have been started by
  // the hook letting go.
  field.character().set(PlayerCharacter::USED_GRAPPING_HOOK, true);
  // Rising by 3 at a speed of 4 takes 45 frames, which leaves 15 to let go and stand on the roof.
  field.hold(MOVE, 60);
  CHECK(field.height() == 3);
  CHECK_FALSE(field.character().usedGrappingHook());
  CHECK(field.character().canHookOnFrame > f.Number);
}

TEST_CASE("whoever can't die for a moment can do so again in his next life") {
  Field field;
  field.boosters.SetData(BoosterType::Undying, 0, {std::vector<Fixed>{0.5_fp, 90}});
  Frame& f = field.begin();
  RuntimePlayer player;
  player.boosters.AddBooster(BoosterType::Undying, 0, 1);
  // Both lives belong to the same slot, so anything it remembered from the first would show in the
  // second.
  for (int life = 1; life <= 2; life++) {
    EntityRef hero = CreateHelpers::CreateCharacter(f, f.Global().playerHolders[0], {0, 0}, player);
    field.tick(CreateHelpers::SPAWN_FRAMES);
    DamageDealer::DealDamage(f, {.damage = 5000, .target = hero, .source = 1, .type = DamageType::Bullet});
    CHECK(f.need<LiveData>(hero).hp == 1);
  }
}

TEST_CASE("whoever lands again has at least the free armour, and nothing of his former life is left to hurt him") {
  Field field;
  field.config.effect1 = BattleEffect::FreeKevlar;
  field.own<BattleEffectsConfig>().SetData(BattleEffect::FreeKevlar, {50});
  Frame& f = field.begin();
  LiveData& live = f.need<LiveData>(field.hero);
  live.maxKevlar = 100;
  // The two pairs tell a minimum from a sum or an overwrite: 80 must stay 80, and become neither
  // 130, 100 nor 50.
  for (auto [left, lands] : {std::pair{0, 50}, {80, 80}}) {
    CAPTURE(left);
    live.hp = 0;
    live.kevlar = uint16_t(left);
    Bleeding::AddBleeding(f, field.hero, 10, 600, 1, 0);
    ContinuousDamage::AddContinuousDamage(f, field.hero, DamageType::Burning, 10, 600, 30, {}, 1, 0);
    f.add<LandEffects>(field.hero, {FallEndEffects::ReloadOnLand});
    CreateHelpers::ResetOnStartSpawn(f, f.Global().playerHolders[0], {0, 0});
    CHECK(live.kevlar == lands);
    CHECK_FALSE(f.has<Bleeding>(field.hero));
    CHECK_FALSE(f.has<ContinuousDamage>(field.hero));
    CHECK_FALSE(f.has<LandEffects>(field.hero));
  }
}

TEST_CASE("whoever brings a larger magazine lands with a full one") {
  Field field;
  constexpr uint8_t MAGAZINE = uint8_t(WeaponUpgrade::Magazine);
  field.boosters.SetData(BoosterType::StartWithWeaponUpgrade, MAGAZINE, {std::vector<Fixed>{100}});
  field.weapons.weaponAttacks.back()->ammoAddPerUpgrade = 6;
  Frame& f = field.begin();
  RuntimePlayer player{.weaponIndex = field.weapons.weaponAttacks.back()->weaponIndex};
  player.boosters.AddBooster(BoosterType::StartWithWeaponUpgrade, MAGAZINE, 1);
  EntityRef hero = CreateHelpers::CreateCharacter(f, f.Global().playerHolders[1], {5, 0}, player);
  // 6 of the 36 come from the upgrade and 30 from the gun itself. No frame has run yet, so the
  // magazine is full from the moment of creation.
  CHECK(f.need<Weapon>(hero).ammo == 36);
}

TEST_CASE("a booster shortens the reloading of the wounded by percents") {
  Field field;
  field.boosters.SetData(BoosterType::BerserkerReloading, 0, {std::vector<Fixed>{10, 6}});
  Frame& f = field.begin();
  RuntimePlayer player;
  player.boosters.AddBooster(BoosterType::BerserkerReloading, 0, 1);
  LiveData live{.hp = 100, .maxHP = 100, .myOwner = -1};
  CHECK(GetReloadingMult(f, &player, live) == 1);
  live.hp = 30;
  // 70 of 100 health are missing, which makes seven steps of 10 at 6 percent each: 42 percent off
  // leaves 0.58.
  CHECK(near(GetReloadingMult(f, &player, live), 0.58_fp));
}
