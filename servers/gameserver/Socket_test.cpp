/*
 * Tests chat and pushed commands from the client's socket module through a running server and
 * back. A shared fixture registers a player and turns the socket events on the bus into words in
 * one string; a test acts, then compares that whole string, so wrong order and surplus events fail
 * too. Some tests also read the server's database, to tell a line that was not delivered from one
 * that was not stored. Later ones put the game's connection manager on top of the same socket, or
 * drive a party channel by hand without it.
 */
#include <doctest/doctest.h>

#include "framework/basics/DeadAddress.h"
#include "framework/server/AllianceActions.h"
#include "framework/server/WebSocketModule.h"
#include "game/requests/DebugRequests.h"
#include "game/requests/SocialRequests.h"
#include "game/social/chat/ConnectionManager.h"
#include "servers/database/Database.h"
#include "servers/gameserver/TestClient.h"
#include "servers/gameserver/TestFeatures.h"

using namespace Corvane::Core;

namespace {
// The fixture of all tests here. `playerId` stays Anna's for the whole test, while `token` can be
// switched to another player, so HTTP-like requests and the open socket may belong to different
// people.
struct Talker : TestClient {
  // Initialized after the TestClient base is constructed, so a current Project must exist by the
  // end of that constructor.
  WebSocketModule* socket = &Project::current().container().get<WebSocketModule>();
  EventAggregator& bus = Project::current().container().get<EventAggregator>();
  std::string heard, playerId;

  Talker() {
    auto registered = this->registered("anna");
    playerId = registered->serverResult->hashedId;
    token = registered->serverResult->token;
    bus.GetEvent<WebsocketSubscribedEvent>().Subscribe(
        [this](auto& event) { heard += event.success ? "subscribed " : "failed "; });
    bus.GetEvent<WebsocketClosedEvent>().Subscribe(
        [this](auto& event) { heard += "closed " + std::to_string(event.statusCode) + " "; });
    bus.GetEvent<ServerCommandReceivedEvent>().Subscribe(
        [this](auto& event) { heard += "command " + std::to_string(event.command) + " "; });
    bus.GetEvent<ChatMessageReceivedEvent<CoreChatMessage>>().Subscribe([this](auto& event) {
      // A line ends in " " when its author is this player and it has a timestamp, otherwise in "?
      // ". So each expected text also checks who the server says wrote the line.
      heard += event.channelId + ": " + event.message.value("text") +
               (event.message.author == playerId && event.message.timestamp > 0 ? " " : "? ");
    });
    bus.GetEvent<ChatHistoryReceivedEvent<CoreChatMessage>>().Subscribe(
        [this](auto& event) { heard += "history of " + std::to_string(event.messages.size()) + " "; });
  }
  // Waits until enough text has come, then runs 100 more steps so that a surplus event shows up as
  // well. The string is emptied even on a mismatch, so each call covers only what came since the
  // last one.
  bool hears(const std::string& expected) {
    waitFor([&] { return heard.size() >= expected.size(); }, 2000);
    for (int i = 0; i < 100; i++) step();
    CHECK(heard == expected);
    return std::exchange(heard, "") == expected;
  }
  // Tells that the task has finished, not what it returned: a refused join or send can pass this
  // too. What came of it has to be checked through `heard`, the log or the database.
  bool await(engine::Task<bool> task) {
    return waitFor([&] { return task.isDone(); });
  }
};
}  // namespace

