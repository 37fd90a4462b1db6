/*
 * Plays out friendships, parties and clans between several players with the game's own request
 * classes, and checks the code that the server gives for each step. The fixture keeps an id and a
 * token for every name, and one client speaks for all of them by changing its token before it
 * sends. What a poll of the inbox sets off is written down by Features as a line of words, which
 * the tests compare. Within a test the steps depend on their order, because friendships, ranks,
 * daily counts and the server's clock stay as the step before left them. The last test takes the
 * general clan requests from a table and also compares the fields that each one sends.
 */
#include <doctest/doctest.h>

#include "framework/tables/TablesModule.h"
#include "game/requests/BattleRequests.h"
#include "game/requests/DebugRequests.h"
#include "game/requests/HeroRequests.h"
#include "game/requests/PlayerDataRequest.h"
#include "game/requests/SocialRequests.h"
#include "servers/gameserver/TestClient.h"
#include "servers/gameserver/TestFeatures.h"
#include "tools/json/json.h"

using namespace Corvane::Core;
using namespace QV::Server;
using QV::Meta::PartyInviteAction;

namespace {
// Anna and Ben exist in every test and may both join clans. Further players are added by welcome()
// or begin(). Other players are named to the server by ids, while tokens tell it who is speaking.
struct Players : TestClient {
  std::map<std::string, std::string> ids, tokens;
  Features features;
  Players() {
    for (const char* name : {"anna", "ben"}) welcome(name);
    // Many steps below are meant to be refused, so each ServerError is cancelled here.
    Project::current().container().get<EventAggregator>().GetEvent<ServerError>().Subscribe(
        [](const ServerError& error) { error.Cancel(); });
  }
  // Somebody new, who has come far enough for a clan.
  void welcome(const std::string& name) {
    begin(name);
    CHECK(as<DebugAddRewardServerAction>(name, RewardType::ClanFeature, 1) == 1);
  }
  // Registers a player and stops there: until he gets ClanFeature, clan requests are refused for
  // him with 4499.
  void begin(const std::string& name) {
    auto registered = this->registered(name);
    ids[name] = registered->serverResult->hashedId;
    tokens[name] = registered->serverResult->token;
  }
  // Sends a request as the named player and returns the code of the answer, 1 for success. The
  // token stays in place afterwards, so a plain send() that follows still speaks for the same
  // player.
  template <class T, class... Arguments> int as(const std::string& name, Arguments&&... arguments) {
    token = tokens[name];
    return int(send<T>(arguments...)->dataBaseResultObject()->id);
  }
  // Counts the friends in the player's data download, a second way to the list besides the inbox.
  // It shows that both sides of a friendship are stored and removed.
  size_t friendsInDownload(const std::string& name) {
    struct Friends : DataAccessObject<Friends, JsonPart> {
      size_t count() const { return nlohmann::json::parse(m_RawData.text).size(); }
    } friends;
    token = tokens[name];
    engine::Container& container = Project::current().container();
    auto download = std::make_shared<QV::Meta::GetQuasarVolleyDataServerAction>(container.get<TablesModule>(),
                                                                                container.get<LocalizationModule>());
    // The part must be asked for before the request is sent, since the answer fills the object
    // that is named here.
    download->AddData<JsonPart>(friends, "friends");
    CHECK(send(download)->isSuccess());
    return friends.count();
  }
  // Polls the messages and returns what they set off since the last look. With both flags true the
  // text also tells of friends and friend requests; the polls with false leave those words out.
  std::string inbox(const std::string& name) {
    token = tokens[name];
    send(std::make_shared<GetAllMessagesAction>(features, features, features, true, true));
    return features.since();
  }
};
}  // namespace

