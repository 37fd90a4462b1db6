/*
 * Builds the list of weapons from Weapons.json and the table WeaponsDefinition, and works out the
 * figures by which weapons are compared. The constructor reads the bullet sizes, then the
 * abilities, then the other types; add() appends each weapon with its own copy of type, row and
 * bullet size. The position in that list becomes the weapon's number, so the order of loading
 * matters. Look-ups go through the list by the row's name. The figures come from the stored row
 * and the bonuses that the caller passes in, and change nothing.
 */
#include "game/heroes/roster/WeaponCatalogue.h"

#include <cmath>
#include <fstream>

#include "framework/content/config/ContentLog.h"
#include "framework/content/tables/ConstantTables.h"
#include "tools/json/json.h"

using nlohmann::json;

// Numbers are converted from their text and not from a float, so that every device gets the same value.
static Fixed fixedAt(const json& from, const char* key) {
  return from.contains(key) ? TypeExtensions::FPFromStringExact(from[key].dump()) : Fixed();
}
static Vec2 vectorAt(const json& from, const char* key) {
  if (!from.contains(key)) return {};
  return {TypeExtensions::FPFromStringExact(from[key].at(0).dump()),
          TypeExtensions::FPFromStringExact(from[key].at(1).dump())};
}

// The name, looks and batch size must be present: at() throws without them, and the constructor
// catches it. The remaining values may be absent and then keep their defaults. A type name that
// isn't known is reported and read as an assault rifle.
static WeaponTypePreset readType(const json& from) {
  std::string name = from.at("weaponType");
  auto type = named<WeaponType>(name);
  if (!type) contentlog::error("Weapons.json: there is no weapon type " + name);
  return {type.value_or(WeaponType::AssaultRifle),
          from.at("looks"),
          from.at("batchSize"),
          fixedAt(from, "baseToFirstShoot"),
          fixedAt(from, "baseToShoot"),
          fixedAt(from, "angleOffset"),
          fixedAt(from, "shootH"),
          vectorAt(from, "bulletOffset"),
          vectorAt(from, "secondaryBulletOffset")};
}

WeaponCatalogue::WeaponCatalogue(ConfigurationsModule& tables, const std::string& definitions) {
  using Ids = GameplayConstants::Ids;
  // These sizes come before the weapons because add() copies one of them into each weapon.
  const auto& constants = tables.need<GameplayConstants>();
  auto size = [&](Ids id) { return constants.value<Fixed>(id); };
  bulletData = {size(Ids::BulletSize), 0};
  rocketData = {size(Ids::RocketSize), size(Ids::RocketExplosion)};
  grenadeData = {size(Ids::GrenadeProjectileSize), size(Ids::GrenadeProjectileExplosion)};
  punchFist = {size(Ids::PunchFistProjectile), 0};

  const auto& rows = tables.need<WeaponsDefinition>();
  try {
    // An exception from here on ends the loading, but the weapons added so far stay in the list.
    json file = json::parse(std::ifstream(definitions + "/Weapons.json"));
    for (const json& ability : file.at("abilities")) {
      WeaponTypePreset type = readType(ability);
      // An ability uses just its first look, and the row must have exactly that name.
      const std::string& look = type.looks.at(0);
      const WeaponsDefinitionRow* row = rows.GetRow(look);
      if (!row) contentlog::error("WeaponsDefinition has no row " + look);
      // Without a row the ability is still added, with a default row, so that the numbers of the
      // weapons after it don't shift.
      add(type, look, row ? *row : WeaponsDefinitionRow());
    }
    for (const json& entry : file.at("types")) {
      WeaponTypePreset type = readType(entry);
      // One look can give several weapons, in the order of the table: "Rifle" takes the rows
      // "Rifle" and "Rifle-2" but not "Rifles". A look without rows adds nothing.
      for (const std::string& look : type.looks)
        for (const WeaponsDefinitionRow& row : rows.rows)
          if (row.WeaponName == look || row.WeaponName.starts_with(look + "-")) add(type, look, row);
    }
  } catch (const std::exception& e) {
    contentlog::error(definitions + "/Weapons.json: " + e.what());
  }
}

void WeaponCatalogue::add(const WeaponTypePreset& type, const std::string& look, const WeaponsDefinitionRow& row) {
  const BulletData& bullet = type.weaponType == WeaponType::RocketLauncher    ? rocketData
                             : type.weaponType == WeaponType::GrenadeLauncher ? grenadeData
                             : type.weaponType == WeaponType::Punch           ? punchFist
                                                                              : bulletData;
  // The size before the insertion is the index of the new entry, so GetWeapon(configIndex) finds
  // this weapon again.
  allWeapons.push_back({look, uint16_t(allWeapons.size()), type, row, bullet.bulletSize});
}

// Compares the full name with its tier. The pointer leads into allWeapons and holds only until
// that vector grows.
const WeaponConcreteTier* WeaponCatalogue::GetWeaponTierByName(std::string_view tieredName) const {
  for (const WeaponConcreteTier& weapon : allWeapons)
    if (weapon.configRow.WeaponName == tieredName) return &weapon;
  return nullptr;
}

uint16_t WeaponCatalogue::indexOf(std::string_view tieredName, const std::string& place) const {
  if (auto* weapon = GetWeaponTierByName(tieredName)) return weapon->configIndex;
  contentlog::error(place + ": there is no weapon " + std::string(tieredName));
  return WeaponDefinition::GENERIC_WEAPONS_START_INDEX;
}