TEST_CASE_FIXTURE(Talker, "chat and commands come over the socket, also after the server has been away") {
  socket->Connect(playerId, token);
  REQUIRE(hears("subscribed "));
  CHECK(await(socket->JoinChannelAsync("QV_1_GLOBAL", "0")));
  CHECK(hears("history of 0 "));
  // "subscribed" only says that the client has sent its subscription. The history, asked for after that, shows that the
  // server has received the subscription.
  server->push(playerId, 3);
  CHECK(hears("command 3 "));

  // The client names another author, but the expected text has no "?", so the server puts in the
  // real one. The accent, quotes and line break must survive the trip unchanged.
  CHECK(await(socket->SendChatMessageAsync("QV_1_GLOBAL", {"somebody else", {{"text", "Hé: \"you\"\n"}}})));
  CHECK(hears("QV_1_GLOBAL: Hé: \"you\"\n "));
  CHECK(await(socket->LeaveChannelAsync("QV_1_GLOBAL")));
  // After leaving, Anna can still write to the channel but doesn't hear her own line. It is
  // stored, though: the next history has 2 lines, the first one and "alone".
  CHECK(await(socket->SendChatMessageAsync("QV_1_GLOBAL", {"", {{"text", "alone"}}})));
  CHECK(await(socket->JoinChannelAsync("QV_1_GLOBAL", "0")));
  CHECK(hears("history of 2 "));

  restartServer();
  // 1006 is the WebSocket code for a connection that ended without a closing handshake; 1000,
  // further down, is a normal close.
  CHECK(hears("closed 1006 "));
  socket->Connect(playerId, token);
  CHECK(hears("subscribed "));
  CHECK(await(socket->JoinChannelAsync("QV_1_GLOBAL", "0")));
  // Still 2 lines, so the history outlives a restart of the server.
  CHECK(hears("history of 2 "));

  socket->Disconnect();
  socket->Connect(playerId, token);  // waits for the end of the former connection
  CHECK(hears("closed 1000 subscribed "));
}

TEST_CASE_FIXTURE(Talker, "a server with several addresses is reached, though the first leads nowhere") {
  const DeadAddress first(server->port());
  for (const char* host : {"two.test", "localhost"}) {  // "localhost" may also mean ::1, where no server listens
    CAPTURE(host);
    module->enviroment->wsUrl = "ws://" + std::string(host) + ":" + std::to_string(server->port());
    socket->Connect(playerId, token);
    CHECK(waitFor([&] { return socket->isConnected(); }));
    socket->Disconnect();
    // Waiting for the close lets the second host start from a closed socket, so that `isConnected`
    // can't be true because of the first.
    CHECK(waitFor([&] { return socket->connectionState() == WebSocketState::Closed; }));
  }
}

TEST_CASE_FIXTURE(Talker, "a line bears the card of whoever wrote it, whatever his client says") {
  std::vector<CoreChatMessage> lines;
  bus.GetEvent<ChatMessageReceivedEvent<CoreChatMessage>>().Subscribe(
      [&](auto& event) { lines.push_back(event.message); });
  socket->Connect(playerId, token);
  REQUIRE(hears("subscribed "));
  CHECK(await(socket->JoinChannelAsync("QV_1_GLOBAL", "0")));
  const std::map<std::string, std::string> forged{
      {"text", "hello"}, {"name", "The Boss"},      {"role", "3"},
      {"t", "8"},        {"vip", "99999999999999"}, {"partycode", "ofhers"}};
  CHECK(await(socket->SendChatMessageAsync("QV_1_GLOBAL", {"the boss", forged})));
  REQUIRE(waitFor([&] { return lines.size() == 1; }));
  CHECK(lines[0].author == playerId);
  CHECK(lines[0].value("text") == "hello");
  CHECK(lines[0].value("name").starts_with("Player"));
  // The forged values of these two are replaced by the server's own "0", while "t" and "partycode"
  // below come back empty. Only the text is taken over as the client sent it.
  for (const char* key : {"role", "vip"}) CHECK(lines[0].value(key) == "0");
  for (const char* key : {"t", "partycode"}) CHECK(lines[0].value(key).empty());
}

TEST_CASE_FIXTURE(Talker, "whoever has no session, or no right to a channel, stays outside") {
  socket->Connect(playerId, "wrong");
  CHECK(hears("closed 1006 "));
  socket->Connect(playerId, token);
  CHECK(hears("subscribed "));
  CHECK(await(socket->JoinChannelAsync("the clan of others", "0")));
  CHECK(await(socket->SendChatMessageAsync("the clan of others", {"", {{"text", "hello"}}})));
  // An empty expectation is met at once, so here only the 100 extra steps give a wrong answer time
  // to arrive.
  CHECK(hears(""));
  // A channel name with a line break in it isn't joined. The log is searched for this because
  // `await` doesn't look at the task's result.
  auto forged = socket->JoinChannelAsync("QV_1_GLOBAL\nreceipt", "0");
  CHECK(await(forged));
  CHECK(log.has("cant join channel"));
}

