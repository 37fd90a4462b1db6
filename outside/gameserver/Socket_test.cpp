/*
 * Lets a registered player connect, chat and lose the connection through the socket module,
 * against a test server. Talker's handlers turn the events of the bus into words in heard; hears()
 * waits for them, compares and empties the string, so each check covers what came since the last
 * one. Joining a channel brings its history as a further event.
 */
#include <doctest/doctest.h>

#include "framework/server/WebSocketModule.h"
#include "outside/gameserver/TestClient.h"

using namespace Corvane::Core;

namespace {
struct Talker : TestClient {
  WebSocketModule* socket = &Project::current().container().get<WebSocketModule>();
  EventAggregator& bus = Project::current().container().get<EventAggregator>();
  std::string heard, playerId;

  Talker() {
    auto registered = send<QV::Server::QvRegisterOrLoginAction>("secret", "anna.proof", "anna", "English", "base");
    playerId = registered->serverResult->hashedId, token = registered->serverResult->token;
    bus.GetEvent<WebsocketSubscribedEvent>().Subscribe([this](auto& event) { heard += event.success ? "subscribed " : "failed "; });
    bus.GetEvent<WebsocketClosedEvent>().Subscribe([this](auto& event) { heard += "closed " + std::to_string(event.statusCode) + " "; });
    bus.GetEvent<ServerCommandReceivedEvent>().Subscribe([this](auto& event) { heard += "command " + std::to_string(event.command) + " "; });
    bus.GetEvent<ChatMessageReceivedEvent<CoreChatMessage>>().Subscribe([this](auto& event) {
      // A "?" marks a message whose author isn't this player or that has no time. The author
      // "somebody else", sent below, must therefore be replaced on the way.
      heard += event.channelId + ": " + event.message.value("text") + (event.message.author == playerId && event.message.timestamp > 0 ? " " : "? ");
    });
    bus.GetEvent<ChatHistoryReceivedEvent<CoreChatMessage>>().Subscribe([this](auto& event) { heard += "history of " + std::to_string(event.messages.size()) + " "; });
  }
  bool hears(const std::string& expected) {
    // The wait goes by length alone; the hundred further steps give surplus events time to show up
    // and spoil the comparison. If nothing is expected, the wait ends at once, and only those
    // steps listen.
    waitFor([&] { return heard.size() >= expected.size(); }, 2000);
    for (int i = 0; i < 100; i++) step();
    CHECK(heard == expected);
    return std::exchange(heard, "") == expected;
  }
  // Tells only that the task has ended, not what it returned.
  bool await(engine::Task<bool> task) { return waitFor([&] { return task.isDone(); }); }
};
}  // namespace

TEST_CASE_FIXTURE(Talker, "chat and commands come over the socket, also after the server has been away") {
  socket->Connect(playerId, token);
  REQUIRE(hears("subscribed "));
  server->push(playerId, 3);
  CHECK(hears("command 3 "));

  CHECK(await(socket->JoinChannelAsync("QV_1_GLOBAL", "0")));
  CHECK(hears("history of 0 "));
  CHECK(await(socket->SendChatMessageAsync("QV_1_GLOBAL", {"somebody else", {{"text", "Hé: \"you\"\n"}}})));
  CHECK(hears("QV_1_GLOBAL: Hé: \"you\"\n "));
  CHECK(await(socket->LeaveChannelAsync("QV_1_GLOBAL")));
  // Sent after leaving: no echo is heard, but the history keeps it, hence 2 on the next joining.
  CHECK(await(socket->SendChatMessageAsync("QV_1_GLOBAL", {"", {{"text", "alone"}}})));
  CHECK(await(socket->JoinChannelAsync("QV_1_GLOBAL", "0")));
  CHECK(hears("history of 2 "));

  restartServer();
  // 1006 stands for a connection that broke without a closing handshake, 1000 for a regular end.
  CHECK(hears("closed 1006 "));
  socket->Connect(playerId, token);
  CHECK(hears("subscribed "));
  CHECK(await(socket->JoinChannelAsync("QV_1_GLOBAL", "0")));
  CHECK(hears("history of 2 "));

  socket->Disconnect();
  socket->Connect(playerId, token);  // waits for the end of the former connection
  CHECK(hears("closed 1000 subscribed "));
}

TEST_CASE_FIXTURE(Talker, "whoever has no session, or no right to a channel, stays outside") {
  socket->Connect(playerId, "wrong");
  CHECK(hears("closed 1006 "));
  socket->Connect(playerId, token);
  CHECK(hears("subscribed "));
  CHECK(await(socket->JoinChannelAsync("the clan of others", "0")));
  CHECK(await(socket->SendChatMessageAsync("the clan of others", {"", {{"text", "hello"}}})));
  // Both tasks have ended, yet neither a history nor the message has arrived.
  CHECK(hears(""));
  auto forged = socket->JoinChannelAsync("QV_1_GLOBAL\nreceipt", "0");
  CHECK(await(forged));
  CHECK(log.has("cant join channel"));
}
