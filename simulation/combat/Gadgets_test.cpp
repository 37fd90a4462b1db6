/*
 * Plays gadgets and the clone ability in a small arena and reads the outcome from components and
 * hit points. A gadget enters the hero's PlayerAbilityManager through AddGadget and is used by
 * slot, by a player's command or by a direct DoAbility. A use empties the slot and starts a rest
 * in gadgetTimers, so a test that needs a second use to work clears the timers first. Where the
 * effect takes time, the arena starts with the system that drives it and is then ticked.
 */
#include <doctest/doctest.h>

#include "simulation/combat/AbilityController.h"
#include "simulation/combat/AbilityEntitySystem.h"
#include "simulation/combat/GadgetConfig.h"
#include "simulation/combat/SpiderlingGameSystem.h"
#include "simulation/combat/TestArena.h"
#include "simulation/combat/heroes/Lily.h"
#include "simulation/model/AiComponents.h"
#include "simulation/model/AreaComponents.h"
#include "simulation/model/BulletComponents.h"
#include "simulation/model/GrenadeComponents.h"

namespace {
// Holds the values from which the tests' expected numbers follow, such as 100 for a medkit and 30
// for each step of a healing pole. They are set in the constructor, so they are in place before a
// test calls start().
struct GadgetArena : TestArena {
  GadgetArena() : TestArena(4) {
    own<GadgetConfigs>();
    auto attack = std::make_unique<AttackDefinition>();
    attack->path = "Resources/DB/GameItems/turret-attack";
    attack->weaponType = WeaponType::SMG;
    assets.add(std::move(attack));
    config.maxGadgetQuality = 3;
    config.commonAbilityCooldown = 2;
    config.grenadeExplodeAfter = 1;
    config.grenadeCommonExplode = 3;
    config.grenadeCommonDamage = 100;
    config.healingPoleHpUp = 30;
    config.healingPoleHealEvery = 1;
    config.healingPoleMaxDuration = 5;
    config.healingPoleRadius = 4;
    config.invisibilityPoleBaseDuration = 3;
    config.stationsHp = 200;
    config.turretMaxHp = 300;
    config.turretDamage = 10;
    config.turretCommonLive = 5;
    config.turretRange = 8;
    config.turretTimeToShoot = 1;
    config.spiderlingMaxHp = 50;
    config.spiderlingCommonDamage = 100;
    config.spiderlingCommonLive = 5;
    config.spiderlingCommonSpeed = 5;
    config.spiderlingExplodeRange = 1;
    config.medkitAddHp = 100;
    config.kevlarAddKevlar = 100;
    config.mineDamage = config.electryTrapDamage = 50;
    simulation.baseExplosionRadius = 2;
  }
};

// Counts by walking the entities that have the component. Each instance is a plain function, so
// the table of cases below can hold it as a pointer.
template <class C> int countOf(Frame& f) {
  int count = 0;
  for ([[maybe_unused]] auto each : f.each<C>()) count++;
  return count;
}
}  // namespace