TEST_CASE_FIXTURE(Players, "players become friends, invite each other, and part") {
  // Nobody has asked Ben yet, so there is nothing that he could accept.
  CHECK(as<AcceptFriendAction>("ben", ids["anna"]) == 4192);
  CHECK(as<RequestFriendAction>("anna", ids["ben"]) == 1);
  CHECK(inbox("ben") == "no friends requests ");
  // Anna's request is waiting already, so Ben can't ask her in turn: he has to accept.
  CHECK(as<RequestFriendAction>("ben", ids["anna"]) == 4194);
  CHECK(as<AcceptFriendAction>("ben", ids["anna"]) == 1);
  CHECK(inbox("anna") == "friends no requests ");
  CHECK(as<PartyInviteAction>("anna", ids["ben"]) == 1);
  CHECK(inbox("ben") == "delete 1 party friends no requests ");
  // The word "delete" in the inbox is what the client wants done. This request does it, and so the
  // last inbox() of the test doesn't bring the invitation again.
  CHECK(as<DeleteMessageAction>("ben", "1") == 1);
  CHECK(friendsInDownload("ben") == 1);
  // Anna ends the friendship, and it must vanish from Ben's list too.
  CHECK(as<CancelFriendshipAction>("anna", ids["ben"]) == 1);
  CHECK(friendsInDownload("ben") == 0);
  CHECK(inbox("ben") == "no friends no requests ");
}

TEST_CASE_FIXTURE(Players, "signals among the messages are consumed, and those of later versions left alone") {
  // This poll isn't sent. It gets a made-up answer, so that it can hold messages which the server
  // wouldn't produce here.
  GetAllMessagesAction poll(features, features, features, false, false);
  poll.OnResponse(
      R"({"id": 1, "inbox": {"messages": [{"type": 0, "messageId": "a"}, {"type": "ClanKicked", "messageId": "b"}, {"type": 6, "messageId": "c"}, {"type": 1, "messageId": "d"}]}})");
  CHECK(poll.isSuccess());
  // Message b has its type as a name and d as a number, and both are understood, deleted and
  // passed on. Messages a and c leave no trace, not even a deletion.
  CHECK(features.since() == "delete b kicked delete d joined ");
}

TEST_CASE_FIXTURE(Players, "a party is joined by its leader's code, unless he is in a battle") {
  token = tokens["anna"];
  std::string code = send<GenerateTeamCodeAction>()->serverResult->teamCode;
  // Ben joins by the same code each time, so a change in the result comes from what Anna is doing.
  auto join = [&] { return as<JoinTeamAction>("ben", code, Pings{}); };
  CHECK(join() == 1);
  // Nobody joins his own party.
  CHECK(as<JoinTeamAction>("anna", code, Pings{}) == 4092);
  // Looking for a battle is enough to keep others out; no battle has to have started.
  CHECK(as<BeforeBattleServerAction>("anna", "Deathmatch", 0) == 1);
  CHECK(join() == 4310);
  CHECK(as<DisconectedFromBattleAction>("anna") == 1);
  CHECK(join() == 1);
  CHECK(as<PickHeroServerAction>("anna", "Sarah", 0) == 1);
  // Anna looks for a battle, finds it or not, and two minutes pass. A search without a result no
  // longer holds her after that time, but a battle that began does.
  const auto fight = [&](bool isFound) {
    CHECK(as<BeforeBattleServerAction>("anna", "Deathmatch", 0) == 1);
    if (isFound) CHECK(as<BattleStartServerAction>("anna", "battle", "Deathmatch", "Sarah", 0, Pings{}) == 1);
    server->skipTime(120);
  };
  fight(false);  // the search found nobody
  CHECK(join() == 1);
  fight(true);
  CHECK(join() == 4310);
  server->skipTime(480);  // 600 seconds with the 120 in fight(): Anna's battle counts as over
  CHECK(join() == 1);
  // Anna hears only of the last join(), by message 4: such messages expire after 15 seconds.
  CHECK(inbox("anna") == "delete 4 joined no friends no requests ");
  server->skipTime(16);
  CHECK(inbox("anna") == "no friends no requests ");
  // Another battle, now to be ended by what Anna does instead of by time.
  fight(true);
  CHECK(join() == 4310);
  CHECK(as<GenerateTeamCodeAction>("anna") == 1);  // Anna asks for a code, so she is in the menu: her battle is over
  CHECK(join() == 1);
}

