// Clans as a player has them, on the real server. No client runs for Ben, the other player: tests send his requests.
#include <doctest/doctest.h>

#include "game/flow/events/FlowEvents.h"
#include "game/requests/DebugRequests.h"
#include "playtests/journey/SocialSession.h"

using namespace QV::Server;
using Meta::ClanManager;

namespace {
// Runs the clan manager against the real server and compares three things: what it returns, which
// events it publishes, and what a new download says. The fixture writes each event down as a word
// in heard, and hears() checks those words. A typical test founds a clan with found(), lets the
// player or Ben act, waits for the words, and calls agrees(). Faults set on the server show what
// remains when a request is refused.
struct Clans : SocialSession {
  Clans() {
    // Each word ends with a space, so that several events can be checked as one text, with their
    // order and number, as in "changed changed ".
    note<ClanStateChanged>([](auto& change) { return change.isInClan ? "in " : "out "; });
    note<Events::ClanUpdated>([](auto&) { return "changed "; });
    note<Events::ClanRequestsChanged>([](auto&) { return "requests "; });
    note<RelogEvent>([](auto&) { return "relog "; });
    CHECK(send<DebugAddRewardServerAction>(RewardType::ClanFeature, 1)->isSuccess());
    CHECK(asBen<DebugAddRewardServerAction>(RewardType::ClanFeature, 1) == 1);
    CHECK(send<DebugAddRewardServerAction>(RewardType::Currency, 900, "Gold")->isSuccess());
    // The rewards were given on the server; the client must download them before a test can found
    // a clan.
    finish(player->RefreshPlayerDayaAsync());
    connect();
    // Drops what the setup itself has caused, so that each test starts with an empty record.
    heard.clear();
  }
  // Founds a clan, and is told from then on what happens in it.
  std::string found() {
    CHECK(await(clans->CreateClan("Night Owls", "0-3", 4)));
    // Without the channel, nothing that others do in the clan would be heard, so this waits until
    // it is online.
    REQUIRE(waitFor([&] { return connection->clanChannel && connection->clanChannel->isOnline; }));
    // The server sends this message back once it has subscribed the player to the clan's channel.
    CHECK(connection->clanChannel->SendMessage("Hello"));
    REQUIRE(waitFor([&] { return !connection->clanChannel->sendingInProgress; }));
    CHECK(hears("in "));
    return clans->localClanId();
  }
  // Checks that a new download brings just what the game knows already.
  void agrees() {
    // Returns copies, so the state from before the download stays intact when the clan's data is
    // replaced. Outside a clan there is no data, and the texts and the member count are empty and
    // 0.
    const auto known = [this] {
      const Meta::ClanDataRaw* clan = clans->clanData();
      return std::tuple(clans->localClanId(), clans->rank(), player->data.wallet.GetAnalyticsJson(),
                        clan ? clan->name + clan->topic + clan->ico : "", clan ? clan->memberCount : 0,
                        clans->playerClanData().requestCount);
    };
    const auto before = known();
    finish(player->RefreshPlayerDayaAsync());
    CHECK(before == known());
    // The download may publish events of its own, which must not count for the next step.
    heard.clear();
  }
};
}  // namespace

