// Friends and letters as a player has them, on the real server. Ben, the other player, is there only by his requests.
#include <doctest/doctest.h>

#include "framework/accounts/AuthReconnectManager.h"
#include "game/heroes/BoostersManager.h"
#include "game/looks/PlayerCustomizationInventory.h"
#include "game/progression/TrophyManager.h"
#include "game/requests/ConnectionManager.h"
#include "game/requests/PlayerDataRequest.h"
#include "game/requests/SocialRequests.h"
#include "game/social/ChatSession.h"
#include "game/social/FriendsManager.h"
#include "game/social/InboxManager.h"
#include "game/social/clans/ClanManager.h"
#include "outside/journey/RealClient.h"

using namespace Corvane::Core;
using namespace QV;
using namespace QV::Server;
using Meta::FriendsManager;
using enum FriendsManager::FriendState;

namespace {
struct Friends : RealClient {
  Friends() {
    auto registered = this->registered("ben");
    ben = registered->serverResult->hashedId;
    benToken = registered->serverResult->token;
    module->headers.clear();  // those of PlayerManager count
    services.emplace(&container());
    engine::Object& main = engine::Object::create("Main");
    services->bind(services->bindNew<Corvane::Core::Scene>(main));
    services->bindNew<AuthReconnectManager>(main);
    player = services->bindNew<Meta::PlayerManager>(main);
    services->bindNew<Meta::SeasonManager>(main);
    services->bindNew<Meta::TrophyManager>(main);
    services->bindNew<Meta::WeaponAttachmentsManager>(main);
    services->bindNew<Meta::LegendsManager>(main);
    services->bindNew<Meta::BoostersManager>(main);
    services->bindNew<Meta::PlayerCustomizationInventory>(main);
    services->bindNew<Meta::PlayerProfileCache>(main);
    services->bindNew<Meta::ClanManager>(main);
    friends = services->bindNew<FriendsManager>(main);
    inbox = services->bindNew<Meta::InboxManager>(main);
    services->bindNew<ChatSession>(main);
    connection = services->bindNew<ConnectionManager>(main);
    auto& events = container().get<EventAggregator>();
    events.Subscribe<Events::FriendsChanged>(&*player, [this](const Events::FriendsChanged& change) {
      heard += change.friendListChanged ? "friends " : "";
      heard += change.requestsChanged ? "requests " : "";
    });
    events.Subscribe<Events::PartyInvited>(
        &*player, [this](const Events::PartyInvited& party) { heard += "party " + party.partyCode + " "; });
    events.Subscribe<Events::InboxChangedEvent>(&*player, [this](const Events::InboxChangedEvent& change) {
      heard += change.onlyReaded ? "read " : change.added ? "letter " : change.removed ? "gone " : "";
    });
    REQUIRE(waitFor([task = player->waitForPlayerData()] { return task.isDone(); }));
    connection->Connect();
    REQUIRE(waitFor([&] { return connection->globalChat && connection->globalChat->isConnected(); }));
    for (int i = 0; i < 50; i++) step();
    heard.clear();
  }
  ~Friends() { services.reset(); }

  bool hears(const std::string& expected) {
    CAPTURE(expected);
    const bool isHeard = waitFor([&] { return heard.size() >= expected.size(); }, 4000);
    CHECK(heard == expected);
    heard.clear();
    return isHeard;
  }
  template <class T, class... Arguments> int asBen(Arguments&&... arguments) {
    module->headers.push_back([this] { return TextMap::Entry("token", benToken); });
    auto action = send<T>(arguments...);
    module->headers.pop_back();
    return int(action->dataBaseResultObject()->id);
  }
  const std::string& me() const { return player->data.playerId(); }
  int bucks() const { return player->data.wallet.Get(Currency::Bucks); }

  std::string ben, benToken, heard;
  std::optional<engine::Container> services;
  engine::Ref<Meta::PlayerManager> player;
  engine::Ref<FriendsManager> friends;
  engine::Ref<Meta::InboxManager> inbox;
  engine::Ref<ConnectionManager> connection;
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
  CHECK(await(friends->SendFriendRequestAsync(ben)));  // he is one already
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
  CHECK(await(friends->SendFriendRequestAsync(ben)));  // both want it: that is a yes
  CHECK(friends->GetFriendStatus(ben) == Friend);
  await(player->RefreshPlayerDayaAsync());
  CHECK(friends->GetFriendStatus(ben) == Friend);
  CHECK(await(friends->SendCancelFriendship(ben)));
  CHECK(friends->totalFriendsCount() == 0);
}

TEST_CASE_FIXTURE(Friends, "an invitation brings the code of the party, for as long as it holds") {
  CHECK(asBen<QV::Meta::PartyInviteAction>(me()) == 1);
  CHECK(hears("party " + ben.substr(0, 6) + " "));
  CHECK(friends->GetPartyInvitingFriends().size() == 1);
  engine->step(601);
  CHECK(friends->GetPartyInvitingFriends().empty());

  friends->PartyInvite(ben);
  CHECK(friends->HaveSendInvite(ben));
  engine->step(121);
  CHECK_FALSE(friends->HaveSendInvite(ben));
}

TEST_CASE_FIXTURE(Friends, "what is known of friends grows old, and is asked for once") {
  engine->step(121);
  CHECK(friends->needRefreshFriends());
  CHECK(friends->GetFriends());  // still good enough
  engine->step(200);
  int refreshes = 0;
  container().get<EventAggregator>().Subscribe<RefreshFriendsAction>(&*player, [&](auto&) { refreshes++; });
  CHECK(friends->onlineFriendsCount() == -1);
  CHECK_FALSE(friends->GetFriends());
  CHECK(waitFor([&] { return friends->GetFriends(); }));
  CHECK_FALSE(friends->RefreshFriendsIfNeeded(false));
  for (int i = 0; i < 50; i++) step();
  CHECK(refreshes <= 2);  // one may have been on its way before
}

TEST_CASE_FIXTURE(Friends, "a letter's reward is there once, also after a new download") {
  REQUIRE(inbox->allMessages().size() == 1);
  auto letter = inbox->allMessages()[0];
  CHECK_FALSE(inbox->canShowUnreadImportantMessage());  // first he plays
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
  engine->step(3 * 86400 + 5);  // it is empty
  step();
  CHECK(inbox->allMessages().empty());
  inbox->AddMessage({.created = 5, .expiration = INT64_MAX, .messageId = "event"});
  inbox->AddMessage({.created = 5, .expiration = INT64_MAX, .messageId = "event"});
  CHECK(inbox->allMessages().size() == 1);
}