TEST_CASE_FIXTURE(Talker, "nobody hears or writes where he doesn't belong, or doesn't any more") {
  using QV::Server::RewardType;
  const std::string anna = token;
  // Switches the player for whom `send` makes requests and gives that player the clan feature. The
  // socket keeps the token with which it was connected.
  const auto as = [this](const std::string& who) {
    token = who;
    CHECK(send<QV::Server::DebugAddRewardServerAction>(RewardType::ClanFeature, 1)->isSuccess());
  };
  const auto ben = registered("ben")->serverResult;
  as(ben->token);
  const std::string clan =
      send<CreateAllianceServerAction>(CreateAllianceServerAction::Wish{.hardPrice = 300, .name = "Crews"})
          ->serverResult->alliance.as<AllianceDataRaw>()
          .id;
  // Opens the server's own database file, so that the test can count stored lines and change a
  // player's record behind the server's back.
  Database database((folder.path / "players.db").string());
  const auto lines = [&](const std::string& channel) {
    return database.rows("SELECT text FROM chat WHERE channel = ?", {channel}).size();
  };
  // The results are dropped on purpose: whether the player got in is judged by what is heard and
  // by the number of rows.
  const auto writeAndListen = [&](const std::string& channel) {
    (void)await(socket->JoinChannelAsync(channel, "0"));
    (void)await(socket->SendChatMessageAsync(channel, {"", {{"text", "hello"}}}));
  };
  const auto hearsNothing = [&] {  // hears nothing but the answer to the request that it sends here
    (void)await(socket->JoinChannelAsync(playerId, "0"));
    // The player's own channel has no lines, so its answer is "history of 0 ". Whatever leaked in
    // before it would stand in front and break the comparison.
    return hears("history of 0 ");
  };
  socket->Connect(playerId, anna);
  REQUIRE(hears("subscribed "));

  // Counted first, because the clan's channel may already hold lines that the server wrote itself.
  const size_t before = lines(clan);
  for (const std::string& foreign : {clan, ben->hashedId}) writeAndListen(foreign);
  server->push(ben->hashedId, 2);
  CHECK(hearsNothing());
  CHECK(lines(clan) == before);

  as(anna);
  CHECK(send<QV::Server::JoinClanServerAction>(clan)->isSuccess());
  writeAndListen(clan);
  // If `before` is 1, the history has 2 lines: the old one and the notice that Anna joined. Her
  // "hello" comes after that as a live line.
  CHECK(hears("history of " + std::to_string(before + 1) + " " + clan + ": hello "));
  CHECK(send<LeaveAllianceServerAction>()->isSuccess());
  // Sent after leaving, while the socket is still in the channel. It must be neither heard nor
  // stored, and the notice of her leaving must not reach her either.
  CHECK(await(socket->SendChatMessageAsync(clan, {"", {{"text", "still here"}}})));
  CHECK(hearsNothing());
  CHECK(lines(clan) == before + 3);  // new: that Anna joined, her "hello", and that she left

  // json('true') stores a JSON boolean; a plain 'true' would be stored as a string. With this flag
  // set she gets no history of the global channel, and her line isn't stored.
  database.run("UPDATE players SET record = json_set(record, '$.chb', json('true')) WHERE id = ?", {playerId});
  writeAndListen("QV_1_GLOBAL");
  CHECK(hearsNothing());
  CHECK(lines("QV_1_GLOBAL") == 0);
}

TEST_CASE_FIXTURE(Talker, "the leader of a clan hears at once who wants to join") {
  const auto openClans = [this] {
    return send<QV::Server::DebugAddRewardServerAction>(QV::Server::RewardType::ClanFeature, 1)->isSuccess();
  };
  REQUIRE(openClans());
  auto founded = send<CreateAllianceServerAction>(CreateAllianceServerAction::Wish{.hardPrice = 300, .name = "Crews"});
  REQUIRE(founded->isSuccess());
  // Anna's socket must be subscribed before Ben asks, since the test expects the command to come
  // as a push and not from a later query.
  socket->Connect(playerId, token);
  REQUIRE(hears("subscribed "));
  login("ben");
  REQUIRE(openClans());
  CHECK(send<RequestJoinAllianceServerAction>(founded->serverResult->alliance.as<AllianceDataRaw>().id, "Crews")
            ->isSuccess());
  CHECK(hears("command 3 "));
}

