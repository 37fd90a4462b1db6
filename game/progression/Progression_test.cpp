/*
 * Checks two sets of rules without a running game: how AddTrophies() changes a player's record,
 * and which battle effects suit a mode or each other. The first case builds up one record step by
 * step, so the order of its calls matters.
 */
#include <doctest/doctest.h>

#include "framework/content/ConfigurationsModule.h"
#include "game/match/builders/GameModeSetting.h"
#include "game/progression/SeasonManager.h"
#include "game/progression/TrophyManager.h"
#include "simulation/enums/BattleEffect.h"

using namespace QV::Meta;

TEST_CASE("a hero's trophies never fall below 0, and only gains fill crates") {
  ConfigurationsModule tables("content/Configurations");
  PlayerTrophiesDataRaw record;
  Corvane::Core::readJsonText(R"({"rank": 3, "bestRank": 5, "trophies": {"Leon": {"tr": 5, "at": 50}}})", record);

  // The current trophies stop at 0, as 5 - 12 would be negative, but the all-time count takes the
  // whole loss: 50 - 12 = 38.
  record.AddTrophies("Leon", -12, 2, tables);
  CHECK(record.GetHeroTrophies("Leon", true) == 0);
  CHECK(record.GetHeroTrophies("Leon", false) == 38);
  CHECK(record.rank == 2);
  CHECK(record.bestThisSeasonRank == 5);
  CHECK(record.bestOverallRank == 2);
  CHECK_FALSE(record.showRankUp);
  // A loss for a hero without a record must not create one.
  record.AddTrophies("Zoe", -3, 2, tables);
  CHECK_FALSE(record.heroesTrophies.contains("Zoe"));

  // The rank goes from 2 to 3, which sets showRankUp. The total is Leon's 0 plus Zoe's 20.
  record.AddTrophies("Zoe", 20, 3, tables);
  CHECK(record.GetTotalTrophies() == 20);
  CHECK(record.crateTrophies == 20);
  CHECK(record.overAllTrophies == 20);
  CHECK(record.showRankUp);
  // With this many crates claimed, the next 20 trophies leave the crate's progress at 0 instead of
  // 40.
  record.crateClaimed = 1000;
  record.AddTrophies("Zoe", 20, 3, tables);
  CHECK(record.crateTrophies == 0);
}

TEST_CASE("effects suit the mode, and two of them don't go together") {
  GameModesRow row;
  row.Maps = {"Any"};
  row.BaseMode = "Plunder";
  row.BigCrate = -1;
  GameModeSetting plunder(row);
  CHECK(SeasonManager::IsValidBattleEffect(BattleEffect::CoinsSurge, plunder, nullptr));
  CHECK_FALSE(SeasonManager::IsValidBattleEffect(BattleEffect::NoAirdrop, plunder, nullptr));
  // Without NPC data the mode alone decides. Both NPC effects need a mode other than HeadHunter,
  // but the returning ones also need PvP.
  CHECK_FALSE(SeasonManager::IsValidBattleEffect(BattleEffect::ReturningNPCs, plunder, nullptr));
  CHECK(SeasonManager::IsValidBattleEffect(BattleEffect::ReanimatedNPCs, plunder, nullptr));
  CHECK_FALSE(SeasonManager::CanEffenctsTogether(BattleEffect::CoinsInGrid, BattleEffect::CoinsSurge));
  CHECK(SeasonManager::CanEffenctsTogether(BattleEffect::Car, BattleEffect::CoinsSurge));
}
