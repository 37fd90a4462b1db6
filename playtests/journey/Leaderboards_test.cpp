// The leaderboards of the ranks, as the client keeps them.
#include <doctest/doctest.h>

#include "game/progression/TrophyManager.h"
#include "game/progression/ranks/LeaderboardCache.h"
#include "playtests/journey/HomeServices.h"

using namespace QV;

namespace {
struct Boards : HomeServices {
  // The base class has loaded the scene by now, so these services can be looked up here.
  Meta::LeaderboardCache& boards = service<Meta::LeaderboardCache>();
  Meta::TrophyManager& trophies = service<Meta::TrophyManager>();
  int asked = 0;
  Boards() {
    // The hook for faults serves as a counter here: it sees the id of each request, adds 1 for a
    // leaderboard and lets all of them pass unharmed.
    own->setFaults([this](const std::string& id) {
      asked += id == "trophyLeaderboard";
      return Fault{};
    });
  }
  void earn(int count) {
    CHECK(send<Server::DebugAddTrophiesAction>(count, "Sarah")->isSuccess());
    refresh();
  }
};
}  // namespace

TEST_CASE_FIXTURE(Boards, "the player is on the board of his rank, with the trophies that he has now") {
  earn(100);
  REQUIRE(trophies.rank() == 2);
  const std::string& id = player->data.playerId();
  // Asking whether a board is loading also requests it, but three looks make one request.
  for (int again = 0; again < 3; again++) CHECK(boards.isLoading(2));
  settle();
  CHECK(asked == 1);
  CHECK(boards.GetLeaderboardForRank(2)->placeOf(id) > 0);
  earn(45);
  CHECK(boards.GetLeaderboardForRank(2)->placeOf(id) > 0);
  const auto rows = boards.GetLeaderboardGuiData(2);
  // Places count from 1, and 0 means that he isn't on the board. His score is 100 + 45 = 145
  // without a new request.
  CHECK(rows[size_t(boards.GetLeaderboardForRank(2)->placeOf(id)) - 1].item.score == 145);
  CHECK(std::ranges::is_sorted(rows, std::greater(), [](const auto& row) { return row.item.score; }));
  earn(100);
  REQUIRE(trophies.rank() == 3);
  CHECK(boards.GetLeaderboardForRank(2)->placeOf(id) == 0);
  CHECK(asked == 1);
}

TEST_CASE_FIXTURE(Boards, "below the champions one sees who will be one at midnight") {
  earn(60000);
  boards.CacheIfNeeded(12);
  settle();
  // Caching board 12 fetches two boards, and board 13 is read below.
  CHECK(asked == 2);
  const auto challengers = boards.GetLeaderboardGuiData(12);
  CHECK(challengers[0].rankChange == true);
  CHECK_FALSE(challengers[1].rankChange);  // only the first player becomes a champion
  const auto champions = boards.GetLeaderboardGuiData(13);
  const auto places = size_t(trophies.GetChampionRankPlayersMax());
  REQUIRE(champions.size() == places + 1);
  CHECK(champions[places - 1].placement == 0);
  CHECK(champions[places].rankChange == false);
  CHECK(boards.GetPlayerChampionRank() == -1);
}

TEST_CASE_FIXTURE(Boards, "a board that didn't come is asked for by whoever looks next") {
  own->setFaults([](const std::string& id) {
    return id == "trophyLeaderboard" ? Fault{Fault::ResultCode, 4001} : Fault{};
  });
  CHECK(boards.isLoading(5));
  settle();
  own->setFaults({});
  // Each look may ask again, so the board arrives now that the fault is gone.
  CHECK(waitFor([this] { return !boards.isLoading(5); }));
}

TEST_CASE_FIXTURE(Boards, "the season's rewards are there once, though the server's answer was lost") {
  earn(100);
  // Skips 28 days, given in seconds, to end the season.
  own->skipTime(28 * 86400);
  refresh();
  REQUIRE(trophies.hasLastSeasonRankRewards());
  // Copied before the claim, after which they are no longer on offer.
  const auto rewards = trophies.lastSeasonRewards();
  const int gold = has(Server::Currency::Gold);
  // The claim reaches the server but its answer is cut off. ClaimRewards therefore returns false,
  // yet the gold must have grown exactly once.
  own->setFaults([](const std::string& id) { return Fault{id == "claimRank" ? Fault::CutAfter : Fault::None}; });
  CHECK_FALSE(await(trophies.ClaimRewards()));
  CHECK_FALSE(trophies.hasLastSeasonRankRewards());
  CHECK(has(Server::Currency::Gold) == gold + rewards.front().amount);
}