TEST_CASE_FIXTURE(Players, "a clan has a leader, members, and rules about who may what") {
  CHECK(as<CreateClanServerAction>("anna", 300, "0-3", 1, "Crews") == 1);
  // Anna is in a clan now, so she can't found a second one.
  CHECK(as<CreateClanServerAction>("anna", 300, "0-3", 1, "Crews") == 4500);
  token = tokens["ben"];
  // Part of the name in small letters is enough to find "Crews".
  auto found = send<SearchAllianceServerAction>("cre", std::nullopt, -1, 1);
  REQUIRE(found->serverResult->alliances.size() == 1);
  std::string clan = found->serverResult->alliances[0].text;
  // Cuts the id out of the raw JSON: 6 is the length of the key with its quotes, colon and opening
  // quote, and the text runs up to the next quote.
  std::string id =
      clan.substr(clan.find("\"id\":\"") + 6, clan.find('"', clan.find("\"id\":\"") + 6) - clan.find("\"id\":\"") - 6);

  CHECK(as<JoinClanRequestAction>("ben", id) == 1);
  // A player who was away is told of the request when he loads his messages.
  for (const auto& [name, mayAnswer] : {std::pair("anna", true), std::pair("ben", false)}) {
    token = tokens[name];
    const auto news = send(std::make_shared<GetAllMessagesAction>(features, features, features, false, false));
    // The leader sees Ben's request. Ben himself, who isn't in the clan, doesn't.
    CHECK((news->serverResult->clanRequests.text.find(ids["ben"]) != std::string::npos) == mayAnswer);
  }
  CHECK(as<AcceptJoinRequestAction>("anna", ids["ben"]) == 1);
  CHECK(inbox("ben") == "delete 1 accepted no friends no requests ");
  token = tokens["ben"];
  CHECK(send<GetFullClanDataAction>(id, true)->serverResult->members.size() == 2);
  CHECK(as<KickClanAction>("ben", ids["anna"]) == 4506);
  // Ben becomes a deputy, and the next step shows that even so he can't throw out the leader.
  CHECK(as<UpdateAlliancePlayerRankServerAction>("anna", ids["ben"], 2) == 1);
  CHECK(as<KickClanAction>("ben", ids["anna"]) == 4506);
  // Both offer a price of 0. Anna's change is the free one, so Ben's is refused with 4512 although
  // his rank is high enough.
  for (const auto& [name, result] :
       {std::pair("anna", 1), std::pair("ben", 4512)})  // only the day's first change of the topic is free
    CHECK(as<UpdateClanBaseAction>(name, *UpdateClanBaseAction::ChangeTopic(name, 0)) == result);
  CHECK(as<UpdateAlliancePlayerRankServerAction>("ben", ids["anna"], 0) == 4506);
  // A leader can't leave while another member remains.
  CHECK(as<LeaveAllianceServerAction>("anna") == 4511);
  for (const int result : {1, 4512})  // somebody else may have removed him already
    CHECK(as<KickClanAction>("anna", ids["ben"]) == result);
  CHECK(as<RefreshClanDataAction>("ben") == 1);  // tells him that he is in no clan
  // With Ben gone the clan can be dissolved. Its data can't be fetched afterwards, even by its
  // former leader.
  CHECK(as<DissoluteAllianceServerAction>("anna", id) == 1);
  CHECK(as<GetFullClanDataAction>("anna", id, true) == 4507);
}