namespace {
// A minimal chat session for the channels. It reads the token from the client at each call, so it
// follows a change of player, and it must not outlive that client. `seen` collects the names
// passed to it.
struct Session : engine::Component, QV::IChatSession {
  explicit Session(const TestClient& client, std::string id) : m_Client(client), m_Id(std::move(id)) {}
  std::string playerId() const override { return m_Id; }
  std::map<std::string, std::string> chatCard() const override { return {{"name", "Anna"}}; }
  int clanRank() const override { return 2; }
  std::string token() const override { return m_Client.token; }
  bool isChatBanned() const override { return false; }
  void UpdateFromChat(const CoreChatMessage& message) override { seen += message.value("name") + " "; }
  std::string seen;

 private:
  const TestClient& m_Client;
  std::string m_Id;
};
}  // namespace

TEST_CASE_FIXTURE(Talker, "the game keeps its connection, its chat and what is pushed") {
  Features features;
  Session session(*this, playerId);
  engine::Container& container = Project::current().container();
  // Both are bound before the connection manager is created, so that it finds them in the
  // container.
  container.bind(features);
  container.bind(session);
  QV::ConnectionManager& manager = container.bindNew<QV::ConnectionManager>(engine::Object::create("Connection"));
  (void)manager.InitAsync();
  manager.Connect();
  // The test joins no channel itself: the manager asks for the global history once it is
  // subscribed.
  REQUIRE(waitFor([&] { return heard == "subscribed history of 0 "; }));
  server->push(playerId, 2);
  server->push(playerId, 3);
  // Code 4 is sent last, so its log entry shows that 2 and 3 have been handled before `since` is
  // read.
  server->push(playerId, 4);
  CHECK(waitFor([&] { return log.has("#WSS# unimplemented message code 4"); }));
  CHECK(features.since() == "reload friends? requests? ");

  int done = 0;
  manager.globalChat->OnSendDone.add([&] { done++; });
  CHECK(manager.globalChat->SendMessage("hello"));
  CHECK(manager.globalChat->SendMessage("hello"));  // returns true, but sends nothing: the text is the same as before
  CHECK(waitFor([&] { return done == 1; }));
  CHECK(manager.globalChat->GetAllMessages().size() == 1);
  CHECK(manager.globalChat->unseenMessages() == 1);
  manager.ChatSnown("QV_1_GLOBAL");
  CHECK(manager.globalChat->unseenMessages() == 0);
  const auto kept = [&] {
    auto chat = container.get<PersistenceModule>().Load<QV::ChatHistory>("CoreChatData`1");
    return chat.channels["QV_1_GLOBAL"].messages.size();
  };
  manager.DoUpdate();
  CHECK(kept() == 0);  // the chat isn't saved with each line
  // An update right after the line saves nothing; only the one after this longer step writes the
  // chat.
  step(11);
  manager.DoUpdate();
  CHECK(kept() == 1);
  // The name that the server gives a new player. `session.seen` has a space after each name.
  const std::string own = "Player" + playerId.substr(0, 4) + " ";
  CHECK(session.seen == own);

  int seen = 0;
  manager.OnSeenChanged.add([&] { seen++; });
  // The JSON claims to be from Anna, but the sender's id and name come from the other arguments,
  // so the session sees "Ben".
  CHECK(manager.partyChat->receive(R"({"a": "anna", "d": {"name": "Anna", "text": "go"}})", "ben", "Ben", 5));
  CHECK(seen == 1);
  CHECK(session.seen == own + "Ben ");

  std::string failed;
  manager.globalChat->OnFailedSendMessage.add([&](const std::string& text) { failed += "<" + text + ">"; });
  CHECK(manager.globalChat->SendMessage("cut off"));
  restartServer();
  CHECK(waitFor([&] { return !manager.globalChat->isOnline; }));
  CHECK((failed.empty() || failed == "<cut off>"));  // the message's echo may have come before the cut
  CHECK_FALSE(manager.globalChat->SendMessage("lost"));
  double lost = engine::Time::now();
  // Nobody calls Connect here: the manager comes back by itself, but not before 5 units of engine
  // time have passed.
  CHECK(waitFor([&] { return manager.globalChat->isOnline; }));
  CHECK(engine::Time::now() - lost >= 5);

  // Clan events are published straight on the bus from here on, so no real clan is needed on the
  // server.
  bus.Publish(QV::ClanStateChanged{true, "crew"});
  bus.Publish(ChatMessageReceivedEvent<CoreChatMessage>{"crew", {"server", {{"t", "3"}}, 1}});
  CHECK(features.since() == "reload members -1 ");
  CHECK(manager.clanChannel->unseenMessages() == 1);
  // "former crew" is a clan that the player left while the game was off. Its stored chat is deleted together with the
  // chat of "crew", the clan that he leaves now.
  bus.Publish(ChatMessageReceivedEvent<CoreChatMessage>{"former crew", {"ann", {{"text", "hush"}}, 1}});
  bus.Publish(QV::ClanStateChanged{});
  CHECK_FALSE(manager.clanChannel);

  const size_t before = kept();
  bus.Publish(ChatMessageReceivedEvent<CoreChatMessage>{"QV_1_GLOBAL", {"ben", {{"text", "bye"}}, 2}});
  manager.Disconnect();
  // Disconnecting saves the chat at once, without waiting for the interval that DoUpdate keeps.
  CHECK(kept() > before);
  // The one channel left is the global one, as `kept` has just found lines in it. The party's line
  // isn't stored.
  CHECK(container.get<PersistenceModule>().Load<QV::ChatHistory>("CoreChatData`1").channels.size() == 1);
  CHECK(waitFor([&] { return socket->connectionState() == WebSocketState::Closed; }));
  // Gives the manager time to reconnect, as it did after the restart. After a wanted Disconnect it
  // must not.
  for (int i = 0; i < 400; i++) step();
  CHECK_FALSE(socket->isConnecting());
}

