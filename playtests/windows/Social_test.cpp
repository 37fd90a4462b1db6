// Friends, invitations and letters, by touches.
#include <doctest/doctest.h>

#include "engine/interface/TextField.h"
#include "game/flow/events/FlowEvents.h"
#include "game/flow/events/PartyEvents.h"
#include "game/flow/events/SocialEvents.h"
#include "game/flow/player/BattleAnalyticsData.h"
#include "game/flow/player/DatabasePlayerData.h"
#include "game/requests/SocialRequests.h"
#include "game/social/FriendsManager.h"
#include "game/social/InboxManager.h"
#include "playtests/windows/HomeRun.h"

using namespace QV;
using Corvane::Core::NumberFormatting;
using Meta::FriendsManager;

namespace {
// The player's own side is played mostly by touches on real windows, while askAs() lets somebody
// else act on the server in between.
struct Social : HomeRun {
  template <class Action> void askAs(const std::string& name) {
    const std::string other = registered(name)->serverResult->token;
    // While this header is in place, requests go out under the other player's token. It has to be
    // taken off again, or the player's own requests would follow under the wrong name. It also
    // refers to the local `other`, so it mustn't outlive this method. CHECK carries on after a
    // failure, so the header is removed then too.
    module->headers.push_back([&] { return Corvane::Core::TextMap::Entry("token", other); });
    CHECK(send<Action>(player->data.playerId())->isSuccess());
    module->headers.pop_back();
  }
  // Searches all scenes for an active object and reads its label. "none" makes a check fail with a
  // readable value when nothing is found; an object that is found has to have a Label.
  std::string textOf(std::string_view path) {
    for (auto* scene : engine->scenes.all())
      if (auto* found = scene->find(path, engine::Search::ActiveOnly)) return found->get<engine::Label>()->text();
    return "none";
  }
};
}  // namespace

TEST_CASE_FIXTURE(Social, "whoever asks for friendship waits among the requests, and is a friend at a touch") {
  askAs<Server::RequestFriendAction>("ben");
  // Ben's request was made on the server, so the list is fetched anew before the screen opens.
  service<FriendsManager>().ForceRefreshFriends();
  publish(Events::OpenSocial{Events::SocialTab::Friends});
  REQUIRE(waitToSee("SocialScreen/Tabs/Friends/RequestsBadge"));
  // Somebody who only asks isn't a friend yet, so the list still counts as empty.
  CHECK(isSeen("SocialScreen/NoFriends"));
  run.wait(0.5);
  run.tap("SocialScreen/Tabs/Friends/Requests");
  REQUIRE(waitToSee("FriendRequestsDialog/Row/Accept"));
  run.wait(0.5);
  run.tap("FriendRequestsDialog/Row/Accept");
  CHECK(waitToSee("FriendRequestsDialog/NoRequests"));
  CHECK_FALSE(isSeen("FriendRequestsDialog/Row"));
  run.key(engine::Key::Back);
  CHECK(waitToSee("SocialScreen/Friends/Friend"));
  // Only the part before the slash is compared, which leaves the limit on friends free to change.
  CHECK(textOf("SocialScreen/Subtitle").starts_with("1/"));
}