TEST_CASE_FIXTURE(Players, "a clan has the name, the emblem and the price that the rules allow") {
  struct Row {
    int cost;
    const char *ico, *name;
    int result;
  };
  // Each refused row spoils one thing, so its code can be traced to one rule. A wrong price or
  // name gives 4001, and an emblem gives 4501 or 4502, depending on which of its two numbers is at
  // fault; an emblem with a single number gives 4501. The good row must come last: once Anna has a
  // clan, each further attempt would bring 4500.
  for (const Row& row : std::initializer_list<Row>{{10, "0-3", "Night Owls", 4001},
                                                   {300, "0-3", "Owl", 4001},
                                                   {300, "0-3", " Night", 4001},
                                                   {300, "0-3", "Night _ Owls", 4001},
                                                   {300, "0-3", "<size=900>x", 4001},
                                                   {300, "0-3", "Night Owls of the North", 4001},
                                                   {300, "4-3", "Night Owls", 4501},
                                                   {300, "0", "Night Owls", 4501},
                                                   {300, "0-17", "Night Owls", 4502},
                                                   {300, "0-3", "Über Eulen", 1}}) {
    // All rows share one check, so a failure has to name the row.
    CAPTURE(row.name);
    CAPTURE(row.ico);
    CHECK(as<CreateClanServerAction>("anna", row.cost, row.ico, 1, row.name) == row.result);
  }
  // The name is taken even in other letter case, and that holds for the umlaut too, not just for
  // plain letters.
  CHECK(as<CreateClanServerAction>("ben", 300, "0-3", 1, "über eulen") == 4133);
  CHECK(as<UpdateClanBaseAction>("anna", *UpdateClanBaseAction::ChangeFlag(-77)) == 4001);
  // The topic that is too long comes first. It is refused and so doesn't use up the day's free
  // change, which the one of exactly 100 letters needs.
  for (const auto& [length, result] : {std::pair(101, 4001), std::pair(100, 1)})
    CHECK(as<UpdateClanBaseAction>("anna", *UpdateClanBaseAction::ChangeTopic(std::string(length, 'a'), 0)) == result);
}

TEST_CASE_FIXTURE(Players, "nobody is in a clan before clans are open to him") {
  CHECK(as<CreateClanServerAction>("anna", 300, "0-3", 1, "Night Owls") == 1);
  token = tokens["anna"];
  const std::string id = send<RefreshClanDataAction>()->serverResult->alliance.as<AllianceDataRaw>().id;
  // begin() instead of welcome(): Cleo has no access to clans yet.
  begin("cleo");
  // All three ways into a clan are closed to her: joining, asking and founding. The clan is open
  // and the price is right, so the missing feature is the reason.
  CHECK(as<JoinClanServerAction>("cleo", id) == 4499);
  CHECK(as<JoinClanRequestAction>("cleo", id) == 4499);
  CHECK(as<CreateClanServerAction>("cleo", 300, "0-3", 1, "Day Owls") == 4499);
  CHECK(as<DebugAddRewardServerAction>("cleo", RewardType::ClanFeature, 1) == 1);
  // The same request as before, now accepted: the feature was all that was lacking.
  CHECK(as<JoinClanServerAction>("cleo", id) == 1);
}

TEST_CASE_FIXTURE(Players, "a clan is found by its name, however many have it in theirs") {
  constexpr size_t MOST = 20;  // clans in an answer
  CHECK(as<CreateClanServerAction>("anna", 300, "0-3", 1, "Night Owls") == 1);
  // Players must ask to join this clan. A search usually lists such clans last, after open ones like those below.
  CHECK(as<AllianceAutoJoinConfigurationServerAction>("anna", false, true) == 1);
  // These names hold the searched one as well, so with Anna's there are 21 matches for 20 places.
  // One must be left out, and it mustn't be hers.
  for (size_t i = 0; i < MOST; i++) {
    const std::string number = std::to_string(i);
    welcome("leader" + number);
    CHECK(as<CreateClanServerAction>("leader" + number, 300, "0-3", 1, "Night Owls " + number) == 1);
  }
  // Letter case and spaces at the ends don't keep a name from counting as the exact one.
  for (const char* name : {"Night Owls", "night owls ", " Night Owls"}) {
    CAPTURE(name);
    const auto found = send<SearchAllianceServerAction>(name, std::nullopt, -1, 1)->serverResult->alliances;
    // Stops the test if the list is shorter, since the next line reads its first entry.
    REQUIRE(found.size() == MOST);
    CHECK(found[0].as<AllianceDataRaw>().name == "Night Owls");
  }
}

