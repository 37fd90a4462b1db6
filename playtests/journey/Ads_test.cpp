// The advertisement that comes by itself after some battles, with the real game server.
#include <doctest/doctest.h>

#include "game/progression/AdsManager.h"
#include "game/requests/BattleRequests.h"
#include "playtests/journey/HomeServices.h"

using namespace Corvane::Core;
using namespace QV;
using Server::RewardType;

namespace {
struct Viewer : HomeServices {
  // Reports a battle to the server under a new id and then downloads the record, so that `ads`
  // decides by what the server knows.
  void play() {
    auto end = std::make_shared<Server::BattleEndServerAction>(Server::BattleEndServerAction::Battle{
        .place = 3, .battleId = std::to_string(++battles), .analyticsName = "Deathmatch", .heroId = "Sarah"});
    await(container().get<ServerModule>().LoadRequest(end));
    refresh();
    wait(0.1);
  }
  bool seesOne() {  // shows an advertisement if one is due, as the menu does
    if (!ads.needShowAdAfterBattle()) return false;
    await(ads.ShowInterstitial());
    settle();
    return true;
  }
  Meta::AdsManager& ads = service<Meta::AdsManager>();
  int battles = 0;
};
}  // namespace

TEST_CASE_FIXTURE(Viewer, "an advertisement comes after 20 battles, and the next one after four more and 15 minutes") {
  std::vector<int> after;
  constexpr int A_WHILE = 16 * 60;  // seconds
  for (int i = 0; i < 30; i++) {
    play();
    // This follows the 27th battle, whose download is already over. Four battles have passed since
    // the 20th, but the time counts only with the next download, hence 28 in the list below.
    if (i == 26) own->skipTime(A_WHILE);
    if (seesOne()) after.push_back(battles);
  }
  CHECK(after == std::vector<int>{20, 28});
  refresh();
  CHECK_FALSE(ads.needShowAdAfterBattle());  // the server remembers the last advertisement
  // Battles 29 and 30 came after the last advertisement; these four bring enough of them, and the
  // skipped 16 minutes exceed the required 15.
  for (int i = 0; i < 4; i++) play();
  own->skipTime(A_WHILE);
  refresh();
  CHECK(ads.needShowAdAfterBattle());
  ads.SetNoAdsPurchased();
  CHECK_FALSE(ads.needShowAdAfterBattle());
  CHECK_FALSE(ads.battleInterstitialAllowed());
}

TEST_CASE_FIXTURE(Viewer, "whoever has bought his way out of advertisements gets his rewards at once") {
  int shown = 0, rewarded = 0;
  bus().GetEvent<Events::ShowAd>().Subscribe(&*player, [&](auto&) { shown++; });
  bus().GetEvent<Events::AdRewardEvent>().Subscribe(&*player, [&](auto&) { rewarded++; });
  settle();
  CHECK(await(ads.ShowRewardedAd("shop")));
  CHECK(shown == 1);
  // From here on the reward comes without a show: `shown` stays at 1 while `rewarded` goes from 1
  // to 2.
  player->data.AddReward({.type = RewardType::SkipRewardedAd, .amount = 1}, false);
  CHECK(await(ads.ShowRewardedAd("shop")));
  CHECK(shown == 1);
  CHECK(rewarded == 2);
}
