/*
 * Plays two registered players, anna and ben, and checks the numeric answers to their requests
 * about friends, messages and clans. Each case starts with a fresh fixture, which registers both
 * and keeps their tokens; a request goes out under the token that was set last. An answer of 1
 * means that the request was carried out, numbers from 4001 up are refusals. The steps of a case
 * build on each other, so their order matters.
 */
#include <doctest/doctest.h>

#include "game/requests/SocialRequests.h"
#include "outside/gameserver/TestClient.h"
#include "outside/gameserver/TestFeatures.h"

using namespace Corvane::Core;
using namespace QV::Server;
using QV::Meta::PartyInviteAction;

namespace {
struct Players : TestClient {
  std::map<std::string, std::string> ids, tokens;
  Features features;
  Players() {
    for (std::string name : {"anna", "ben"}) {
      auto registered = send<QvRegisterOrLoginAction>("secret", name + ".proof", name, "English", "base");
      ids[name] = registered->serverResult->hashedId, tokens[name] = registered->serverResult->token;
    }
    // Several cases provoke refusals on purpose, so ServerError is cancelled for the whole
    // fixture; the cases look at the answer's number themselves.
    Project::current().container().get<EventAggregator>().GetEvent<ServerError>().Subscribe([](const ServerError& error) { error.Cancel(); });
  }
  // Switches to the player's token, sends the request and returns the answer's number. The token
  // stays set afterwards, so a plain send() that follows still speaks for the same player.
  template <class T, class... Arguments> int as(const std::string& name, Arguments&&... arguments) {
    token = tokens[name];
    return int(send<T>(arguments...)->dataBaseResultObject()->id);
  }
  std::string inbox(const std::string& name) {
    token = tokens[name];
    send(std::make_shared<GetAllMessagesAction>(features, features, features, true, true));
    return features.since();
  }
};
}  // namespace

// Accepting without a request gives 4192. Once anna has asked, ben's own request is refused with
// 4194, and he has to accept hers. Her cancelling ends the friendship for him too.
TEST_CASE_FIXTURE(Players, "players become friends, invite each other, and part") {
  CHECK(as<AcceptFriendAction>("ben", ids["anna"]) == 4192);
  CHECK(as<RequestFriendAction>("anna", ids["ben"]) == 1);
  CHECK(inbox("ben") == "no friends requests ");
  CHECK(as<RequestFriendAction>("ben", ids["anna"]) == 4194);
  CHECK(as<AcceptFriendAction>("ben", ids["anna"]) == 1);
  CHECK(inbox("anna") == "friends no requests ");
  CHECK(as<PartyInviteAction>("anna", ids["ben"]) == 1);
  CHECK(inbox("ben") == "delete 1 party friends no requests ");
  CHECK(as<DeleteMessageAction>("ben", "1") == 1);
  CHECK(as<CancelFriendshipAction>("anna", ids["ben"]) == 1);
  CHECK(inbox("ben") == "no friends no requests ");
}

TEST_CASE_FIXTURE(Players, "signals among the messages are consumed, and those of later versions left alone") {
  GetAllMessagesAction poll(features, features, features, false, false);
  // The reply is fed in by hand, without a server. A type may be a number or a name: "ClanKicked"
  // and 1 are acted on and deleted, while messages a and c leave no trace.
  poll.OnResponse(R"({"id": 1, "inbox": {"messages": [{"type": 0, "messageId": "a"}, {"type": "ClanKicked", "messageId": "b"}, {"type": 6, "messageId": "c"}, {"type": 1, "messageId": "d"}]}})");
  CHECK(poll.isSuccess());
  CHECK(features.since() == "delete b kicked delete d joined ");
}

