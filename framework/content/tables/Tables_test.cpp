/*
 * Fills tables from small sheets written in place, then checks how cells are read and rows are
 * found. A sheet has its headers first, then a line left empty here, then the data, so rows[0]
 * comes from the third line. Fill returns the mistakes it met, and some cases need one to turn up.
 * Draws use a fixed seed and wide bounds.
 */
#include <doctest/doctest.h>

#include "framework/content/config/ContentLog.h"
#include "framework/content/tables/BotTables.h"
#include "framework/content/tables/CosmeticTables.h"
#include "framework/content/tables/GearTables.h"
#include "framework/content/tables/NpcTables.h"
#include "framework/content/tables/ProgressTables.h"
#include "framework/content/tables/ShopTables.h"

TEST_CASE("Groups of bots by difficulty, the heaviest kind first") {
  BotGroups table;
  // An entry needs a positive weight and a name: "Rookie", "-5:B", "10:" and ":B" are all dropped.
  table.Fill({{"Difficulty", "B1", "B2", "B3"},
              {},
              {"1", "10:Rookie", "25:Sniper", "Rookie"},
              {"3", "5:A", "-5:B", "10:"},
              {"5", "1:B", ":B", ""}});
  REQUIRE(table.rows[0].possibleBots.size() == 2);
  CHECK(table.rows[0].possibleBots[0].botId == "Sniper");
  CHECK(table.rows[1].possibleBots.size() == 1);
  // A difficulty below the first row gets the first, and one above the last gets the last.
  CHECK(table.GetRow(0) == &table.rows[0]);
  CHECK(table.GetRow(3) == &table.rows[1]);
  CHECK(table.GetRow(7) == &table.rows[2]);
  std::string error;
  contentlog::Listener listener([&](const std::string& text) { error = text; });
  // Difficulty 2 falls between the rows 1 and 3: the row for 1 is still returned, but the gap is
  // logged.
  CHECK(table.GetRow(2) == &table.rows[0]);
  CHECK(error == "Missconfigured bot group for rank difficulty 2");
}

TEST_CASE("Win streaks that bots pretend to have") {
  BotWinstreakSettings table;
  table.Fill({{"Difficulty", "0", "2", "5"}, {}, {"9", "0", "0", "0"}, {"3", "50", "30", "20"}});
  // The row with the next difficulty at or above the wanted one counts, whatever the order in the
  // sheet: 2 finds row 3, and 4 finds row 9.
  const auto& row = *table.GetWinstreakRow(2);
  REQUIRE(row.groups.size() == 3);
  // Headers are the upper ends of ranges: 0, 2 and 5 stand for 0, 1 to 2 and 3 to 5.
  CHECK(row.groups[1].from == 1);
  CHECK(row.groups[2].from == 3);
  RandomSession random(1);
  std::array<int, 6> seen{};
  for (int i = 0; i < 1000; i++) {
    seen.at(size_t(row.GetRandomValue(random)))++;
    // Row 9 has no weight at all, which must give a streak of 0.
    CHECK(table.GetWinstreakRow(4)->GetRandomValue(random) == 0);
  }
  CHECK(seen[0] > 400);
  // The last group has 20 of 100 and is shared by the streaks 3, 4 and 5, so about 67 of 1000
  // draws give 5.
  CHECK(seen[5] > 30);
  CHECK(drawWeighted(std::vector<int32_t>{0, 0, 5}, random) == 2);
}

TEST_CASE("Bonuses of gear by level and quality") {
  waBase table;
  auto mistakes = table.Fill({{"KeyLevel", "Q0", "Q1", "Q2"},
                              {},
                              {"max-level", "1", "2", "3"},
                              {"npc-x-0", "5", "6", "7"},
                              {"npc-x-2", "8", "9", "10"},
                              {"hp-big-scope-3", "1", "1", "1"}});
  CHECK(mistakes.empty());
  CHECK(table.levelLimits[2] == 3);
  // Levels are held between the lowest and highest row, here 0 and 2, but a gap inside, such as
  // level 1, gives no bonus.
  CHECK(table.GetNpcBoost(-4, 2) == 7);
  CHECK(table.GetNpcBoost(1, 1) == 0);
  CHECK(table.GetNpcBoost(99, 0) == 8);
  // Only the part after the last dash is the level; the other dashes belong to the key.
  CHECK(table.rows[3].KeyLevel.SearchKey() == "hp-big-scope");
  CHECK(table.rows[3].KeyLevel.level == 3);
  CHECK_FALSE(table.Fill({{"KeyLevel"}, {}, {"hp-scope-x"}}).empty());
}

TEST_CASE("What a crate holds ends at the first gap") {
  CrateConfig table;
  table.Fill({{"RewardType", "RewardCategory", "S1", "S2", "S3"},
              {},
              {"Currency", "Gold", "70,1", "30, 2", ""},
              {"Currency", "Atoms", "70,1", "", "10,5"}});
  CHECK(table.GetRow("Currency")->CountAndChance.all.size() == 2);
  // The empty S2 ends the list, so the 10,5 in S3 isn't read.
  CHECK(table.GetRow("Currency", "Atoms")->CountAndChance.all.size() == 1);
  CHECK_FALSE(table.Fill({{"RewardType", "S1"}, {}, {"Currency", "70, x"}}).empty());
}

TEST_CASE("Flags by region, mode slots by trophies, columns that NPCs share") {
  Flags flags;
  flags.Fill({{"ID", "eu", "us"}, {}, {"1", "10", "0"}, {"2", "30", "0"}});
  RandomSession random(1);
  int first = 0;
  for (int i = 0; i < 1000; i++) first += flags.GetRandomFlagForRegion("eu", random) == 1;
  // Flag 1 has 10 of the 40 weights in eu, so about 250 draws are expected.
  CHECK(first > 200);
  CHECK(first < 300);
  CHECK(flags.GetRandomFlagForRegion("us", random) == 0);
  CHECK(flags.GetRandomFlagForRegion("mars", random) == 0);

  TrophyRoad road;
  road.Fill({{"Trophies", "Reward", "Highlight"},
             {},
             {"50", R"({"type": 4, "param": "Group1"})", "False"},
             {"80", R"({"type": 16, "param": "Group1"})", "True"}});
  // The step at 80 is found although the one at 50 names the same group, because type 4 doesn't
  // unlock a mode.
  CHECK(road.GetModeUnlockTrophies("Group1") == 80);
  CHECK(road.GetModeUnlockTrophies("Group2") == -1);

  ShootingMercenary shooters;
  CHECK(shooters.Fill({{"Id", "DetectRadius", "KeepDistance"}, {}, {"Base", "[10, 20]", "[250, 450]"}}).empty());
  // When fewer than four distances are given, the last one is repeated.
  CHECK(shooters.GetRow("Base")->DetectRadius == Fixeds<4>{10, 20, 20, 20});
  CHECK(shooters.GetRow("Base")->KeepDistance.first == Fixed(250));
}
