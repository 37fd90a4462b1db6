#pragma once
#include "servers/gameserver/Neighbours.h"
#include "servers/gameserver/TestDay.h"

// For tests: a server without a network, and a player who has just begun.
struct Newcomer {
  Requests server{"", "1.0.0", true};
  Form known{{"clientVersion", "1.0.0"}};
  json session;                 // his login at the identity service
  std::string playerId, proof;  // proof: a token that shows who he is, on any device, for an hour
  std::vector<ChannelLine> said;

  Newcomer() {
    server.ahead = untilTestDay(server.now());
    server.settleNeighbours();
    arrive();
  }
  // A new player signs up; from then on, ask() is for him.
  void arrive() {
    session = json::parse(server.answerIdentity("signUp", "{}"))["session"];
    login();
    ask("debugAddReward", {{"type", "22"}, {"amount", "1"}});  // a ClanFeature: it opens the clans to him
  }
  void login() {
    proof = json::parse(server.answerIdentity("token", json{{"session", session}}.dump()))["token"];
    const json login = ask("registerorlogin", {{"firebaseToken", proof}});
    known["token"] = login["token"];
    playerId = login["hashedId"];
  }
  json ask(const std::string& id, Form form = {}) {
    form.insert(known.begin(), known.end());
    std::string body;
    for (const auto& [name, value] : form) body += name + "=" + value + "&";
    return json::parse(server.answer(id, body));
  }
  void pass(int64_t seconds) {
    server.ahead += seconds;
    server.passTime();
    for (ChannelLine& line : server.takeLines()) said.push_back(std::move(line));
  }
  size_t friends() { return ask("refreshfrienddata", {{"friendList", "1"}})["friends"].size(); }
  json clanNamed(const char* name) { return ask("searchalliance", {{"allianceName", name}})["alliances"].at(0); }
  std::string clanId() { return textAt(ask("getplayerdata")["playerData"], "/allianceId"); }
};
