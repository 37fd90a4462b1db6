/*
 * Tests the roster together with the weapon and booster catalogues on the game's own tables, not
 * on made-up ones. The paths are relative, so the tests must run where the content folder is
 * found. Each case builds its own Roster, and changes to the tables can change the results.
 */
#include "game/heroes/roster/HeroRoster.h"

#include <doctest/doctest.h>

#include "framework/content/config/ContentLog.h"
#include "game/heroes/roster/HeroRecords.h"

namespace {
// The order of the members matters: they are built from top to bottom, the catalogues need the
// tables, and the heroes need both tables and weapons.
struct Roster {
  ConfigurationsModule tables{"content/Configurations"};
  WeaponCatalogue weapons{tables, "content/Definitions"};
  BoosterCatalogue boosters{tables};
  HeroRoster heroes{tables, weapons};
};
}  // namespace

TEST_CASE("The player's entry has the weapon he picked and what his path unlocked") {
  HeroesDataRaw player;
  player.selected = "Akira";
  // This reference stays valid while complete() adds the other heroes, because a std::map doesn't
  // move its entries.
  HeroDataRaw& akira = player.heroes["Akira"];
  akira.level = 4;
  akira.selected = 3;
  akira.weapons = {"Needle", {"Needle"}, {}};
  Roster roster;
  roster.heroes.complete(player);
  const HeroKind& kind = *roster.heroes.find(player.selected);
  RuntimePlayer entry = roster.heroes.GetRuntimeData(kind, akira, "id", "name", 1, 2, ShootingVariant::Manual);
  CHECK(entry.heroLevel == 4);
  CHECK(entry.skinVariant == 3);
  CHECK(roster.weapons.GetWeapon(entry.weaponIndex)->configRow.WeaponName == "Needle");
  // No node is unlocked, so the count of passives is 0 and the first boost applies.
  CHECK(entry.passiveAbilityBoost == kind.passiveBoosts.front());
}

TEST_CASE("A record that lacks heroes is completed") {
  Roster roster;
  HeroesDataRaw player;
  player.heroes["Sarah"].cards = 12;
  // No hero has this name, so complete() must fall back to the first available one.
  player.selected = "Nobody";
  roster.heroes.complete(player);
  CHECK(player.heroes.size() == roster.heroes.kinds.size());
  CHECK(player.heroes["Sarah"].cards == 12);
  CHECK(player.heroes["Sarah"].weapons.selected == roster.heroes.find("Sarah")->config.StartWeapon);
  CHECK(roster.heroes.find(player.selected)->ability == roster.heroes.available.front());
}

TEST_CASE("An unknown weapon is reported and becomes an ordinary one") {
  Roster roster;
  std::string error;
  contentlog::Listener listener([&](const std::string& text) { error = text; });
  CHECK(roster.weapons.indexOf("Slingshot", "Heroes, row Akira") == WeaponDefinition::GENERIC_WEAPONS_START_INDEX);
  CHECK(error == "Heroes, row Akira: there is no weapon Slingshot");
}

TEST_CASE("A player brings the boosters that he wears and owns") {
  Roster roster;
  // Of the four slots two count: the second is empty, and Vampirism is worn but not owned. The
  // tier 9 of the last one is cut to the highest tier. What follows the hyphen is the booster's
  // variant.
  BoosterDeckDataRaw deck = BoosterDeckDataRaw::fromJson(
      R"({"own": {"Akira": {"SpeedUp": 3, "StartWithWeaponUpgrade-damage": 9}}, "equip": {"Akira": ["SpeedUp", "", "Vampirism", "StartWithWeaponUpgrade-damage"]}})");
  RuntimePlayer player;
  roster.boosters.FillBoostersForPlayer(player, deck, "Akira");
  CHECK(player.boosters.boosters.size() == 2);
  CHECK(player.boosters.GetBoosterTier(BoosterType::SpeedUp) == 3);
  CHECK(player.boosters.GetBoosterTier(BoosterType::StartWithWeaponUpgrade, uint8_t(WeaponUpgrade::Damage)) ==
        BoosterCatalogue::BOOSTER_TIER_MAX);
}

TEST_CASE("A bot gets different boosters, one for each slot, and no more of a rarity than its kind may have") {
  Roster roster;
  BotDifficultyEngine bot;
  bot.boosterChance = {50, 50, 0, 0};
  // The limits go by rarity: 100 is more than four slots can use, and the second rarity may come
  // once. As both have the same chance, a limit that isn't kept would soon show in 50 rounds.
  bot.boosterCount = {100, 1, 0, 0};
  bot.boosterType = {1, 2};
  RandomSession random(5);
  for (int i = 0; i < 50; i++) {
    RuntimePlayer player;
    // The slots add up to 2 + 1 + 1 = 4, hence four boosters.
    roster.boosters.GenerateRandomBoosters(bot, player, "Akira", {2, 1, 1}, random);
    CHECK(player.boosters.boosters.size() == 4);
    int rare = 0;
    // The rarity isn't taken from the player's entry but looked up in the catalogue by the
    // booster's key.
    for (const auto& booster : player.boosters.boosters)
      for (const BoosterBase& known : roster.boosters.allBoosters)
        if (PlayerBoosters::ConvertKey(known.boosterType, known.variant) == booster.key) rare += known.rarity > 0;
    CHECK(rare <= 1);
  }
}

TEST_CASE(
    "More accuracy brings something to each gun that can be upgraded so, but to those whose shells burst anyway") {
  Roster roster;
  for (const WeaponConcreteTier& weapon : roster.weapons.allWeapons) {
    if (weapon.GetUpgradeCount(WeaponUpgrade::Aim) == 0 || weapon.type.weaponType == WeaponType::GrenadeLauncher)
      continue;
    CAPTURE(weapon.configRow.WeaponName);
    // Strictly less: a gun that starts at its maximum would gain nothing from the upgrade.
    CHECK(weapon.GetAccuracy({}) < weapon.GetMaxAccuracy({}));
  }
}
