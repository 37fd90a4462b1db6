/*
 * Checks the builders of match data against the real content sheets, partly with rows replaced by
 * known numbers. The cases cover the change of units for heroes, the agreement of weapon damage
 * between windows and match, the tick of a gun's first shot, the order of weapon upgrades and the
 * entries of drop tables. Each case loads its own tables or definitions, so a changed sheet in one
 * doesn't reach the others.
 */
#include "game/match/builders/MatchAssets.h"

#include <doctest/doctest.h>

#include "framework/content/config/ContentLog.h"
#include "game/match/builders/HeroConfigsIngame.h"
#include "game/match/builders/SimGameConfig.h"
#include "simulation/combat/ShootingSystem.h"
#include "simulation/combat/TestArena.h"
#include "simulation/combat/heroes/Ares.h"
#include "simulation/combat/heroes/Tommy.h"
#include "simulation/model/Events.h"
#include "simulation/model/WeaponComponents.h"

TEST_CASE("Tables of heroes are in degrees and full sizes, the match in radians and halves") {
  ConfigurationsModule tables("content/Configurations");
  contentlog::Listener listener([](const std::string&) {});  // ignores reports of the rows that these sheets lack
  for (auto [sheet, row, value] :
       {std::tuple("HeroTommy", "MultiRocketMiss", "[30, 30]"), std::tuple("HeroAres", "DamageArea", "[4, 6]")}) {
    // The sheet must exist before its rows are replaced, and REQUIRE ends the case if it doesn't.
    // The new rows have the form of a sheet: column names, a second row that is empty here, then
    // the data.
    REQUIRE(tables.GetConfig<ConfigurationBase>(sheet));
    CHECK(tables.UpdateConfiguration(sheet, {{"ID", "Value"}, {}, {row, value}}).empty());
  }
  // Built after the update, because the configs hold copies of the numbers.
  auto heroes = makeHeroConfigs(tables);
  CHECK(heroes->of<TommyConfig>().minBlingAngle.raw == 34290);
  CHECK(heroes->of<AresConfig>().areaWidth == 2);
  CHECK(heroes->of<AresConfig>().areaHeight == 3);
}

TEST_CASE("Windows name the damage that a weapon has in a match with all upgrades") {
  ConfigurationsModule tables("content/Configurations");
  const WeaponCatalogue weapons(tables, "content/Definitions");
  const auto match = makeWeaponDefinition(tables, weapons);
  for (const WeaponConcreteTier& weapon : weapons.allWeapons)
    for (const uint16_t gear : {1000, 1370}) {  // per mille
      CAPTURE(weapon.configRow.WeaponName);
      Weapon held{.damagePromile = gear};
      // The weapon gets as many damage upgrades as it can take, since GetMaxDamage also counts
      // with all of them.
      held.level(WeaponUpgrade::Damage) = int8_t(weapon.GetUpgradeCount(WeaponUpgrade::Damage));
      const int dealt = match->weaponAttacks.at(weapon.configIndex)->GetDamage(held);
      CHECK(std::abs(dealt - weapon.GetMaxDamage({.weapon = gear})) <= 1);  // the functions round at different steps
    }
}

// In fixed point, three ticks are a little less than 0.05 s. So a gun with that FirstShootTime fires in the fourth
// tick, and the table has 0.049 for it.
TEST_CASE("No hero's gun fires its first shot a tick late because numbers are rounded") {
  ConfigurationsModule tables("content/Configurations");
  const WeaponCatalogue weapons(tables, "content/Definitions");
  for (const WeaponConcreteTier& weapon : weapons.allWeapons) {
    if (weapon.GetUpgradeCount(WeaponUpgrade::RateOfFire) == 0) continue;  // an ability's, a mercenary's or a zombie's
    CAPTURE(weapon.configRow.WeaponName);
    // Each weapon gets a new arena, so no shot or event of the previous one can be counted.
    TestArena arena;
    arena.weapons.weaponAttacks = std::move(makeWeaponDefinition(tables, weapons)->weaponAttacks);
    Frame& f = arena.start<ShootingSystem>();
    const EntityRef hero = arena.character(0, {0, 0});
    f.need<Weapon>(hero) = {.ammo = 1, .weaponIndex = weapon.configIndex};
    arena.tick();  // the trigger isn't pressed yet
    f.need<Shooter>(hero).shooting(true);
    int ticks = 0;
    // Counts the ticks from the press of the trigger up to and including the one with the shot.
    // The limit of 60 ends the loop for a gun that doesn't fire.
    do arena.tick();
    while (++ticks < 60 && arena.raised<EventShoot>().empty());
    // The small deduction keeps a product just above a whole number from rounding up to one more
    // tick. At 60 ticks a second, 0.049 s gives 2.94 - 0.01, so 3 ticks are expected.
    CHECK(ticks == (weapon.configRow.FirstShootTime * f.updateRate() - 0.01_fp).ceil());
  }
}

TEST_CASE("Weapon upgrades: the likely ones first") {
  ConfigurationsModule tables("content/Configurations");
  REQUIRE(tables.GetConfig<WeaponUpgrades>("WeaponUpgrades"));
  // The rows are out of order on purpose, and "damage" and "Damage" must both be understood as the
  // same upgrade.
  tables.UpdateConfiguration("WeaponUpgrades", {{"UpgradeType", "UpgradeValue", "Chance"},
                                                {},
                                                {"mag", "1", "10"},
                                                {"damage", "2", "30"},
                                                {"Damage", "1", "20"}});
  auto upgrades = makeWeaponUpgrades(tables);
  std::vector<int32_t> chances;
  for (const auto& upgrade : upgrades->possibless) chances.push_back(upgrade.chance);
  CHECK(chances == std::vector<int32_t>{9000, 6000, 3000});
  CHECK(upgrades->possibless[0].upgrade == WeaponUpgrade::Damage);
  CHECK(upgrades->pointsToPercent == 180);
}

// Scrap 3, Medkit 1 and Nothing 2 give 3 + 1 + 2 = 6 entries. In Plunder, the three for scrap drop
// out and three remain.
TEST_CASE("A drop table has an entry for each chance, and scrap only where things are crafted") {
  SimGameConfig match("content/Definitions");
  ItemSpawns spawns;
  ItemSpawnsRow& row = spawns.rows.emplace_back();
  row.SpawnType = "PlayerDieRaid";
  row.Scrap = 3;
  row.Medkit = 1;
  row.Nothing = 2;
  match.runtimeConfig.gameType = GameType::Deathmatch;
  CHECK(match.ParseSpawnConfig(spawns, "PlayerDie", "Raid").chances == std::vector<uint8_t>{0, 0, 0, 12, 15, 15});
  match.runtimeConfig.gameType = GameType::Plunder;
  CHECK(match.ParseSpawnConfig(spawns, "PlayerDie", "Raid").chances == std::vector<uint8_t>{12, 15, 15});
  // The row is found by both texts joined, "PlayerDie" and "Raid". There is no row
  // "PlayerDiePlunder", so the list is empty.
  CHECK(match.ParseSpawnConfig(spawns, "PlayerDie", "Plunder").chances.empty());
}
