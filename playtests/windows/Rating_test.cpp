// Once a player has won enough battles, he is asked whether he likes the game.
#include <doctest/doctest.h>

#include "framework/device/StoreRating.h"
#include "framework/device/URLOpener.h"
#include "game/flow/player/BattleAnalyticsData.h"
#include "game/match/control/SimEventHandler.h"
#include "game/rating/RateUsManager.h"
#include "playtests/windows/HomeRun.h"

using namespace QV;
using Meta::RateUsManager;

namespace {
struct Ratings : HomeRun {
  RateUsManager& rating = service<RateUsManager>();
  // Replaces the whole record of the mode, so the number is a total and not an addition. As many
  // battles are played as won.
  void setWins(int wins) { player->data.battleAnalytics().gameModsData["Deathmatch"] = {.wins = wins, .played = wins}; }
};
}  // namespace

TEST_CASE_FIXTURE(Ratings, "the question comes after more and more wins, and never again to whoever has rated") {
  // One player goes through the rows in order, and each answer changes what the next row expects.
  // After Cancel at 5 wins, 19 are too few and 20 enough; after Deny, he is asked at 60; after
  // Rate, not even at 600.
  struct {
    int wins;
    bool isDue;
    RateUsManager::RateRestult answer;
  } const WAY[] = {{4, false, {}},
                   {5, true, RateUsManager::RateRestult::Cancel},
                   {19, false, {}},
                   {20, true, RateUsManager::RateRestult::Deny},
                   {60, true, RateUsManager::RateRestult::Rate},
                   {600, false, {}}};
  for (const auto& [wins, isDue, answer] : WAY) {
    CAPTURE(wins);
    setWins(wins);
    CHECK(rating.canShowAfterBattle() == isDue);
    if (isDue) rating.DoRateUsDialogResult(answer);
  }
}

TEST_CASE_FIXTURE(Ratings, "the dialog answers once, also by the cross") {
  publish(Events::OpenRateUs{});
  REQUIRE(waitToSee("RateUsDialog"));
  CHECK(run.tap("RateUsDialog/Window/Close"));
  CHECK(waitToSee("RateUsDialog", false));
  // Closing by the cross counts as having been asked, but not as a rating.
  CHECK(player->data.rateData().showCount == 1);
  CHECK_FALSE(player->data.rateData().rated);
}

TEST_CASE_FIXTURE(Ratings, "whoever likes the game rates it over the game, or on the store's page if that can't be") {
  std::string opened;
  // The replacement only notes the page, and it refers to a local variable, so the former function
  // has to be put back before the test ends.
  const auto former = std::exchange(Corvane::Core::URLOpener::browser().OpenWebPage, [&](auto& page, auto&) {
    opened += page + " ";
    return false;
  });
  auto& review = Corvane::Core::StoreRating::review();
  for (const bool isThere : {true, false}) {
    // The coroutine reads isThere from the lambda itself, so the lambda has to stay in review
    // until its task is done.
    review = [isThere]() -> engine::Task<bool> { co_return isThere; };
    rating.DoRateUsDialogResult(RateUsManager::RateRestult::Rate);
    // The true case must come first: it leaves the text empty, so the second round finds one page
    // and no more.
    CHECK(opened == (isThere ? "" : "https://example.org/store "));
  }
  review = nullptr;
  Corvane::Core::URLOpener::browser().OpenWebPage = former;
}
