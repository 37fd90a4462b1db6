#pragma once
// Weapons, and how they improve during a match.

#include "framework/content/config/ConfigurationBase.h"

// A weapon is named after its skin; some names end in "-" and a tier. Three rows are weapons of abilities:
// AbilityMinigun, AbilityMakeItRain, AbilityChainGun.
struct WeaponsDefinitionRow {
  COLUMN(std::string, WeaponName);
  COLUMN(int32_t, Tier);
  COLUMN(int32_t, Damage);         // of a bullet
  COLUMN(int32_t, FirePower);      // what menus show as its strength
  COLUMN(int32_t, DamageUpgrade);  // in all ...Upgrade columns: percent by which each upgrade changes the value
  COLUMN(int32_t, MagazineSize);
  COLUMN(int32_t, MagazineExpand);  // rounds that an upgrade adds
  COLUMN(Fixed, ReloadTime);
  COLUMN(int32_t, ReloadingUpgrade);
  COLUMN(Fixed, ShootRange);
  COLUMN(Fixed, BulletSpeed);
  COLUMN(Fixed, Overshoot);   // how far a bullet flies on beyond its range
  COLUMN(Minmax, MissAngle);  // the angle without upgrades, then the angle with all upgrades
  COLUMN(Fixed, RunSpeed);
  COLUMN(Fixed, RunAndShootSpeed);
  COLUMN(Fixed, FirstShootTime);
  COLUMN(Fixed, ShootTime);
  COLUMN(int32_t, ShootTimeUpgrade);
  COLUMN(std::vector<int32_t>, MaxUpgrades);  // by WeaponUpgrade
  COLUMN(float, CameraDistance);
};
struct WeaponsDefinition : ConfigurationTable<WeaponsDefinitionRow> {};

struct WeaponLevelsRow {
  COLUMN(int32_t, Level);
  COLUMN(int32_t, Xp);  // experience needed to leave the level
};
struct WeaponLevels : ConfigurationTable<WeaponLevelsRow> {};

struct WeaponUpgradesRow {
  COLUMN(std::string, UpgradeType);  // aim, mag, rof or damage
  COLUMN(int32_t, UpgradeValue);
  COLUMN(int32_t, Chance);
};
struct WeaponUpgrades : ConfigurationTable<WeaponUpgradesRow> {
  size_t keyColumns() const override { return 2; }
};
