/*
 * Checks the records kept about players: battle counts by mode, the matchmaking values, the
 * reading of the server's JSON, and the cache of what the chat tells about others. Each case
 * builds its own data and shares none with the rest.
 */
#include <doctest/doctest.h>

#include "framework/content/config/Json.h"
#include "game/flow/player/BattleAnalyticsData.h"
#include "game/flow/player/DatabasePlayerData.h"
#include "game/flow/player/PlayerCache.h"

using namespace QV::Analytics;
using namespace QV::Meta;

TEST_CASE("battles are counted by mode, and tutorials apart") {
  BattleAnalyticsData statistics;
  CHECK(statistics.firstBattleMissing());
  CHECK(statistics.GetAnalyticsBattles() == "[]");

  statistics.SetBattleEnd("Tutorial", 1, true);
  CHECK(statistics.tutorial().played == 1);
  // The tutorial is counted in its own entry but not in the total, so the player's first battle is
  // still to come.
  CHECK(statistics.firstBattleMissing());

  for (int place : {4, 1}) statistics.SetBattleEnd("Deathmatch", place, place == 1);
  for (int place : {1, 0, 0}) statistics.SetBattleEnd("Plunder", place, false);
  CHECK(statistics.GetTotalPlayedBattles() == 5);
  CHECK(statistics.GetTotalWins() == 1);
  CHECK(statistics.GetPlayerBattles("Payload") == 0);
  CHECK(statistics.GetAnalyticsBattles() == R"([{"Deathmatch" : 2}, {"Plunder" : 3}])");
  // Deathmatch: places 4 and 1 make 5 / 2 = 2.5. Plunder: 1, 0 and 0 make 1 / 3, cut to three
  // decimals.
  CHECK(statistics.GetAnalyticsAvargePlace() == R"([{"Deathmatch" : 2.5}, {"Plunder" : 0.333}])");
}

TEST_CASE("matchmaking asks what the player did in a mode, or in the others") {
  GameModesRaw modes;
  CHECK(modes.GetDefaultMMDifficulty() == -1);
  modes.modes = {{"A", {10, {1, -1, -1}}}, {"B", {11, {-1, 0}}}, {"C", {0, {}}}, {"survival", {20, {1}}}};
  CHECK(modes.GetDefaultMMDifficulty() == 8);
  // Losses are counted back from the end of the list: A ends with two -1, while the 0 at the end
  // of B breaks the row.
  CHECK(modes.GetLostInRow("A") == 2);
  CHECK(modes.GetLostInRow("B") == 0);
  CHECK(modes.GetLostInRow("C") == 0);
}

TEST_CASE("the player's record reads what the server sends") {
  DatabasePlayerData player;
  Corvane::Core::readJsonText(
      R"({"playerId": "7", "chb": true, "player": {"level": 3, "flg": 5}, "gameModes": {"A": {"mmv": 4}},
      "deviceData": {"deviceToken": "t"}, "battleAnalytics": {"ws": {"c": 5, "b": 7, "s": 2}, "gt": {"ba": 60}}})",
      player);
  CHECK(player.player.flag == 5);
  CHECK(player.deviceToken == "t");
  CHECK(player.gameModes.modes["A"].matchmakingValue == 4);
  WinStreakData& streak = player.battleAnalytics->winStreakData;
  // The streak was read as 5, with a best of 7 and 2 for the season. Three is below the best but
  // above the season's value, so only the latter rises.
  streak.SetCurrent(3);
  CHECK(streak.best == 7);
  CHECK(streak.season == 3);
}

TEST_CASE("of each fact about a player in the chat the newest word counts") {
  PlayerCache cache;
  auto hear = [&](int64_t timestamp, std::map<std::string, std::string> data) {
    Corvane::Core::CoreChatMessage message;
    message.author = "7";
    message.timestamp = timestamp;
    message.data = std::move(data);
    cache.UpdateFromChat(message);
  };
  hear(20, {{"name", "Anna"}, {"level", "5"}});
  // Older than the first message, so its name is ignored. Its flag is taken, because nothing newer
  // is known about that.
  hear(10, {{"name", "Old"}, {"flag", "3"}});
  // The newest message, but "abc" is no number: the level keeps both its value and its timestamp
  // of 20, while the name is replaced.
  hear(30, {{"level", "abc"}, {"name", "Anne"}});
  const PlayerInfo& anna = *cache.GetForPlayer("7");
  CHECK(anna.name.value == "Anne");
  CHECK(anna.playerLevel.value == 5);
  CHECK(anna.playerLevel.timestamp == 20);
  CHECK(anna.flag.value == 3);
  // No message has told a rank, so its timestamp is still 0.
  CHECK(anna.rank.timestamp == 0);
  CHECK(cache.GetForPlayer("8") == nullptr);
}