TEST_CASE("each gadget leaves what it is for, empties its slot and rests") {
  struct {
    GadgetType gadget;
    EntityTypes made;
    int (*placed)(Frame&);
  } cases[] = {
      {GadgetType::Grenade, EntityTypes::None, countOf<Grenade>},
      {GadgetType::Spiderling, EntityTypes::None, countOf<Spiderling>},
      {GadgetType::Turret, EntityTypes::Turret, countOf<Turret>},
      {GadgetType::ElectricTrap, EntityTypes::None, countOf<Trap>},
      {GadgetType::Mine, EntityTypes::None, countOf<Trap>},
      {GadgetType::HealingPole, EntityTypes::HealingPole, countOf<HealingPole>},
      {GadgetType::BulletShield, EntityTypes::BulletShield, countOf<BulletShield>},
      {GadgetType::InvisibilityPole, EntityTypes::InvisibilityPole, countOf<InvisibilityPole>},
  };
  // Each case gets an arena of its own, so the counts start at zero and no cooldown carries over.
  for (auto& c : cases) {
    CAPTURE(nameOf(c.gadget));
    GadgetArena arena;
    Frame& f = arena.start();
    EntityRef hero = arena.character(0, {0, 0});
    PlayerAbilityManager& manager = f.need<PlayerAbilityManager>(hero);
    manager.AddGadget(f, hero, c.gadget, 1);
    // A second gadget of the same type doesn't take another slot but raises the quality of the
    // first from 1 to 2.
    manager.AddGadget(f, hero, c.gadget, 1);
    CHECK(manager.takenGadgets[0].quality == 2);
    // The first use goes through the player's command, as this way returns the InterestItem. Its
    // type stays None for gadgets that set up no pole, shield or turret.
    InterestItem made = AbilityController::ProcessAbilityCommand(f, f.Global().playerHolders[0],
                                                                 {.doAbility = true, .abilityIndex = 0});
    CHECK(made.type == c.made);
    CHECK(c.placed(f) == 1);
    CHECK(manager.takenGadgets[0].gadgetType == GadgetType::NOABILITY);
    // The slot is filled again but the hero still rests, so this use must do nothing. The gadget
    // has to survive the refused attempt, because the use after the timers are cleared spends it.
    manager.AddGadget(f, hero, c.gadget, 1);
    manager.DoAbility(f, hero, 0);
    CHECK(c.placed(f) == 1);
    manager.gadgetTimers = {};
    manager.DoAbility(f, hero, 0);
    CHECK(c.placed(f) == 2);
  }
}

TEST_CASE("whoever has thrown his grenade away aims with it no longer") {
  GadgetArena arena;
  Frame& f = arena.start();
  EntityRef hero = arena.character(0, {0, 0});
  PlayerAbilityManager& manager = f.need<PlayerAbilityManager>(hero);
  manager.AddGadget(f, hero, GadgetType::Grenade, 1);
  // Must hold before the throw: without an aimer here, the last check would pass for nothing.
  REQUIRE(f.has<GrenadeAimer>(hero));
  manager.ThrowGadget(f, hero, 0);
  CHECK_FALSE(f.has<GrenadeAimer>(hero));
}

// Quality 3 adds two tenths to the medkit's 100, so 500 hit points become 500 + 120 = 620.
TEST_CASE("a medkit heals by its level, and nobody wakes the dead") {
  GadgetArena arena;
  Frame& f = arena.start();
  EntityRef hero = arena.character(0, {0, 0});
  LiveData& live = f.need<LiveData>(hero);
  PlayerAbilityManager& manager = f.need<PlayerAbilityManager>(hero);
  live.hp = 500;
  manager.AddGadget(f, hero, GadgetType::Medkit, 3);
  manager.DoAbility(f, hero, 0);
  CHECK(live.hp == 620);
  live.hp = 0;
  // With the rest over and a new medkit in the slot, only the hero's death can keep this use from
  // healing.
  manager.gadgetTimers = {};
  manager.AddGadget(f, hero, GadgetType::Medkit, 3);
  manager.DoAbility(f, hero, 0);
  CHECK(live.hp == 0);
}

// The interval of one second is 60 ticks. The first heal comes on tick 45, which leaves 15 ticks
// before the pole works and 30 for half an interval; the next comes 60 ticks later.
TEST_CASE("a healing pole starts half an interval after it works, and heals the team") {
  GadgetArena arena;
  arena.config.modeData.teamSize = 2;
  Frame& f = arena.start<AbilityEntitySystem>();
  for (int slot = 0; slot < 3; slot++) {
    f.need<LiveData>(arena.character(slot, {slot, 0})).hp = 500;
    // Integer division puts slots 0 and 1 in team 0 and slot 2 in team 1. The three stand one unit
    // apart and the pole's radius is 4, so team and not distance decides who is healed.
    f.Global().playerHolders[slot].team = uint8_t(slot / 2);
  }
  PlayerAbilityManager& manager = f.need<PlayerAbilityManager>(f.Global().playerHolders[0].character);
  manager.AddGadget(f, f.Global().playerHolders[0].character, GadgetType::HealingPole, 1);
  manager.DoAbility(f, f.Global().playerHolders[0].character, 0);
  auto hp = [&](int slot) { return int(f.need<LiveData>(f.Global().playerHolders[slot].character).hp); };
  arena.tick(44);
  CHECK(hp(0) == 500);
  arena.tick();
  CHECK(hp(0) == 530);
  CHECK(hp(1) == 530);
  CHECK(hp(2) == 500);
  arena.tick(60);
  CHECK(hp(0) == 560);
}