TEST_CASE_FIXTURE(Talker, "a party's chat lives in its room") {
  Session session(*this, "me");
  QV::PartyChatChannel party(session);
  std::string sent, failed;
  party.OnFailedSendMessage.add([&](const std::string& text) { failed = text; });
  CHECK_FALSE(party.SendMessage("early"));
  // Stands in for the room: it keeps the JSON and refuses any that contains "no!". Before this and
  // RoomConnected, SendMessage returns false.
  party.Initialize([&](const std::string& json) {
    sent = json;
    return json.find("no!") == json.npos;
  });
  party.RoomConnected();
  CHECK(party.SendMessage("go"));
  CHECK(party.sendingInProgress);
  CHECK(party.receive(sent, "me", "Me", 77));
  // Sending counts as finished only when the player's own message comes back through `receive`.
  CHECK_FALSE(party.sendingInProgress);
  CHECK_FALSE(party.receive("[1", "me", "Me", 78));
  // Returns true although the room refuses the message; the failure is reported through
  // OnFailedSendMessage.
  CHECK(party.SendMessage("no!"));
  CHECK(failed == "no!");
  // `sent` now holds the refused "no!", as it is set before the refusal. With "go" that makes 121
  // messages received, of which 100 are kept and counted as unseen.
  for (int i = 0; i < 120; i++) party.receive(sent, "me", "Me", 100 + i);
  CHECK(party.GetAllMessages().size() == 100);
  CHECK(party.unseenMessages() == 100);
  party.MarkSeen();
  CHECK(party.unseenMessages() == 0);
}

TEST_CASE_FIXTURE(Talker, "whoever says more than people do is heard later, and nothing of it is lost") {
  socket->Connect(playerId, token);
  REQUIRE(hears("subscribed "));
  CHECK(await(socket->JoinChannelAsync("QV_1_GLOBAL", "0")));
  CHECK(hears("history of 0 "));
  constexpr size_t LINES = 8;
  for (size_t i = 0; i < LINES; i++) CHECK(await(socket->SendChatMessageAsync("QV_1_GLOBAL", {"", {{"text", "x"}}})));
  // Each line heard adds exactly one "x", as neither the channel's name nor the other words
  // contain that letter.
  auto lines = [this] { return size_t(std::ranges::count(heard, 'x')); };
  // This condition isn't meant to come true: the call just lets the whole time pass. By then 5 to
  // 7 of the 8 lines must have come, and the rest follow later.
  waitFor([&] { return lines() > LINES; }, 500);
  CHECK(lines() >= 5);
  CHECK(lines() < LINES);
  waitFor([&] { return lines() == LINES; }, 5000);
  CHECK(lines() == LINES);
}