// Splits at the first minus, so that a tier stays with the weapon: "Zoe-Rifle-2" gives "Zoe" and
// "Rifle-2".
std::pair<std::string, std::string> WeaponCatalogue::GetWeaponAndHeroFromReward(std::string_view coded) {
  size_t minus = coded.find('-');
  if (minus != coded.npos && minus > 0)
    return {std::string(coded.substr(0, minus)), std::string(coded.substr(minus + 1))};
  contentlog::error("#WeaponTypeManager# reading hero weapon string went wrong for '" + std::string(coded) + "'");
  return {};
}

static float real(Fixed number) { return float(number.raw) / (1 << Fixed::FRACTION_BITS); }
static float percentOf(float share) { return std::nearbyint(std::clamp(share, 0.f, 1.f) * 100); }

// Gives percentage points relative to an angle of 0, where 9.95 / 12 rounds to 83 and the result
// is 0. For an angle of 6, 9.95 / 15 gives 66, hence -17.
float WeaponCatalogue::AccuracyFromMissAngle(float disruptAngle) {
  return percentOf(9.95f / ((disruptAngle + 24) * 0.5f)) - 83;
}

float WeaponConcreteTier::Get(WeaponFigure figure, const StatBonuses& bonuses) const {
  switch (figure) {
    case WeaponFigure::FirePower: return float(GetFirePower(bonuses));
    case WeaponFigure::Damage: return float(GetDamage(bonuses));
    case WeaponFigure::Accuracy: return float(GetAccuracy(bonuses));
    case WeaponFigure::Magazine: return float(GetMagazineSize(bonuses));
    case WeaponFigure::RateOfFire: return GetRateOfFire(bonuses);
    case WeaponFigure::MoveSpeed: return real(GetMoveSpeed(bonuses));
    case WeaponFigure::Range: return real(GetRange(bonuses));
  }
  return 0;
}
int WeaponConcreteTier::GetUpgradeCount(WeaponUpgrade upgrade) const {
  return size_t(upgrade) < configRow.MaxUpgrades.size() ? configRow.MaxUpgrades[size_t(upgrade)] : 0;
}
int WeaponConcreteTier::GetMaxDamage(const StatBonuses& bonuses) const {
  // Upgrades count in percent and bonuses.weapon in thousandths, so one division by 100000 at the
  // end removes both scales and rounds once. Damage 50 with 3 upgrades of 10 percent and a bonus
  // of 1100: 50 * 130 * 1100 / 100000 = 71.
  const int percent = 100 + configRow.DamageUpgrade * GetUpgradeCount(WeaponUpgrade::Damage);
  return configRow.Damage * percent * bonuses.weapon / 100000;
}
int WeaponConcreteTier::GetMaxMagazineSize(const StatBonuses& bonuses) const {
  return GetMagazineSize(bonuses) + configRow.MagazineExpand * GetUpgradeCount(WeaponUpgrade::Magazine);
}

// Being faster divides the time: 0.2 seconds at 25 percent become 0.16, or 6.25 shots per second.
// For the two burst types the time, made 10 or 20 percent longer, covers 2 or 3 shots.
float WeaponConcreteTier::rateOfFire(int percentFaster) const {
  float time = real(configRow.ShootTime) / (float(percentFaster) / 100 + 1);
  if (type.weaponType == WeaponType::BurstSniper) return 2 / (time * 1.1f);
  if (type.weaponType == WeaponType::BurstRifle) return 3 / (time * 1.2f);
  return 1 / time;
}
float WeaponConcreteTier::GetRateOfFire(const StatBonuses& bonuses) const { return rateOfFire(bonuses.fireRate); }
float WeaponConcreteTier::GetMaxRateOfFire(const StatBonuses& bonuses) const {
  // The percentages of upgrades and gear are added before they shorten the time; they don't
  // multiply each other.
  return rateOfFire(configRow.ShootTimeUpgrade * GetUpgradeCount(WeaponUpgrade::RateOfFire) + bonuses.fireRate);
}

Fixed WeaponConcreteTier::GetReloadTime(const StatBonuses& bonuses) const {
  return configRow.ReloadTime * (Fixed(100) / (bonuses.reload + 100));
}
Fixed WeaponConcreteTier::GetMaxReloadTime(const StatBonuses& bonuses) const {
  // The magazine upgrade also shortens reloading. Two upgrades of 10 percent leave 0.8 of the
  // time, and a gear bonus of 25 divides that by 1.25: 2 seconds become about 1.28.
  Fixed rest = Fixed(100 - configRow.ReloadingUpgrade * GetUpgradeCount(WeaponUpgrade::Magazine)) / 100;
  return Fixed(100) / (bonuses.reload + 100) * (configRow.ReloadTime * rest);
}

// How much of the spread a target at full range fills, in percent.
int WeaponConcreteTier::accuracy(Fixed missAngle, const StatBonuses& bonuses) const {
  float spread = real(missAngle * (Fixed(100) / (bonuses.accuracy + 100)));
  // Half the angle, in degrees, that the target and the bullet's width cover at full range. With a
  // bullet of 0.2 and a range of 10, asin(0.058) is about 3.3 degrees; a spread of 8 has a half of
  // 4, which gives 83 percent.
  float half = std::asin((real(bulletSize) * 0.5f + 0.48f) / real(configRow.ShootRange)) * 57.29578f;
  return int(spread > 0 ? percentOf(half / (spread * 0.5f)) : 100);
}