TEST_CASE_FIXTURE(Players, "ranks are given up to one's own, there are only some of each, and one player leads") {
  CHECK(as<CreateClanServerAction>("anna", 300, "0-3", 1, "Night Owls") == 1);
  token = tokens["anna"];
  const std::string id = send<RefreshClanDataAction>()->serverResult->alliance.as<AllianceDataRaw>().id;
  for (const char* name : {"cleo", "dan", "eve"}) welcome(name);
  // Joins the clan at once, without a request, which a new clan allows.
  for (std::string name : {"ben", "cleo", "dan", "eve"}) CHECK(as<JoinClanServerAction>(name, id) == 1);
  // Ranks go from 0 for a member through 1 for an officer and 2 for a deputy to 3 for the leader.
  const auto change = [&](const char* who, const char* whom, int rank) {
    return as<UpdateAlliancePlayerRankServerAction>(who, ids[whom], rank);
  };
  CHECK(change("ben", "cleo", 1) == 4506);  // a member can't change ranks
  CHECK(change("anna", "ben", 1) == 1);
  CHECK(change("ben", "cleo", 1) == 1);  // an officer makes officers
  // An officer can't give a rank above his own.
  CHECK(change("ben", "dan", 2) == 4513);
  // Cleo is an officer like Ben by now, and he can't lower somebody of his own rank.
  CHECK(change("ben", "cleo", 0) == 4506);
  CHECK(change("anna", "cleo", 2) == 1);
  CHECK(change("anna", "dan", 2) == 1);
  CHECK(change("anna", "eve", 2) == 4514);  // a clan has at most two deputies
  CHECK(change("anna", "ben", 3) == 4514);  // anna, the former leader, would be the third deputy
  // Possible where Ben's promotion was not: Dan gives up his place as deputy, and Anna takes it,
  // so there are still two.
  CHECK(change("anna", "dan", 3) == 1);
  // Dan leads now and can lower Anna, who led before.
  CHECK(change("dan", "anna", 1) == 1);
  CHECK(as<LeaveAllianceServerAction>("dan") == 4511);
  // The lead has passed on, so leaving is open to Anna, while Dan has just been refused.
  CHECK(as<LeaveAllianceServerAction>("anna") == 1);
}

TEST_CASE_FIXTURE(Players, "a clan is asked once a day, and some clans a day") {
  std::vector<std::string> clans;
  // Six clans, one more than a player may ask in a day.
  for (int i = 0; i < 6; i++) {
    const std::string name = "leader" + std::to_string(i);
    welcome(name);
    CHECK(as<CreateClanServerAction>(name, 300, "0-3", 1, "Night Owls " + std::to_string(i)) == 1);
    // The token is still that of the leader who has just founded the clan, so this reads his own
    // clan.
    clans.push_back(send<RefreshClanDataAction>()->serverResult->alliance.as<AllianceDataRaw>().id);
  }
  CHECK(as<JoinClanRequestAction>("ben", clans[0]) == 1);
  // A second request to the same clan is refused and doesn't count towards the day's number: the
  // four that follow are still accepted, which makes five.
  CHECK(as<JoinClanRequestAction>("ben", clans[0]) == 4516);
  for (int i = 1; i < 5; i++) CHECK(as<JoinClanRequestAction>("ben", clans[size_t(i)]) == 1);
  // The sixth clan is refused because of the number, with a code other than that for asking the
  // same clan twice.
  CHECK(as<JoinClanRequestAction>("ben", clans[5]) == 4515);
  CHECK(as<AcceptJoinRequestAction>("leader0", ids["ben"]) == 1);
  CHECK(as<AcceptJoinRequestAction>("leader1", ids["ben"]) == 4517);  // he has joined the other clan
}

