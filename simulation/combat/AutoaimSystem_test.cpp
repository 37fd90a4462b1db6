#include "simulation/combat/AutoaimSystem.h"

#include <doctest/doctest.h>

#include "simulation/combat/TestArena.h"

TEST_CASE("the nearest visible enemy is aimed at, kept while it is about as near, and dropped when it hides") {
  TestArena arena;
  arena.config.toHideTime = 1;
  Frame& f = arena.start<AutoaimSystem>();
  EntityRef hero = arena.character(0, {0, 0});
  auto& aim = f.need<AimData>(hero);
  aim.autoAim = true;
  EntityRef far = arena.character(1, {0, 6}), near = arena.character(2, {4, 0});
  arena.target(owner::ZOMBIES, {2, 0});  // a zombie: nearer, but players are preferred as targets
  arena.tick();
  CHECK(aim.aimed == near);
  CHECK(aim.aimDirection == Vec2{1, 0});

  f.need<Transform2D>(far).Position = {0, 3.5_fp};  // nearer than the present target, but by less than a unit
  arena.tick(60);
  CHECK(aim.aimed == near);
  f.need<Transform2D>(far).Position = {0, 2};
  arena.tick(60);
  CHECK(aim.aimed == far);

  // The target hides now. As it has also stood still for long, nobody can aim at it.
  f.need<AimHelper>(far).denyAim = DenyAimIndicators::Hidden;
  arena.tick(60);
  CHECK(aim.aimed == near);
}

TEST_CASE("whoever shoots by himself pulls the trigger while he has a target and a loaded gun") {
  TestArena arena;
  Frame& f = arena.start<AutoaimSystem>();
  EntityRef hero = arena.character(0, {0, 0}), rival = arena.character(1, {0, 5});
  f.need<AimData>(hero).autoAim = true;
  f.need<AimData>(hero).shootingMethod = ShootingVariant::Autoshoot;
  f.need<Weapon>(hero).ammo = 0;
  arena.tick(20);
  CHECK_FALSE(f.need<Shooter>(hero).shooting());
  f.need<Weapon>(hero).ammo = 1;
  arena.tick(20);
  CHECK(f.need<Shooter>(hero).shooting());
  f.need<LiveData>(rival).hp = 0;
  arena.tick(20);
  CHECK_FALSE(f.need<Shooter>(hero).shooting());
}
