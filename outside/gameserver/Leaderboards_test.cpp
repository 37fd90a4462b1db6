#include <doctest/doctest.h>

#include "outside/gameserver/Days.h"
#include "outside/gameserver/Newcomer.h"

TEST_CASE_FIXTURE(Newcomer, "each rank has a board of people whom one can look at, the best first") {
  for (int rank : {0, 7, 12, 13}) {
    const json board = ask("trophyLeaderboard", {{"rank", std::to_string(rank)}})["leaderboard"]["items"];
    CHECK(board.size() >= 40);
    CHECK(std::ranges::is_sorted(board, std::greater(), [](const json& row) { return row["s"].get<int64_t>(); }));
    CHECK(ask("playerprofile", {{"playerId", board.back()["id"]}})["profile"]["rankSeason"] == rank);
  }
  CHECK(ask("trophyLeaderboard", {{"rank", "14"}})["id"] != 1);
}

TEST_CASE_FIXTURE(Newcomer, "champions are made and unmade at the season's midnight, and rewarded by their place") {
  auto trophies = [this] { return ask("getplayerdata")["playerData"]["trophies"]; };
  auto earn = [this](int count) { ask("debugAddTrophy", {{"trophies", std::to_string(count)}, {"hero", "Sarah"}}); };
  auto isFirstOf = [this](const char* rank) {
    return ask("trophyLeaderboard", {{"rank", rank}})["leaderboard"]["items"][0]["id"] == playerId;
  };
  server.ahead += SEASON - server.now() % SEASON + HOUR;
  trophies();
  earn(50000);
  CHECK(trophies()["rank"] == 12);
  CHECK(isFirstOf("12"));
  server.ahead += DAY;
  CHECK(trophies()["rank"] == 13);
  CHECK(trophies()["showRankUp"] == true);
  CHECK(isFirstOf("13"));
  CHECK_FALSE(isFirstOf("12"));

  earn(-40900);
  CHECK(trophies()["rank"] == 13);
  server.ahead += DAY;
  CHECK(trophies()["rank"] == 12);

  earn(40000);
  server.ahead += SEASON;
  CHECK(trophies()["lastRank"] == 13);
  CHECK(trophies()["lastPosition"] == 1);
  CHECK(trophies()["rankReward"] == liveContent("Season")["ranks"]["champ"][0]["r"]);
  CHECK(trophies()["rank"] < 12);
}
