/*
 * Checks effects that need time: slowdowns, wounds, burning, damage areas and traps. Each test
 * starts just the systems it depends on and lets the arena tick, except the slowdown test, which
 * moves the frame number itself. Areas and traps need the physics system as well as the reset that
 * runs before it.
 */
#include "simulation/combat/DamageEffectsSystem.h"

#include <doctest/doctest.h>

#include "simulation/combat/AreaCreator.h"
#include "simulation/combat/ShootingSystem.h"
#include "simulation/combat/TestArena.h"
#include "simulation/combat/TrapHelper.h"
#include "simulation/field/PhysicsSystem.h"

TEST_CASE("an effect of a known source is prolonged, not strengthened; others count on top") {
  TestArena arena;
  Frame& f = arena.start<>();
  EntityRef hero = f.create(), one = f.create(), other = f.create();
  SlowDown::AddSlowDown(f, hero, 30, 10, one);
  // The same source again: the strength stays at 30, not 90, but the effect now lasts 20 frames
  // instead of 10.
  SlowDown::AddSlowDown(f, hero, 90, 20, one);
  CHECK(int(SlowDown::UpdateAndCount(f, hero, 100)) == 30);
  SlowDown::AddSlowDown(f, hero, 40, 5, other);
  CHECK(int(SlowDown::UpdateAndCount(f, hero, 100)) == 70);
  // The last argument is an upper limit: 30 and 40 make 70, of which 50 remain.
  CHECK(int(SlowDown::UpdateAndCount(f, hero, 50)) == 50);
  f.Number += 15;
  CHECK(int(SlowDown::UpdateAndCount(f, hero, 100)) == 30);
  f.Number += 5;
  CHECK(int(SlowDown::UpdateAndCount(f, hero, 100)) == 0);
  CHECK_FALSE(f.has<SlowDown>(hero));
}

TEST_CASE("bleeding hurts once a second, its last frame included; burning ends without a last hit") {
  TestArena arena;
  Frame& f = arena.start<DamageEffectsSystem>();
  EntityRef bleeding = arena.target(owner::ZOMBIES, {0, 0}), burning = arena.target(owner::ZOMBIES, {5, 0});
  // Both effects come to a hit that falls due just at their end. Bleeding still deals it and takes
  // 20 in all, burning is removed first and takes 10.
  Bleeding::AddBleeding(f, bleeding, 10, 119, 0, 67);
  ContinuousDamage::AddContinuousDamage(f, burning, DamageType::Burning, 10, 119, 60, {}, 0, 100);
  arena.tick(200);
  CHECK(f.need<LiveData>(bleeding).hp == 980);
  CHECK(f.need<LiveData>(burning).hp == 990);
  CHECK_FALSE(f.has<Bleeding>(bleeding));
  CHECK_FALSE(f.has<ContinuousDamage>(burning));
}

TEST_CASE("of several burning places the hottest counts, ten times a second, until one has left") {
  TestArena arena;
  Frame& f = arena.start<ResetOldDataSystem, PhysicsSystem, DamageEffectsSystem, ShootingSystem>();
  EntityRef victim = arena.target(owner::ZOMBIES, {0, 0});
  // Both areas cover the victim. If they added up, each hit would take 25 and three hits 75
  // instead of 45.
  for (uint16_t damage : {10, 15})
    AreaCreator::SpawnElementArea(
        f, Shape2D::circle(2),
        {.height = 1, .owner = 0, .damage = damage, .damageType = DamageType::Burning, .framesDuration = 1000});
  arena.tick(4 + 12);
  CHECK(f.need<LiveData>(victim).hp == 1000 - 3 * 15);
  f.need<Transform2D>(victim).Position = {9, 0};
  arena.tick(20);
  CHECK(f.need<LiveData>(victim).hp == 1000 - 3 * 15);
  CHECK_FALSE(f.has<DamageAreaHelper>(victim));
}

TEST_CASE("a mine explodes under an enemy who comes after it is armed, not under one who waited there") {
  TestArena arena;
  arena.config.mineExplosionRadius = 3;
  Frame& f = arena.start<ResetOldDataSystem, PhysicsSystem, ShootingSystem>();
  EntityRef waiting = arena.target(1, {0, 0});
  TrapHelper::CreateTrap(f, Shape2D::circle(1), 1,
                         {.owner = 0, .gadgetType = GadgetType::Mine, .damage = 100, .startDelayms = 500});
  arena.tick(60);
  CHECK(f.need<LiveData>(waiting).hp == 1000);
  // The victim has to leave for some ticks, so that its return counts as coming in anew. At 5 it
  // is also outside the explosion radius of 3.
  f.need<Transform2D>(waiting).Position = {5, 0};
  arena.tick(10);
  f.need<Transform2D>(waiting).Position = {0, 0};
  arena.tick(10);
  CHECK(f.need<LiveData>(waiting).hp == 900);
}

TEST_CASE("two who stand together in an electric trap, or in a further place of it, are shocked once each") {
  // The first round puts the victims around the master trap at 0, the second around the additional
  // one at 5.
  for (const Fixed place : {0, 5}) {
    TestArena arena;
    Frame& f = arena.start<ResetOldDataSystem, PhysicsSystem, ShootingSystem>();
    NewTrap trap{.owner = 0, .gadgetType = GadgetType::ElectricTrap, .damage = 100};
    const EntityRef master = TrapHelper::CreateTrap(f, Shape2D::circle(1), 1, trap);
    trap.position = {5, 0};
    TrapHelper::CreateAdditionalTrap(f, Shape2D::circle(1), 1, trap, master);
    const EntityRef victims[] = {arena.target(1, {place - 1, 0}), arena.target(1, {place + 1, 0})};
    arena.tick(60);
    for (const EntityRef victim : victims) CHECK(f.need<LiveData>(victim).hp == 900);
  }
}
