#pragma once
// The weapon catalogue: joins the looks of weapons (content/Definitions/Weapons.json) with their rows in the table
// WeaponsDefinition. In a match, a weapon's number is its index in WeaponCatalogue::allWeapons.

#include "framework/content/ConfigurationsModule.h"
#include "framework/content/tables/WeaponTables.h"
#include "simulation/combat/WeaponAttachments.h"
#include "simulation/combat/WeaponDefinition.h"

struct WeaponTypePreset {
  WeaponType weaponType{};
  std::vector<std::string> looks;  // skin names
  uint8_t batchSize = 0;           // shots in a burst; 0: no bursts
  // Seconds of the shooting animation at its own speed: until the first shot, and from one shot to the next.
  Fixed baseToFirstShoot;
  Fixed baseToShoot;
  Fixed angleOffset;
  Fixed shootH;
  Vec2 bulletOffset;
  Vec2 secondaryBulletOffset;

  bool isDual() const {  // one in each hand
    return weaponType == WeaponType::DualWield || weaponType == WeaponType::Punch;
  }
};

// What weapons are compared by; more is always better.
ENUM(WeaponFigure, uint8_t, FirePower, Damage, Accuracy, Magazine, RateOfFire, MoveSpeed, Range)

// A weapon with the values that the weapon screens show. `bonuses` are those of the gear; a function with Max in its
// name counts all upgrades of a match, too.
struct WeaponConcreteTier {
  std::string skinName;
  uint16_t configIndex = 0;
  WeaponTypePreset type;
  WeaponsDefinitionRow configRow;
  Fixed bulletSize;

  float Get(WeaponFigure figure, const StatBonuses& bonuses) const;
  int GetUpgradeCount(WeaponUpgrade upgrade) const;  // how often it can be upgraded in a match
  int GetDamage(const StatBonuses& bonuses) const { return configRow.Damage * bonuses.weapon / 1000; }
  int GetMaxDamage(const StatBonuses& bonuses) const;
  Fixed GetMoveSpeed(const StatBonuses& bonuses) const {
    return configRow.RunSpeed + configRow.RunSpeed * int(bonuses.speedUp) / 100;
  }
  int GetMagazineSize(const StatBonuses& bonuses) const { return configRow.MagazineSize + bonuses.magazine; }
  int GetMaxMagazineSize(const StatBonuses& bonuses) const;
  Fixed GetRange(const StatBonuses& bonuses) const { return configRow.ShootRange * (bonuses.range + 100) / 100; }
  float GetRateOfFire(const StatBonuses& bonuses) const;  // shots per second
  float GetMaxRateOfFire(const StatBonuses& bonuses) const;
  int GetAccuracy(const StatBonuses& bonuses) const { return accuracy(configRow.MissAngle.min, bonuses); }  // 0 to 100
  int GetMaxAccuracy(const StatBonuses& bonuses) const { return accuracy(configRow.MissAngle.max, bonuses); }
  Fixed GetReloadTime(const StatBonuses& bonuses) const;
  Fixed GetMaxReloadTime(const StatBonuses& bonuses) const;
  int GetFirePower(const StatBonuses& bonuses) const {
    return configRow.FirePower * bonuses.weapon * (bonuses.fireRate + 100) / 100000;
  }

 private:
  int accuracy(Fixed missAngle, const StatBonuses& bonuses) const;
  float rateOfFire(int percentFaster) const;
};

class WeaponCatalogue {
 public:
  WeaponCatalogue(ConfigurationsModule& tables, const std::string& definitions);  // folder of Weapons.json

  // Index 0 to 2: the weapons of abilities. From 3 on: all other weapons, in the order of Weapons.json.
  std::vector<WeaponConcreteTier> allWeapons;
  BulletData bulletData, rocketData, grenadeData, punchFist;

  const WeaponConcreteTier* GetWeapon(size_t weaponIndex) const {
    return weaponIndex < allWeapons.size() ? &allWeapons[weaponIndex] : nullptr;
  }
  const WeaponConcreteTier* GetWeaponTierByName(std::string_view tieredName) const;
  // The same for names in tables: an unknown one is reported and gives the first ordinary weapon.
  uint16_t indexOf(std::string_view tieredName, const std::string& place) const;

  // Returns {hero, weapon} for a reward's text "hero-weapon", and two empty strings for a text of another form.
  static std::pair<std::string, std::string> GetWeaponAndHeroFromReward(std::string_view coded);
  static float AccuracyFromMissAngle(float disruptAngle);

 private:
  void add(const WeaponTypePreset& type, const std::string& look, const WeaponsDefinitionRow& row);
};
