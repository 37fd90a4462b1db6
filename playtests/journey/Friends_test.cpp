// Friends and letters as a player has them, on the real server. Ben, the other player, has no game: tests send his
// requests.
#include <doctest/doctest.h>

#include "game/flow/events/SocialEvents.h"
#include "game/requests/DebugRequests.h"
#include "playtests/journey/SocialSession.h"

using namespace QV::Server;
using enum Meta::FriendsManager::FriendState;

namespace {
struct Friends : SocialSession {
  Friends() {
    note<Events::FriendsChanged>([](const Events::FriendsChanged& change) {
      return std::string(change.friendListChanged ? "friends " : "") + (change.requestsChanged ? "requests " : "");
    });
    note<Events::PartyInvited>([](const Events::PartyInvited& party) { return "party " + party.partyCode + " "; });
    note<Events::InboxChangedEvent>([](const Events::InboxChangedEvent& change) {
      return change.onlyReaded ? "read " : change.added ? "letter " : change.removed ? "gone " : "";
    });
    connect();
    heard.clear();
  }
  const std::string& me() const { return player->data.playerId(); }
  int bucks() const { return player->data.wallet.Get(Currency::Bucks); }
};
}  // namespace

TEST_CASE_FIXTURE(Friends, "two players ask, accept and part, and each hears of it at once") {
  CHECK(await(friends->SendFriendRequestAsync(ben)));
  CHECK(friends->GetFriendStatus(ben) == Asked);
  CHECK(asBen<AcceptFriendAction>(me()) == 1);
  CHECK(hears("friends requests "));
  CHECK(friends->GetFriendStatus(ben) == Friend);
  REQUIRE(friends->GetFriends());
  CHECK(friends->onlineFriendsCount() == 1);
  CHECK(await(friends->SendFriendRequestAsync(ben)));  // succeeds, as they are friends already
  heard.clear();

  CHECK(asBen<CancelFriendshipAction>(me()) == 1);
  CHECK(hears("friends requests "));
  CHECK(friends->GetFriendStatus(ben) == None);

  CHECK(asBen<RequestFriendAction>(me()) == 1);
  CHECK(hears("friends requests "));
  CHECK(friends->GetFriendStatus(ben) == Haverequest);
  CHECK(await(friends->SendDenyFriendRequest(ben)));
  CHECK(friends->friendRequestsCount() == 0);
  CHECK(asBen<RequestFriendAction>(me()) == 1);
  CHECK(await(friends->SendFriendRequestAsync(ben)));  // both have asked, which makes them friends
  CHECK(friends->GetFriendStatus(ben) == Friend);
  await(player->RefreshPlayerDayaAsync());
  CHECK(friends->GetFriendStatus(ben) == Friend);
  CHECK(await(friends->SendCancelFriendship(ben)));
  CHECK(friends->totalFriendsCount() == 0);
}

TEST_CASE_FIXTURE(Friends, "an invitation brings the code of the party, for as long as it holds") {
  CHECK(await(friends->SendFriendRequestAsync(ben)));
  CHECK(asBen<AcceptFriendAction>(me()) == 1);
  REQUIRE(hears("friends requests "));
  heard.clear();
  CHECK(asBen<QV::Meta::PartyInviteAction>(me()) == 1);
  REQUIRE(waitFor([&] { return friends->GetPartyInvitingFriends().size() == 1; }));
  const std::string code = friends->GetPartyInvitingFriends()[0].partyCode;
  CHECK(hears("friends party " + code + " "));
  CHECK(code.size() == 6);
  CHECK_FALSE(ben.starts_with(code));  // the code is no part of his id, which anybody may know
  CHECK(asBen<QV::Meta::PartyInviteAction>(me()) == 1);
  for (int asked = 0; asked < 3; asked++) inbox->GetAllMessages();  // asks three times before the first answer comes
  CHECK(hears("friends party " + code + " "));
  CHECK(friends->GetPartyInvitingFriends().size() == 1);

  await(friends->PartyInvite(ben));
  Events::GameStatusChangedEvent party;
  for (bool isThere : {false, true}) {  // an invitation counts as answered once the two are together
    party.connectedPlayers = {{.playerId = ben, .isOnline = isThere}};
    container().get<EventAggregator>().Publish(party);
    CHECK(friends->GetPartyInvitingFriends().empty() == isThere);
    CHECK(friends->HaveSendInvite(ben) == !isThere);
  }
  CHECK(asBen<QV::Meta::PartyInviteAction>(me()) == 1);
  REQUIRE(waitFor([&] { return friends->GetPartyInvitingFriends().size() == 1; }));
  engine->step(400);
  CHECK(waitFor([&] { return friends->onlineFriendsCount() == 1; }));  // though Ben has sent nothing meanwhile
  engine->step(201);
  CHECK(friends->GetPartyInvitingFriends().empty());

  await(friends->PartyInvite(ben));
  CHECK(friends->HaveSendInvite(ben));
  engine->step(121);
  CHECK_FALSE(friends->HaveSendInvite(ben));
  await(friends->PartyInvite("nobody"));
  CHECK_FALSE(friends->HaveSendInvite("nobody"));
}

