#pragma once
// For tests: a player who hears from the real server at once what other players do. One of them is Ben. No client runs
// for him: the tests send his requests with asBen().

#include "game/requests/PlayerDataRequest.h"
#include "game/requests/SocialRequests.h"
#include "game/social/ChatSession.h"
#include "game/social/FriendsManager.h"
#include "game/social/InboxManager.h"
#include "game/social/chat/ConnectionManager.h"
#include "playtests/journey/PlayerSession.h"

struct SocialSession : PlayerSession {
  SocialSession() {
    engine::Object& main = player->object();
    friends = services->bindNew<Meta::FriendsManager>(main);
    inbox = services->bindNew<Meta::InboxManager>(main);
    services->bindNew<ChatSession>(main);
    connection = services->bindNew<ConnectionManager>(main);
    REQUIRE(hasData());
    auto registered = this->registered("ben");
    ben = registered->serverResult->hashedId;
    m_BensToken = registered->serverResult->token;
  }
  void connect() {
    // The server sends a channel's history once it has subscribed the player to the channel.
    using History = ChatHistoryReceivedEvent<CoreChatMessage>;
    container().get<EventAggregator>().Subscribe<History>(&*player, [this](auto&) { m_IsSubscribed = true; });
    connection->Connect();
    REQUIRE(waitFor([&] { return m_IsSubscribed && connection->globalChat->isConnected(); }));
    settle();
  }
  void settle() {
    for (int i = 0; i < 50; i++) step();
  }

  template <class T> void note(std::function<std::string(const T&)> words) {
    container().get<EventAggregator>().Subscribe<T>(&*player, [this, words](const T& event) { heard += words(event); });
  }
  // Whether the player hears exactly this, and nothing more.
  bool hears(const std::string& expected) {
    CAPTURE(expected);
    const bool isHeard = waitFor([&] { return heard.size() >= expected.size(); });
    settle();
    CHECK(heard == expected);
    heard.clear();
    return isHeard;
  }
  template <class T, class... Arguments> int asBen(Arguments&&... arguments) {
    module->headers.push_back([this] { return TextMap::Entry("token", m_BensToken); });
    auto action = send<T>(arguments...);
    module->headers.pop_back();
    return int(action->dataBaseResultObject()->id);
  }

  std::string ben, heard;
  engine::Ref<Meta::FriendsManager> friends;
  engine::Ref<Meta::InboxManager> inbox;
  engine::Ref<ConnectionManager> connection;

 private:
  std::string m_BensToken;
  bool m_IsSubscribed = false;
};