TEST_CASE_FIXTURE(Players, "the general requests of clans do what the game's own do") {
  token = tokens["anna"];
  CreateAllianceServerAction::Wish wish{.softPrice = 100, .icon = "bear", .name = "Bears", .tag = "B"};
  // The price is 300 in the hard currency. An offer in the soft one is refused, and Anna stays
  // free to found the clan below.
  CHECK_FALSE(send<CreateAllianceServerAction>(wish)->isSuccess());  // founding a clan has another price
  wish.softPrice = 0;
  wish.hardPrice = 300;
  auto founded = send<CreateAllianceServerAction>(wish);
  REQUIRE(founded->isSuccess());
  std::string id = founded->serverResult->alliance.as<AllianceDataRaw>().id, ben = ids["ben"];

  // One request: who sends it, the text that it must consist of, the expected code and, where
  // given, what the clan's record must contain afterwards. The effect is looked for as plain text,
  // so it depends on the order of the fields in the record.
  struct Row {
    const char* player;
    std::shared_ptr<ServerAction> action;
    std::string sent;
    int result = 1;
    const char* effect = "";  // a piece of the clan's record after the request
  };
  // Ids differ from run to run, so they are replaced by fixed words before the comparison.
  auto named = [&](std::string text) {
    for (const auto& [what, name] : {std::pair(id, "CLAN"), std::pair(ben, "BEN")})
      for (size_t at = text.find(what); at != text.npos; at = text.find(what)) text.replace(at, what.size(), name);
    return text;
  };
  // Keeps each action's own type behind the shared base pointer, which the casts at the end of the
  // loop need.
  auto make = []<class Action>(Action action) { return std::make_shared<Action>(std::move(action)); };
  // The rows build on each other. Anna closes the clan, and Ben is refused with 4508; she opens it
  // with a threshold of 5, and he is refused with 4509. So he asks, she lets him in, and
  // memberCount is 2. After she removes him, asking again on the same day gives 4516, accepting
  // him without an open request gives 4517, and leaving a clan that he isn't in gives 4504. The
  // level's reward is claimed twice, and the second claim fails. Dissolving the clan has to be
  // last.
  for (const Row& row : std::initializer_list<Row>{
           {"anna", make(AllianceAutoJoinConfigurationServerAction(false, true, 5, 0)),
            "changeallianceautojoin newValue=False oldValue=True newThreshold=5 oldThreshold=0", 1,
            R"("autoJoin":false,"autoJoinThreshold":5)"},
           {"ben", make(JoinAllianceServerAction(id)), "joinalliance allianceId=CLAN", 4508},
           {"anna", make(AllianceAutoJoinConfigurationServerAction(true, false)),
            "changeallianceautojoin newValue=True oldValue=False", 1, R"("autoJoin":true,"autoJoinThreshold":5)"},
           {"ben", make(JoinAllianceServerAction(id)), "joinalliance allianceId=CLAN", 4509},
           {"anna", make(RequestJoinAllianceServerAction(id, "Bears")), "requestjoinalliance allianceId=CLAN", 4500},
           {"ben", make(RequestJoinAllianceServerAction(id, "Bears")), "requestjoinalliance allianceId=CLAN"},
           {"anna", make(GetAllianceJoinRequestsServerAction(id)), "getalliancejoinrequests allianceId=CLAN"},
           {"anna", make(AddPlayerToAllianceServerAction(ben, id, true)),
            "addplayertoalliance playerId=BEN allianceId=CLAN isJoinRequest=True", 1, R"("memberCount":2)"},
           {"anna", make(GetAllianceAndMembersServerAction(id)),
            "getallianceandmembers allianceId=CLAN isLimited=True"},
           {"ben", make(GetAllianceDataServerAction()), "getallianceandplayerdata"},
           {"ben", make(GetAllianceDataServerActionOld()), "getallianceandplayer"},
           {"ben", make(AllianceEmblemChangeServerAction("wolf", "bear")),
            "changeallianceemblem newValue=wolf oldValue=bear", 4506, R"("icon":"bear")"},
           {"anna", make(AllianceEmblemChangeServerAction("wolf", "bear")),
            "changeallianceemblem newValue=wolf oldValue=bear", 1, R"("icon":"wolf")"},
           {"anna",
            make(
                UpdateAllianceParametersServerAction(JsonPart{R"({"country": ""})"}, JsonPart{R"({"country": "cz"})"})),
            "changealliancecountry newValue=cz oldValue=", 1, R"("country":"cz")"},
           {"anna", make(AllianceCountryChangeServerAction("de", "cz")),
            "changealliancecountry newValue=de oldValue=cz", 1, R"("country":"de")"},
           {"anna", make(AllianceAutoKickConfigurationServerAction(true, false, 0, 30)),
            "changeallianceautokick newValue=True oldValue=False oldDays=0 newDays=30", 1,
            R"("autoKick":true,"autoKickDays":30)"},
           {"anna", make(UpdateAllianceRecruitmentMessageServerAction("Join", 0)),
            "changealliancerecruitmentmessage newValue=Join softPrice=0", 1,
            R"("recruitMessage":"Join","recruitMessageChanges":1)"},
           {"anna", make(AllianceRecruitmentMessageChangeServerAction("Come", "Join", 50)),
            "changealliancerecruitmentmessage newValue=Come oldValue=Join softPrice=50", 1,
            R"("recruitMessage":"Come","recruitMessageChanges":2)"},
           {"anna", make(AllianceNameAndTagChangeServerAction(200, std::nullopt, std::nullopt, "BB", "B")),
            "changealliancename hardPrice=200 newTag=BB oldTag=B", 1, R"("name":"Bears")"},
           {"anna", make(UpdateAllianceNameServerAction(100000, "Wolves", "Bears")),
            "changealliancename hardPrice=100000 newName=Wolves oldName=Bears", 4001, R"("name":"Bears")"},
           {"anna", make(ClaimAllianceLevelRewardsServerAction(id, 1)),
            "claimalliancelevelrewards allianceId=CLAN allianceLevel=1"},
           {"anna", make(ClaimAllianceLevelRewardsServerAction(id, 1)),
            "claimalliancelevelrewards allianceId=CLAN allianceLevel=1", 4001},
           {"anna", make(UpdateAlliancePlayerRankServerAction(ben, 1)), "updateallianceplayerrank playerId=BEN rank=1"},
           {"anna", make(KickPlayerFromAllianceServerAction(ben, id, "idle")),
            "kickplayerfromalliance playerId=BEN allianceId=CLAN reason=idle", 1, R"("memberCount":1)"},
           {"ben", make(RequestJoinAllianceServerAction(id, "Bears")), "requestjoinalliance allianceId=CLAN", 4516},
           {"anna", make(DeclineJoinAllianceRequestServerAction(ben, id)),
            "declinejoinalliancerequest playerId=BEN allianceId=CLAN"},
           {"anna", make(AddPlayerToAllianceServerAction(ben, id, true)),
            "addplayertoalliance playerId=BEN allianceId=CLAN isJoinRequest=True", 4517},
           {"ben", make(LeaveAllianceServerAction()), "leavealliance", 4504},
           {"anna", make(SearchAllianceServerAction("ear", 7, 1, 3)),
            "searchalliance allianceName=ear country=7 joinType=1 heroPower=3"},
           {"anna", make(DissoluteAllianceServerAction(id)), "dissolutealliance allianceId=CLAN"},
       }) {
    std::string sent = row.action->id();
    // The fields are joined in the order in which the action holds them, so the comparison covers
    // names, values and order.
    for (const auto& [name, value] : row.action->postData) sent += " " + name + "=" + value;
    CAPTURE(sent);
    CHECK(named(sent) == row.sent);
    token = tokens[row.player];
    CHECK(int(send(row.action)->dataBaseResultObject()->id) == row.result);
    // The record is read as Anna, whoever sent the request, since she belongs to the clan for as
    // long as it exists.
    token = tokens["anna"];
    // Rows without an effect skip this. The last row must be one of them, since no clan is left to
    // read then.
    if (*row.effect)
      CHECK(send<GetAllianceDataServerAction>()->serverResult->alliance.text.find(row.effect) != std::string::npos);
    // Asked after Ben was let in and before he is removed, hence two members.
    if (auto* members = dynamic_cast<GetAllianceAndMembersServerAction*>(row.action.get()))
      CHECK(members->serverResult->allianceMembers.size() == 2);
    // At this row Ben's request is still open; the row after it accepts him.
    if (auto* asking = dynamic_cast<GetAllianceJoinRequestsServerAction*>(row.action.get()))
      CHECK(asking->serverResult->allianceJoinRequests.at(0).as<JoinAllianceRequestDataRaw>().playerId == ben);
    // Ben reads his own data before Anna raises his rank, so he is still a plain member.
    if (auto* own = dynamic_cast<GetAllianceDataServerAction*>(row.action.get()))
      CHECK(own->serverResult->playerData.as<AlliancePlayerDataRaw>().rank == 0);
  }
  CHECK_FALSE(send<UpdateAllianceParametersServerAction>(JsonPart{"{}"}, JsonPart{"{}"})
                  ->isSuccess());  // a request that would change nothing is refused
}