TEST_CASE_FIXTURE(Social, "whoever looks at his friends sees who has come since, and asks only when he stays to look") {
  auto& friends = service<FriendsManager>();
  askAs<Server::RequestFriendAction>("ben");
  friends.ForceRefreshFriends();
  REQUIRE(waitFor([&] { return friends.friendRequestsCount() == 1; }));
  CHECK(await(friends.SendAcceptFriendRequest(friends.GetFriendRequests()[0].playerId)));
  // Ben's own request above would still count as a sign of life. Twice the valid time makes that
  // old, so that he starts out offline.
  skipTime(2 * FriendsManager::DATA_VALID_TIME);
  refresh();
  CHECK(friends.onlineFriendsCount() == 0);
  askAs<Server::GetPlayerProfileAction>("ben");  // any request of Ben's shows that he is online
  // doctest runs the test once for each subcase. This one returns early, and the empty one after
  // it gives the remaining code a run of its own; without it, that code would never be reached.
  SUBCASE("also in the window that leads to them") {
    menu->open("InviteDialog");
    REQUIRE(waitToSee("InviteDialog/Online"));
    untilReplied();
    CHECK(textOf("InviteDialog/Online") == "1 online");
    return;
  }
  SUBCASE("") {}
  // Counted from here on, so the refreshes of the preparation above don't matter.
  int asked = 0;
  container().get<Corvane::Core::EventAggregator>().Subscribe<Server::RefreshFriendsAction>(module,
                                                                                            [&](auto&) { asked++; });
  publish(Events::OpenSocial{Events::SocialTab::Friends});
  REQUIRE(waitToSee("SocialScreen/Tabs/Friends/Subtitle"));
  run.wait(1);
  untilReplied();
  CHECK(textOf("SocialScreen/Tabs/Friends/OnlineCount") == "1 online");
  CHECK(asked == 1);
  CHECK(textOf("SocialScreen/Friends/Friend/Status") == "Online");
  (void)friends.PartyInvite(friends.GetFriends()->at(0).playerId);
  // Ten touches, 0.2 seconds apart, switch tabs for about two seconds. Even turns go to Events and
  // odd ones to Friends, so the last (i = 9) ends on Friends. No stay is long enough to ask the
  // server; only the second of waiting afterwards brings request number two.
  for (int i = 0; i < 10; i++) {
    run.tap(i % 2 ? "SocialScreen/TabButtons/Friends" : "SocialScreen/TabButtons/Events");
    run.wait(0.2);
  }
  CHECK(asked == 1);
  run.wait(1);
  untilReplied();
  CHECK(asked == 2);
  CHECK(textOf("SocialScreen/Friends/Friend/Status") == "Online · Invitation sent");
}

TEST_CASE_FIXTURE(Social, "an invitation leads to the place where its code is entered") {
  publish(Events::PartyInvited{"Ben", "abc123"});
  REQUIRE(waitToSee("SocialPopup/Join"));
  run.wait(0.5);
  run.tap("SocialPopup/Join");
  REQUIRE(waitToSee("JoinEnterCodeDialog"));
  CHECK_FALSE(isSeen("SocialPopup"));
  // The code from the invitation is already filled in, so the player needn't type it.
  CHECK(menu->Get("JoinEnterCodeDialog")->object().all<engine::TextField>().front()->text() == "abc123");

  Events::GameStatusChangedEvent party;  // meanwhile, a friend has joined the player's own party
  party.state = Events::TeamCreatingState::WaitingTillAllReady;
  publish(party);
  CHECK(waitToSee("JoinEnterCodeDialog", false));
}

TEST_CASE_FIXTURE(Social, "the player reads who has left his party, but not whom he himself has sent away") {
  Events::GameStatusChangedEvent party;
  party.connectedPlayers = {{.playerId = "ben", .name = "Ben", .isOnline = true}};
  // Being sent away comes first and has to stay silent; then the same departure without it has to
  // be told.
  for (bool wasSentAway : {true, false}) {
    publish(party);
    REQUIRE(waitToSee("SocialPopup"));
    // Lets the news that Ben joined disappear. Otherwise it would be mistaken for the news that he
    // left.
    run.wait(5);
    CHECK_FALSE(isSeen("SocialPopup"));
    publish(Events::TeamPlayerDisconenctedEvent{"ben", {}, wasSentAway});
    // Empties the party, so that Ben joins anew in the next pass.
    publish(Events::GameStatusChangedEvent{});
    run.wait(0.5);
    CHECK(isSeen("SocialPopup") == !wasSentAway);
  }
  run.wait(5);
  // Ada belongs to the party but is offline (`isOnline` is false), so no popup says that she joined.
  party.connectedPlayers = {{.playerId = "ada", .name = "Ada"}};
  publish(party);
  run.wait(0.5);
  CHECK_FALSE(isSeen("SocialPopup"));
  // The event carries only the id. The name "Ada" that the popup shows has to come from the party
  // published before.
  publish(Events::TeamPlayerDisconenctedEvent{"ada"});
  REQUIRE(waitToSee("SocialPopup"));
  CHECK(textOf("SocialPopup/UpperText") == "Ada");
}