TEST_CASE_FIXTURE(Clans, "each deed in a clan is told once, and the server agrees with what is then known") {
  const std::string id = found();
  CHECK(clans->rank() == ClanManager::RANK_LEADER);
  agrees();

  CHECK(asBen<JoinClanServerAction>(id) == 1);
  CHECK(hears("changed "));
  agrees();
  const auto clan = await(clans->GetFullClanData());
  REQUIRE(clan);
  CHECK(clan->memberIds.size() == 2);
  // Loading the members is a change by itself, told once; the second call below finds them known
  // and publishes nothing.
  CHECK(hears("changed "));
  CHECK(await(clans->GetFullClanData())->memberIds == clan->memberIds);
  CHECK(heard.empty());  // the members were known already

  await(clans->ChangeRank(ben, ClanManager::RANK_OFFICER));
  CHECK(hears("changed "));
  CHECK(await(clans->GetRoleCount(ClanManager::RANK_OFFICER)) == 1);
  // Only what the next change of rank causes should be heard.
  heard.clear();
  await(clans->ChangeRank(ben, ClanManager::RANK_LEADER));
  CHECK(hears("changed "));
  // A clan has one leader: whoever hands the rank on becomes deputy.
  CHECK(clans->rank() == ClanManager::RANK_DEPUTY);
  agrees();
  CHECK(await(clans->ChangeTopic("Tonight at seven")));
  CHECK(hears("changed "));
  agrees();

  // Ben leads the clan by now, so it lives on without the player, and Ben can accept and remove
  // him below.
  await(clans->LeaveClan());
  CHECK(hears("out "));
  agrees();
  CHECK(await(clans->AskForJoin(id)));
  CHECK_FALSE(await(clans->AskForJoin(id)));  // he can't ask the same clan twice within a short time
  agrees();
  CHECK(asBen<AcceptJoinRequestAction>(player->data.playerId()) == 1);
  CHECK(hears("in "));
  agrees();
  CHECK(asBen<KickClanAction>(player->data.playerId()) == 1);
  CHECK(hears("out "));
  agrees();
}

TEST_CASE_FIXTURE(Clans, "a clan is paid for once, and not at all if its name is taken") {
  const auto gold = [this] { return player->data.wallet.Get(Currency::Gold); };
  const int before = gold();
  int downloads = 0;
  expect<PlayerDataRefresh>(downloads);
  // Only the founding is refused; other requests are answered as usual, so a download would go
  // through and be counted.
  own->setFaults([](const std::string& id) { return id == "createClan" ? Fault{Fault::ResultCode, 4133} : Fault{}; });
  CHECK_FALSE(await(clans->CreateClan("Night Owls", "0-3", 4)));
  CHECK(gold() == before);
  // Entering the menu and letting time pass gives a postponed download the chance to show itself.
  container().get<EventAggregator>().Publish(Events::GameFlowEnterMenu{});
  engine->step(5);
  settle();
  CHECK(downloads == 0);  // a download would close the window in which he tries another name

  own->setFaults({});
  // Both calls are made before either is awaited, like a double tap; the second must be refused
  // while the first is still under way.
  auto first = clans->CreateClan("Night Owls", "0-3", 4), second = clans->CreateClan("Night Owls", "0-3", 4);
  CHECK(await(first));
  CHECK_FALSE(await(second));
  CHECK(gold() == before - clans->createPriceGold());
  agrees();
}

TEST_CASE_FIXTURE(Clans, "those who lead a clan answer whoever wants to join it, and remove members") {
  // The argument is evaluated first, so the clan exists before Ben asks to join it.
  CHECK(asBen<JoinClanRequestAction>(found()) == 1);
  CHECK(hears("requests "));
  REQUIRE(clans->joinRequests().size() == 1);
  CHECK(clans->joinRequests()[0].playerId == ben);
  await(clans->AcceptRequest(ben));
  // The new count may come later than the answer to the request, hence the wait.
  CHECK(waitFor([&] { return clans->clanData()->memberCount == 2; }));
  CHECK(clans->joinRequests().empty());
  agrees();
  CHECK(await(clans->KickFromClan(ben)));
  CHECK(hears("changed "));
  CHECK(clans->clanData()->memberCount == 1);
  agrees();
}

