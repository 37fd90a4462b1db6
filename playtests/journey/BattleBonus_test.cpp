// The bonus after a battle for watching a video, with the real server.
#include <doctest/doctest.h>

#include "game/progression/BattleBonusManager.h"
#include "game/requests/BattleRequests.h"
#include "game/requests/HeroRequests.h"
#include "playtests/journey/RealClient.h"

using namespace Corvane::Core;
using namespace QV;
using Offer = Meta::BattleBonusManager::Offer;

namespace {
// Plays the offers after battles through from start to end: battles are reported to the server, a
// download brings them to the client, and the bonus manager then offers a crate and after it
// bucks. Videos answers in place of an ad network, and isPatient decides whether its video counts
// as watched, so the same offer can be claimed in vain and then for real.
struct Videos : engine::Referable, ICoreAdProvider {
  bool isRewardedAdAvailable() const override { return true; }
  void CacheRewardedAdIfNeeded() override {}
  engine::Task<RewardAdEnd> ShowRewardAd(std::string) override { co_return RewardAdEnd{.success = isPatient}; }
  bool isInterstitialAdAvailable() const override { return false; }
  void CacheInterstitialAdIfNeeded() override {}
  engine::Task<InterstitialEnd> ShowInterstitial() override { co_return InterstitialEnd{}; }
  bool isPatient = false;
};
}  // namespace

TEST_CASE_FIXTURE(RealClient, "whoever watches a video gets a crate after some battles, else bucks") {
  module->headers.clear();
  // Declared before the container that it is bound to, so that it is destroyed after it.
  Videos videos;
  engine::Container services(&container());
  engine::Object& main = engine::Object::create("Main");
  services.bind(videos);
  services.bind(services.bindNew<Corvane::Core::Scene>(main));
  auto& player = services.bindNew<Meta::PlayerManager>(main);
  services.bindNew<Meta::AdsManager>(main);
  auto& bonus = services.bindNew<Meta::BattleBonusManager>(main);
  REQUIRE(waitFor([task = player.waitForPlayerData()] { return task.isDone(); }));
  CHECK(bonus.offer() == Offer::None);
  CHECK(send<Server::PickHeroServerAction>("Sarah", 0)->isSuccess());
  for (int i = 0; i < 5; i++) {
    Server::BattleEndServerAction::Battle battle;
    battle.place = 1;
    // Ids "0" to "4" keep the five reports apart as five battles.
    battle.battleId = std::to_string(i);
    battle.heroId = "Sarah";
    battle.analyticsName = battle.rewardSheet = "Deathmatch";
    CHECK(send<Server::BattleEndServerAction>(battle)->isSuccess());
  }
  auto refresh = [&] {
    auto task = player.RefreshPlayerDayaAsync();
    REQUIRE(waitFor([&] { return task.isDone(); }));
  };
  // The inner lambda has a name because its coroutine reads the captures through the lambda
  // object; called as a temporary, it would leave them dangling once the coroutine is suspended.
  auto claims = [&](Offer offer) {
    bool isClaimed = false;
    auto claim = [&]() -> engine::Task<> { isClaimed = co_await bonus.Claim(offer, true); };
    auto task = claim();
    REQUIRE(waitFor([&] { return task.isDone(); }));
    return isClaimed;
  };
  refresh();
  REQUIRE(bonus.offer() == Offer::Crate);
  bonus.reportShown();
  CHECK(bonus.offer() == Offer::Bucks);  // the next offer; the crate may still be opened
  CHECK_FALSE(claims(Offer::Crate));     // he didn't watch the video to its end
  videos.isPatient = true;
  // The failed claim has not used up the crate, nor has the move to the next offer.
  CHECK(claims(Offer::Crate));

  // Read after the crate was opened, so that nothing from the crate counts as part of the bonus.
  const int before = player.data.wallet.Get(Server::Currency::Bucks);
  CHECK(claims(Offer::Bucks));
  const int after = player.data.wallet.Get(Server::Currency::Bucks);
  CHECK(after == before + bonus.rewardOf(Offer::Bucks, true).amount);
  refresh();
  // Bucks that only the client had added would be gone after this download.
  CHECK(player.data.wallet.Get(Server::Currency::Bucks) == after);
}