TEST_CASE_FIXTURE(Friends,
                  "whoever goes on with another account finds no invitations and no applicants of the former player") {
  CHECK(send<DebugAddRewardServerAction>(RewardType::ClanFeature, 1)->isSuccess());
  CHECK(asBen<DebugAddRewardServerAction>(RewardType::ClanFeature, 1) == 1);
  CHECK(send<DebugAddRewardServerAction>(RewardType::Currency, 900, "Gold")->isSuccess());
  finish(player->RefreshPlayerDayaAsync());
  REQUIRE(await(clans->CreateClan("Night Owls", "0-3", 4)));
  settle();
  CHECK(asBen<JoinClanRequestAction>(clans->localClanId()) == 1);
  CHECK(await(friends->SendFriendRequestAsync(ben)));
  settle();
  CHECK(asBen<AcceptFriendAction>(me()) == 1);
  settle();
  CHECK(asBen<QV::Meta::PartyInviteAction>(me()) == 1);
  REQUIRE(waitFor([&] { return friends->GetPartyInvitingFriends().size() == 1 && clans->joinRequests().size() == 1; }));
  await(friends->PartyInvite(ben));

  const std::string former = me();
  await(container().get<Authentication>().SignoutOfAllAccountsAsync());
  player->Relog();
  REQUIRE(waitFor([&] { return me() != former; }));
  settle();
  CHECK(friends->GetPartyInvitingFriends().empty());
  CHECK_FALSE(friends->HaveSendInvite(ben));
  CHECK(clans->joinRequests().empty());
}

TEST_CASE_FIXTURE(Friends, "what is known of friends grows old, and is asked for once") {
  engine->step(121);
  CHECK(friends->needRefreshFriends());
  CHECK(friends->GetFriends());  // returns the list, which isn't too old yet
  engine->step(200);
  int refreshes = 0;
  container().get<EventAggregator>().Subscribe<RefreshFriendsAction>(&*player, [&](auto&) { refreshes++; });
  CHECK(friends->onlineFriendsCount() == -1);
  CHECK_FALSE(friends->GetFriends());
  CHECK(waitFor([&] { return friends->GetFriends(); }));
  CHECK_FALSE(friends->RefreshFriendsIfNeeded(false));
  for (int i = 0; i < 50; i++) step();
  CHECK(refreshes <= 2);  // one request may have been under way before
}

TEST_CASE_FIXTURE(Friends, "a chat that opens just as it is closed asks for nothing: the session may be over") {
  connection->Disconnect();
  container().get<EventAggregator>().Publish(WebsocketSubscribedEvent{true});
  CHECK_FALSE(module->isAsked("getallmessages"));
}

TEST_CASE_FIXTURE(Friends, "a letter's reward is there once, also after a new download") {
  REQUIRE(inbox->allMessages().size() == 1);
  auto letter = inbox->allMessages()[0];
  CHECK_FALSE(inbox->canShowUnreadImportantMessage());  // letters open by themselves only after the first few battles
  CHECK(inbox->unreadMessagesOrRewardsAmountSlow() == 1);
  inbox->ReadMessage(*letter);
  CHECK(hears("read "));
  CHECK(inbox->unreadMessagesOrRewardsAmountSlow() == 1);
  const int before = bucks();
  CHECK(await(inbox->ClaimMessageRewardsAsync(letter)));
  CHECK(bucks() == before + 100);
  CHECK_FALSE(await(inbox->ClaimMessageRewardsAsync(letter)));
  CHECK(inbox->unreadMessagesOrRewardsAmountSlow() == 0);

  await(player->RefreshPlayerDayaAsync());
  REQUIRE(inbox->allMessages().size() == 1);
  CHECK(inbox->allMessages()[0] != letter);
  CHECK(inbox->unreadMessagesOrRewardsAmountSlow() == 0);
  CHECK(bucks() == before + 100);
  heard.clear();
  engine->step(3 * 86400 + 5);  // a letter is deleted three days after its gift was taken
  step();
  CHECK(inbox->allMessages().empty());
  const Events::InboxMessageArrived ofEvent{{.created = 5, .expiration = INT64_MAX, .messageId = "event"}};
  for (int again = 0; again < 2; again++) container().get<EventAggregator>().Publish(ofEvent);
  CHECK(inbox->allMessages().size() == 1);
}