TEST_CASE_FIXTURE(Clans, "whoever can't leave, or isn't answered, is still in his clan") {
  CHECK(asBen<JoinClanServerAction>(found()) == 1);
  await(clans->ChangeRank(ben, ClanManager::RANK_LEADER));
  // One change for Ben's joining and one for his new rank; both must be in before the faults are
  // set.
  CHECK(hears("changed changed "));
  // A cancelled error isn't handled any further, so the test sees what the clan manager does by
  // itself.
  container().get<EventAggregator>().GetEvent<ServerError>().Subscribe(
      &*player, [](const ServerError& error) { error.Cancel(); });
  own->setFaults([](const std::string& id) {
    return id == "leavealliance" ? Fault{Fault::ResultCode, 4506} : Fault{};
  });
  await(clans->LeaveClan());
  // The player may be out of the clan for a moment, until the refusal has been dealt with.
  CHECK(waitFor([&] { return clans->isInClan(); }));
  CHECK(clans->clanData()->name == "Night Owls");
  // Replaces the fault from above, so leaving would be possible again and only the refresh fails.
  own->setFaults([](const std::string& id) {
    return id == "refreshClanData" ? Fault{Fault::ResultCode, 4001} : Fault{};
  });
  await(clans->ForceRefreshClanDataAsync(false));
  // A failed refresh keeps the data known before instead of emptying it.
  CHECK(clans->clanData()->name == "Night Owls");
}

TEST_CASE_FIXTURE(Clans, "what the server doesn't answer is asked again by itself") {
  found();
  container().get<EventAggregator>().GetEvent<ServerError>().Subscribe(
      &*player, [](const ServerError& error) { error.Cancel(); });
  int asked = 0;
  // Refuses each request, but counts only the two in question; the comparison adds 0 or 1.
  own->setFaults([&](const std::string& id) {
    asked += id == "refreshClanData" || id == "getallmessages";
    return Fault{Fault::ResultCode, 9999};  // too busy; most other codes make the player log in anew
  });
  await(clans->ForceRefreshClanDataAsync(false));
  inbox->GetAllMessages();
  // Both must have been asked once and refused before time moves on, or a late first try could
  // pass for a second one.
  REQUIRE(waitFor([&] { return asked == 2 && !module->isProcessing(); }));
  settle();
  container().get<EventAggregator>().Publish(Events::GameFlowEnterMenu{});
  // Long enough for the wait before a new try to run out. Two requests were counted before, so at
  // least 4 means two more.
  engine->step(302);
  CHECK(waitFor([&] { return asked >= 4; }));
}

TEST_CASE_FIXTURE(Clans, "a clan's levels bring room, frames and signs") {
  using enum Gui::Clan::ClanEmblemIconPart;
  found();
  const std::vector<Meta::ClanLevelReward>& rewards = clans->levelRewards();
  // Index 0 belongs to level 1, the level of a new clan.
  CHECK(rewards[0].value == clans->clanData()->maxMembers);
  CHECK(clans->GetNextSlotsUnlockLevel() > 1);
  CHECK(clans->GetMaxClanPossibleMemberSlots() > rewards[0].value);
  // Here -1 means that no level is needed, while INT_MAX below means that no level opens the sign.
  CHECK(clans->IsEmblemUnlocked(Frame, 0).lockLevel == -1);
  const auto locked = clans->IsEmblemUnlocked(Frame, 4);
  CHECK_FALSE(locked.isUnlocked);
  CHECK(locked.lockLevel == 2);
  CHECK(clans->IsEmblemUnlocked(Icon, 999).lockLevel == INT_MAX);
  CHECK(clans->topicChangeCost() == 0);
  // The first change is free and the next one costs. Recruitment has a price of its own, which a
  // changed topic leaves at 0.
  CHECK(await(clans->ChangeTopic("Hello")));
  CHECK(clans->topicChangeCost() > 0);
  CHECK(clans->recruitmentChangeCost() == 0);
  // Values outside the table, -1 as well as 99, give 1, the same as the lowest result here, while
  // 13 gives 6.
  CHECK(clans->GetMaxCpFromBattleInfoBox(-1) == 1);
  CHECK(clans->GetMaxCpFromBattleInfoBox(13) == 6);
  CHECK(clans->GetMaxCpFromBattleInfoBox(99) == 1);
}