TEST_CASE_FIXTURE(Social, "whoever comes back from a battle of the party hasn't joined it anew") {
  Events::GameStatusChangedEvent party;
  // The id changes along with the flag, so the second party has a member whom the first didn't
  // have. Only `isReturning` then decides between the two texts.
  for (const bool isReturning : {false, true}) {
    party.connectedPlayers = {
        {.playerId = isReturning ? "ben" : "ada", .name = "Ben", .isOnline = true, .isReturning = isReturning}};
    publish(party);
    REQUIRE(waitToSee("SocialPopup"));
    CHECK(textOf("SocialPopup/LowerText") == (isReturning ? "is back" : "joined your party"));
  }
}

TEST_CASE_FIXTURE(Social, "a letter's gift is there once, also after a new download") {
  auto& inbox = service<Meta::InboxManager>();
  // Reads the wallet anew at each call, which lets the same check serve before the claim, after it
  // and after the download.
  const auto bucks = [&] { return player->data.wallet.Get(Server::Currency::Bucks); };
  const int before = bucks();
  REQUIRE(inbox.unreadMessagesOrRewardsAmountSlow() == 1);
  publish(Events::OpenInbox{});
  REQUIRE(waitToSee("InboxDialog/Messages/Row"));
  run.wait(0.5);
  run.tap("InboxDialog/Messages/Row");
  REQUIRE(waitToSee("InboxDialog/Content/Claim"));
  CHECK_FALSE(isSeen("InboxDialog/List"));
  run.tap("InboxDialog/Content/Claim");
  REQUIRE(waitToSee("RewardDialog"));
  const int after = bucks();
  CHECK(after > before);
  CHECK(inbox.unreadMessagesOrRewardsAmountSlow() == 0);

  // Replaces the player's data with the server's. A gift that was booked twice, or only on this
  // side, would change the sum here.
  await(player->RefreshPlayerDayaAsync());
  CHECK(bucks() == after);
  // With an id, the inbox opens that letter directly. "Done" has taken the place of "Claim", so
  // the gift can't be fetched again.
  publish(Events::OpenInbox{inbox.allMessages().front()->messageId});
  CHECK(waitToSee("InboxDialog/Content/Done"));
  CHECK_FALSE(isSeen("InboxDialog/Content/Claim"));
}

TEST_CASE_FIXTURE(Social, "a letter bears the date that its reader's own calendar showed") {
  constexpr int DAY = Server::ServerTime::DAY;
  const auto letter = service<Meta::InboxManager>().allMessages().front();
  // The clock is shifted by a whole day, so the reader's date differs from the UTC one at whatever
  // hour the letter was written: one created on the 10th has to bear the 9th. A shift of a few
  // hours would show this only near midnight. The next midnight is a day away, so that no day ends
  // during the test.
  player->serverTime.Load({.timestamp = letter->created, .utcOffset = -DAY, .nextMidnight = letter->created + DAY});
  publish(Events::OpenInbox{letter->messageId});
  REQUIRE(waitToSee("InboxDialog/Content/From"));
  run.wait(1);
  CHECK(textOf("InboxDialog/Content/From").ends_with(NumberFormatting::FormatDate(letter->created - DAY)));
}

TEST_CASE_FIXTURE(Social, "the first letter opens by itself after two battles, once") {
  auto& inbox = service<Meta::InboxManager>();
  menu->open("MainScreen");
  // A reference into the player's own data, so the assignments below count as battles at once.
  auto& played = player->data.battleAnalytics().gameModsData["Deathmatch"].played;
  played = 1;
  CHECK_FALSE(inbox.isDue());
  played = 2;
  CHECK(inbox.isDue());
  publish(Events::GameFlowEnterMenu{});
  REQUIRE(waitToSee("InboxDialog/Content/Claim"));
  // Two battles are still on record. Having been opened is what keeps the letter from being due
  // again.
  CHECK_FALSE(inbox.isDue());
}
