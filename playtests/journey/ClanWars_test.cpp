// The end of a clan's war, with the real game server.
#include <doctest/doctest.h>

#include "game/flow/events/FlowEvents.h"
#include "game/requests/BattleRequests.h"
#include "game/social/InboxManager.h"
#include "game/social/clans/ClanManager.h"
#include "playtests/journey/HomeServices.h"

using namespace QV;
using Server::Currency, Server::RewardType;

// Lets a clan earn points, skips several days with the player in the menu, and follows the war's
// result: a letter arrives, its reward is claimed, and the clan's data shows a new war. The clan's
// numbers are noted before the skip, as the checks at the end count from them.
TEST_CASE_FIXTURE(HomeServices, "a war that ended while nobody looked brings a letter with a reward, and a new war") {
  auto& clans = service<Meta::ClanManager>();
  auto& inbox = service<Meta::InboxManager>();
  give(RewardType::ClanFeature, 1, "");
  refresh();
  CHECK(await(clans.CreateClan("My own crew", "0-3", 1)));
  using Server::BattleEndServerAction;
  // Each battle needs its own id to count; three of them bring at least three points.
  for (const char* id : {"1", "2", "3"}) {
    const BattleEndServerAction::Battle battle{.place = 1, .eliminations = 2, .battleId = id, .heroId = "Sarah"};
    CHECK(send<BattleEndServerAction>(battle)->isSuccess());
  }
  refresh();
  const int war = clans.clanData()->clanWarId, division = clans.clanData()->division;
  CHECK(clans.clanData()->clanPoints >= 3);
  CHECK(clans.ownClanPoints() == clans.clanData()->clanPoints);

  publish(Events::GameFlowEnterMenu{});
  inbox.GetAllMessages();  // the server's answer tells the game when to ask for the war's result
  settle();
  constexpr int DAYS = 3;
  own->skipTime(DAYS * 86400);
  // The server's time was skipped above; the client's engine has to move on by as much for its own
  // timers to run out.
  engine->step(DAYS * 86400);
  // Returns null until the letter is there, so that waitFor can ask again and again.
  const auto letter = [&]() -> Meta::InboxManager::Letter {
    for (const auto& each : inbox.allMessages())
      if (each->title == "ID_ClanWarEnded") return each;
    return nullptr;
  };
  REQUIRE(waitFor([&] { return letter() != nullptr; }));
  const std::string before = player->data.wallet.GetAnalyticsJson();
  CHECK(await(inbox.ClaimMessageRewardsAsync(letter())));
  CHECK(player->data.wallet.GetAnalyticsJson() != before);
  await(clans.ForceRefreshClanDataAsync(false));
  // The war's number grows by one a day, here by three, yet the division changes by a single step.
  CHECK(clans.clanData()->clanWarId == war + DAYS);
  CHECK(clans.clanData()->division == division - 1);
  CHECK(clans.clanData()->clanPoints == 0);
  CHECK(clans.ownClanPoints() == 0);
}
