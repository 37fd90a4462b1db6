/*
 * Runs grenades through the physics and their own system together, as the first moves them
 * sideways and the second handles height, fuse and explosion. The tests check where they land,
 * when they explode and whom they hurt.
 */
#include "simulation/combat/GrenadeLivetimeSystem.h"

#include <doctest/doctest.h>

#include "simulation/combat/GrenadeCreator.h"
#include "simulation/combat/TestArena.h"
#include "simulation/combat/heroes/BigBob.h"
#include "simulation/field/PhysicsSystem.h"

TEST_CASE("a thrown grenade comes down at its target and explodes when its fuse has burnt down") {
  TestArena arena;
  Frame& f = arena.start<PhysicsSystem, GrenadeLivetimeSystem>();
  EntityRef hero = arena.character(0, {0, 0}), rival = arena.character(1, {0, 7});
  f.add<GrenadeAimer>(hero, {.grenadeAimed = rival, .range = 10});
  f.remove<Collider2D>(rival);  // else the grenade would bounce off him
  EntityRef grenade = GrenadeCreator::ThrowGrenade(
      f, {.owner = 0, .source = hero, .position = {0, 0}, .radius = 2, .damage = 100, .type = GrenadeType::Gadget}, 1);

  // The limit of 300 ticks ends the loop even if the grenade never lands.
  int landed = 0;
  while (f.has<Body2D>(grenade) && ++landed < 300) arena.tick();
  CHECK(distance(f.need<Transform2D>(grenade).Position, {0, 7}) < 0.3_fp);
  // The collider has to be back before the explosion, which is to find the rival.
  f.add<Collider2D>(rival, {.shape = Shape2D::circle(0.5_fp), .layer = Layers::CHARACTER});
  // A fuse of one second is 60 frames counted from the landing: nothing happens for 59 ticks, and
  // the next one explodes.
  arena.tick(59);
  CHECK(f.need<LiveData>(rival).hp == 1000);
  arena.tick();
  CHECK(f.need<LiveData>(rival).hp == 900);
  CHECK_FALSE(f.exists(grenade));
}

TEST_CASE("BigBob's grenades leave in two rings and explode on whom they touch") {
  TestArena arena;
  arena.player(0).playerAbility = BigBobConfig::ABILITY;
  auto& bigBob = static_cast<BigBobConfig&>(*arena.heroes.allConfigs[size_t(BigBobConfig::ABILITY)]);
  bigBob.grenadeCount = 5;
  bigBob.grenadeDamage = 100;
  bigBob.explosionRadius = 2;
  Frame& f = arena.start<PhysicsSystem, GrenadeLivetimeSystem>();
  Hero hero = *Hero::of(f, arena.character(0, {0, 0}));
  bigBob.DoAbility(f, hero);
  int inner = 0, outer = 0;
  // The speed tells the rings apart: below 8 is the inner one. Five grenades split into 2 and 3.
  for (auto [entity, grenade, body] : f.each<Grenade, Body2D>()) (body.velocity.length() < 8 ? inner : outer)++;
  CHECK(inner == 2);
  CHECK(outer == 3);

  EntityRef rival = arena.character(1, {-1.5_fp, 0});  // in the way of a grenade of the inner ring
  arena.tick(120);
  CHECK(f.need<LiveData>(rival).hp < 1000);
  CHECK(f.need<LiveData>(hero.character).hp == 1000);
  // An empty range: every grenade has exploded within the 120 ticks.
  CHECK(f.each<Grenade>().begin() == f.each<Grenade>().end());
}