TEST_CASE("a spiderling explodes on the first enemy that it meets") {
  GadgetArena arena;
  Frame& f = arena.start<SpiderlingGameSystem>();
  EntityRef hero = arena.character(0, {0, 0}), friendly = arena.character(1, {0, 2}),
            enemy = arena.character(2, {-2, 0});
  // Makes the second hero a friend of the one who uses the gadget; the last check depends on it.
  f.Global().playerHolders[1].team = 0;
  PlayerAbilityManager& manager = f.need<PlayerAbilityManager>(hero);
  manager.AddGadget(f, hero, GadgetType::Spiderling, 1);
  manager.DoAbility(f, hero, 0);
  // At speed 5, two ticks carry the spiderling about a sixth of a unit, so the enemy must be in
  // its reach almost from the start.
  arena.tick(2);
  CHECK(f.need<LiveData>(enemy).hp < 1000);
  CHECK(f.need<LiveData>(friendly).hp == 1000);
}

TEST_CASE("Lily takes one of the places and leaves clones on the others") {
  GadgetArena arena;
  arena.player(0).playerAbility = PlayerAbility::Clones;
  LilyConfig lily;
  lily.cloneHp = 100;
  lily.clonesCount = 3;
  Frame& f = arena.start();
  auto hero = Hero::of(f, arena.character(0, {0, 0}));
  // A boost of 100 changes nothing: the clones get exactly the 100 hit points of cloneHp.
  hero->manager.damageBoost = hero->manager.hpBoost = 100;
  CHECK(AbilityController::DoCloneAbility(f, *hero, 5, lily) == 3);
  // Read after the ability, which may have moved the hero to one of the places.
  std::vector<Vec2> places{hero->transform.Position};
  for (auto [entity, clone, transform, live] : f.each<PlayerClone, Transform2D, LiveData>()) {
    CHECK(live.hp == 100);
    // Each clone is compared with the hero and with the clones before it, so in the end every pair
    // has been checked. Three clones and the hero make four places.
    for (Vec2 other : places) CHECK(distance(transform.Position, other) > 1);
    places.push_back(transform.Position);
  }
  CHECK(places.size() == 4);
}

TEST_CASE("neither a hero nor his clones get behind a wall") {
  GadgetArena arena;
  arena.player(0).playerAbility = PlayerAbility::Clones;
  auto map = std::make_unique<StaticColliders>();
  // The map's id and the match's configuration must agree, and both must be set before start().
  map->Id = arena.config.Map = {77};
  // The wall's centre is at y = -1; 0.2 more gives -0.8, the face towards the hero and the bound
  // in both checks.
  map->setColliders({{.shape = Shape2D::box({9, 0.2_fp}), .position = {0, -1}, .layer = Layers::LOW_WALL}});
  arena.assets.add(std::move(map));
  Frame& f = arena.start();
  auto hero = Hero::of(f, arena.character(0, {0, 0}));
  hero->manager.damageBoost = hero->manager.hpBoost = 100;
  AbilityController::leaveClone(f, *hero, 100, 5, true);  // the hero steps back from his clone and meets the wall
  CHECK(hero->transform.Position.y > -0.8_fp);
  LilyConfig lily;
  lily.clonesCount = 8;
  AbilityController::DoCloneAbility(f, *hero, 5, lily);
  // Asks for LiveData and not for PlayerClone, so that the hero is checked together with his
  // clones.
  for (auto [entity, live, transform] : f.each<LiveData, Transform2D>()) CHECK(transform.Position.y > -0.8_fp);
}