TEST_CASE_FIXTURE(Players, "a clan has a leader, members, and rules about who may what") {
  CHECK(as<CreateClanServerAction>("anna", 100, "0-3", 1, "Crew") == 1);
  CHECK(as<CreateClanServerAction>("anna", 100, "0-3", 1, "Crew") == 4500);
  token = tokens["ben"];
  auto found = send<SearchAllianceServerAction>("cre", std::nullopt, -1, 1);
  REQUIRE(found->serverResult->alliances.size() == 1);
  std::string clan = found->serverResult->alliances[0].text;
  // The hit is JSON text, and the id is cut from between its quotes. In {"id":"42"} the key starts
  // at 1, the value at 1 + 6 = 7, and the closing quote stands at 9, so the length is 9 - 1 - 6 =
  // 2.
  std::string id = clan.substr(clan.find("\"id\":\"") + 6, clan.find('"', clan.find("\"id\":\"") + 6) - clan.find("\"id\":\"") - 6);

  CHECK(as<JoinClanRequestAction>("ben", id) == 1);
  CHECK(as<AcceptJoinRequestAction>("anna", ids["ben"]) == 1);
  CHECK(inbox("ben") == "delete 1 accepted no friends no requests ");
  token = tokens["ben"];
  CHECK(send<GetFullClanDataAction>(id, true)->serverResult->members.size() == 2);
  // Ben may not kick the leader as a plain member, nor after his promotion to rank 2, nor may he
  // lower her rank: each gives 4506.
  CHECK(as<KickClanAction>("ben", ids["anna"]) == 4506);
  CHECK(as<UpdateAlliancePlayerRankServerAction>("anna", ids["ben"], 2) == 1);
  CHECK(as<KickClanAction>("ben", ids["anna"]) == 4506);
  CHECK(as<UpdateAlliancePlayerRankServerAction>("ben", ids["anna"], 0) == 4506);
  // The leader can't walk out while ben is a member (4511). Once he is kicked, his own refresh
  // finds no clan (4504), and after the dissolution the id leads nowhere (4507).
  CHECK(as<LeaveAllianceServerAction>("anna") == 4511);
  CHECK(as<KickClanAction>("anna", ids["ben"]) == 1);
  CHECK(as<RefreshClanDataAction>("ben") == 4504);
  CHECK(as<DissoluteAllianceServerAction>("anna", id) == 1);
  CHECK(as<GetFullClanDataAction>("anna", id, true) == 4507);
}

TEST_CASE_FIXTURE(Players, "the general requests of clans do what the game's own do") {
  token = tokens["anna"];
  auto founded = send<CreateAllianceServerAction>(CreateAllianceServerAction::Wish{.softPrice = 100, .icon = "bear", .name = "Bears", .tag = "B"});
  REQUIRE(founded->isSuccess());
  std::string id = founded->serverResult->alliance.as<AllianceDataRaw>().id;
  CHECK(as<ClaimAllianceLevelRewardsServerAction>("anna", id, 1) == 1);
  CHECK(as<ClaimAllianceLevelRewardsServerAction>("anna", id, 1) == 4001);
  CHECK(as<AllianceAutoJoinConfigurationServerAction>("anna", false, true) == 1);
  // After the setting above, ben can't join directly; he has to ask, and anna lets him in.
  CHECK(as<JoinAllianceServerAction>("ben", id) == 4508);

  CHECK(as<RequestJoinAllianceServerAction>("ben", id, "Bears") == 1);
  token = tokens["anna"];
  CHECK(send<GetAllianceJoinRequestsServerAction>(id)->serverResult->allianceJoinRequests.at(0).as<JoinAllianceRequestDataRaw>().playerId == ids["ben"]);
  CHECK(as<AddPlayerToAllianceServerAction>("anna", ids["ben"], id, true) == 1);
  auto members = send<GetAllianceAndMembersServerAction>(id)->serverResult;
  CHECK(members->allianceMembers.size() == 2);
  CHECK(members->alliance.as<AllianceDataRaw>().memberCount == 2);
  token = tokens["ben"];
  CHECK(send<GetAllianceDataServerAction>()->serverResult->playerData.as<AlliancePlayerDataRaw>().rank == 0);
  CHECK(send<GetAllianceDataServerActionOld>()->serverResult->alliance.as<AllianceDataRaw>().name == "Bears");
  CHECK(as<AllianceEmblemChangeServerAction>("ben", "wolf", "bear") == 4506);
  CHECK(as<AllianceCountryChangeServerAction>("anna", "de", "") == 1);
  CHECK(as<AllianceAutoKickConfigurationServerAction>("anna", true, false, 0, 30) == 1);
  CHECK(as<UpdateAllianceRecruitmentMessageServerAction>("anna", "Join us", 0) == 1);
  CHECK(as<AllianceNameAndTagChangeServerAction>("anna", 10, std::nullopt, std::nullopt, "BB", "B") == 1);
  // This rename is refused, so the check below still finds "Bears" and no name change, while the
  // new recruitment message counts as one change.
  CHECK(as<UpdateAllianceNameServerAction>("anna", 100000, "Wolves", "Bears") == 4001);
  // Ben is a member by now. Declining him still answers 1 but doesn't put him out, as the kick at
  // the end succeeds.
  CHECK(as<DeclineJoinAllianceRequestServerAction>("anna", ids["ben"], id) == 1);
  auto own = send<GetAllianceDataServerAction>()->serverResult->alliance.as<AllianceDataRaw>();
  CHECK((own.name == "Bears" && own.nameChanges == 0 && own.recruitMessage == "Join us" && own.recruitMessageChanges == 1));
  CHECK_FALSE(send<UpdateAllianceParametersServerAction>(JsonPart{"{}"}, JsonPart{"{}"})->isSuccess());  // there is nothing to ask for
  CHECK(as<KickPlayerFromAllianceServerAction>("anna", ids["ben"], id) == 1);
  CHECK(as<GetAllianceDataServerAction>("ben") == 4504);
}
