#include <doctest/doctest.h>

#include "servers/gameserver/Days.h"
#include "servers/gameserver/Newcomer.h"

TEST_CASE_FIXTURE(Newcomer, "each rank has a board of people whom one can look at, the best first") {
  for (int rank : {0, 7, 12, 13}) {
    const json board = ask("trophyLeaderboard", {{"rank", std::to_string(rank)}})["leaderboard"]["items"];
    CHECK(board.size() >= 40);
    CHECK(std::ranges::is_sorted(board, std::greater(), [](const json& row) { return row["s"].get<int64_t>(); }));
    CHECK(ask("playerprofile", {{"playerId", board.back()["id"]}})["profile"]["rankSeason"] == rank);
  }
  CHECK(ask("trophyLeaderboard", {{"rank", "14"}})["id"] != 1);
}

TEST_CASE_FIXTURE(Newcomer, "a board is kept for some seconds, in which each sees himself as he is now") {
  auto earn = [this](int count) { ask("debugAddTrophy", {{"trophies", std::to_string(count)}, {"hero", "Sarah"}}); };
  auto scoresOf = [this](const std::string& player, const char* rank) {
    const json board = ask("trophyLeaderboard", {{"rank", rank}})["leaderboard"]["items"];
    CHECK(!board.empty());
    CHECK(std::ranges::is_sorted(board, std::greater(), [](const json& row) { return row["s"].get<int64_t>(); }));
    std::vector<int64_t> scores;
    for (const json& row : board)
      if (row["id"] == player) scores.push_back(row["s"]);
    return scores;
  };
  const std::string first = playerId;
  ask("getplayerdata");
  earn(100);
  CHECK(scoresOf(first, "2") == std::vector<int64_t>{100});
  earn(45);
  CHECK(scoresOf(first, "2") == std::vector<int64_t>{145});
  earn(100);
  CHECK(scoresOf(first, "2").empty());
  CHECK(scoresOf(first, "3") == std::vector<int64_t>{245});

  arrive();
  CHECK(scoresOf(first, "2") == std::vector<int64_t>{100});
  server.ahead += 10;
  CHECK(scoresOf(first, "2").empty());
  server.database().run("DELETE FROM players WHERE id = ?", {first});  // the player asked to be deleted
  server.ahead += 10;
  CHECK(scoresOf(first, "3").empty());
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
