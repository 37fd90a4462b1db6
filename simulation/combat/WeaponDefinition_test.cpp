/*
 * Checks the arithmetic of WeaponAttack on a gun in a TestArena: gear and upgrades, the rounding
 * of small bonuses, and the reload.
 */
#include "simulation/combat/WeaponDefinition.h"

#include <doctest/doctest.h>

#include "simulation/combat/TestArena.h"
#include "simulation/combat/heroes/Dolph.h"

TEST_CASE("gear and upgrades change a gun") {
  TestArena arena;
  WeaponAttack& gun = arena.weapon(WeaponType::SMG);
  gun.damageUpgradePercent = 10;
  gun.ammoAddPerUpgrade = 5;
  gun.missAngleNoUpgraded = 10;
  gun.missAngleFullUpgraded = 4;
  gun.rateOfFireBoost = 20;
  gun.maxUpgrades = {3, 3, 3, 3};
  Frame& f = arena.start<>();

  // Aim is at level 2 of 3, so the cone shrinks two thirds of the way from 10 to 4 degrees, to 6,
  // before the accuracy halves it.
  Weapon weapon{
      .accuracy = 100, .fireRate = 10, .magazine = 2, .range = 50, .upgrades = {2, 1, 1, 3}, .damagePromile = 1100};
  CHECK(gun.GetDamage(weapon) == 143);  // 130 % of 110 % of 100
  CHECK(weapon.GetMaxAmmo(gun) == 37);  // 30 + 2 + 5
  CHECK(gun.GetAimAngle(weapon) == 3);  // half of 6
  CHECK(gun.GetFullRange(f, nullptr, &weapon, nullptr) == 15);
  // The 10 of the gear and the 20 of the upgrade add up; multiplied they would give 132 %.
  CHECK(gun.GetRateOfFireMult(f, weapon, nullptr, nullptr) == Fixed::ratio(130, 100));
  CHECK_FALSE(gun.AddUpgrade(weapon, WeaponUpgrade::Damage, 1));
  gun.Reset(weapon, false);
  CHECK(weapon.upgrades == std::array<int8_t, 4>{2, 1, 1, 0});
}

TEST_CASE("a bonus too small for one bullet counts over a magazine") {
  TestArena arena;
  WeaponAttack& gun = arena.weapon(WeaponType::SMG);
  gun.baseDamage = 46;
  int sum = 0;
  // GetDamage can't change the weapon, so the loop counts the ammo down; it is what decides which
  // shots get an extra point.
  for (Weapon weapon{.ammo = 30, .damagePromile = 1004}; weapon.ammo > 0; weapon.ammo--) {
    // Integer division lets both 46 and 47 pass.
    CHECK(gun.GetDamage(weapon) / 2 == 23);
    sum += gun.GetDamage(weapon);
  }
  CHECK(sum == 1385);  // 30 shots of 46 damage, with a bonus of 0.4 %
}

TEST_CASE("a reload starts by itself and fills the magazine; Dolph's next shot is stronger then") {
  TestArena arena;
  WeaponAttack& gun = arena.weapon(WeaponType::SMG);
  gun.reloadTime = 2;
  arena.player(0).playerAbility = DolphConfig::ABILITY;
  arena.player(0).perks.activePerks = {{uint8_t(DolphPerks::FirstShot), 1}};
  arena.heroes.allConfigs[size_t(DolphConfig::ABILITY)]->SetLevelData({40}, size_t(DolphPerks::FirstShot));
  Frame& f = arena.start<>();
  EntityRef hero = arena.character(0, {0, 0});
  Weapon& weapon = f.need<Weapon>(hero);
  weapon.ammo = 29;
  int frames = 0;
  // Counts the calls that return false; the limit ends the test if the magazine never fills.
  while (!gun.ReloadUpdate(f, weapon, 0.5_fp, hero, &arena.player(0)) && frames < 1000) {
    frames++;
    f.Number++;
  }
  CHECK(frames == 60);
  CHECK(weapon.ammo == 30);
  CHECK(int(f.need<ShotBoostDamage>(hero).percent) == 40);
}
