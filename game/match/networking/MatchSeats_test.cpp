/*
 * Checks how closing a room numbers its bots, substitutes and teams, and how single bots are
 * written, read and removed. The closing tests build a room in memory with roomOf() and a mode
 * with modeOf(), and closed() returns the properties as they stand after the change. No connection
 * is involved.
 */
#include "game/match/networking/MatchSeats.h"

#include <doctest/doctest.h>

#include "game/match/networking/RealtimeTeamBattle.h"

using namespace QV::Networking;
using Corvane::Core::RealtimeRoom, Corvane::Core::RoomMember, Corvane::Core::valueOf;

static GameModeSetting modeOf(int teams, int inTeam) {
  GameModesRow row;
  row.Name = row.BaseMode = "Deathmatch";
  row.Maps = {"Yard"};
  row.Teams = teams;
  row.TeamSize = inTeam;
  return GameModeSetting(row);
}

// Members are numbered from 1 in the order given. Their isPresent keeps its default, and the tests
// count on that meaning present.
static RealtimeRoom roomOf(const std::vector<std::string>& users) {
  RealtimeRoom room;
  for (const std::string& user : users)
    room.members.push_back({.number = int32_t(room.members.size() + 1), .user = user, .name = user});
  return room;
}

// Applies the changes to a copy of the room's properties, so that checks also see what close()
// left alone. The fixed names tell who made them: makeBot() gives "bot", makeName() gives "name".
static Properties closed(const RealtimeRoom& room, const GameModeSetting& mode) {
  const MatchSeats seats{.makeBot =
                             [](const std::string& id, uint8_t team, uint8_t place) {
                               return BotForGame{
                                   .playerId = id, .botName = "bot", .botTeam = team, .botInTeamIndex = place};
                             },
                         .makeName = [] { return std::string("name"); }};
  Properties after = room.properties;
  change(after, seats.close(room, mode));
  return after;
}

TEST_CASE("a closed room has a bot on each free seat, and behind them one for each player") {
  RealtimeRoom room = roomOf({"anna", "ben", "cleo"});
  room.members[1].properties = {{PlayerKey::ABILITY, uint8_t(7)}};
  // Both early bots have the same name on purpose: the first keeps it and the second must get a
  // new one.
  for (int i = 0; i < 2; i++) setBot(room.properties, i, {.playerId = "early", .botName = "bot"}, false);
  room.properties[RoomKey::BOT_COUNT] = int32_t(2);
  const Properties after = closed(room, modeOf(8, 1));
  CHECK(valueOf<int32_t>(after, RoomKey::BOT_COUNT) == 5);
  CHECK(valueOf<uint8_t>(after, Corvane::Core::RoomProperty::MAX_PLAYERS) == 3);
  CHECK(valueOf<bool>(after, Corvane::Core::RoomProperty::IS_VISIBLE) == false);
  std::string ids;
  for (int i = 0; i < 8; i++) ids += botOf(after, i).playerId + " ";
  // Early bots keep numbers 0 and 1, new ones fill 2 to 4, and the substitutes stand at 5 to 7 for
  // cleo, ben and anna, in that order.
  CHECK(ids == "early early bIDfast02 bIDfast03 bIDfast04 bIDplayer05 bIDplayer06 bIDplayer07 ");
  CHECK(int(botOf(after, 6).ability) == 7);  // bot 6 takes over if ben leaves, so it has ben's hero
  CHECK(botOf(after, 0).botName != botOf(after, 1).botName);
}

TEST_CASE("a room that tells a wrong number of bots gets those that it lacks") {
  for (int told : {-5, 2000000000}) {
    RealtimeRoom room = roomOf({"anna", "ben"});
    room.properties[RoomKey::BOT_COUNT] = int32_t(told);
    const Properties after = closed(room, modeOf(4, 1));
    CHECK(valueOf<int32_t>(after, RoomKey::BOT_COUNT) == 2);
    // Two bots and two substitutes make numbers 0 to 3. Number 4 must be missing, or the wrong
    // count would have added too many.
    for (int seat = 0; seat < 5; seat++) CHECK(after.contains(RoomKey::botName(seat)) == (seat < 4));
  }
}

TEST_CASE("teams that came with their own numbers get the match's, and bots fill them") {
  RealtimeRoom room = roomOf({"anna", "stranger", "friend"});
  room.properties = {{RoomKey::team("anna"), uint8_t(100)},
                     {RoomKey::team("friend"), uint8_t(100)},
                     {RoomKey::team("stranger"), uint8_t(101)}};
  // Anna and the stranger both want seat 0, but in different teams, so both get it; the friend
  // takes seat 1 beside anna.
  for (int i : {0, 1}) room.members[size_t(i)].properties = {{PlayerKey::INTEAM_INDEX, int32_t(0)}};
  room.members[2].properties = {{PlayerKey::INTEAM_INDEX, int32_t(1)}};
  const Properties after = closed(room, modeOf(2, 3));
  // 99 stands for a missing property, so that it can't pass for team 0.
  auto team = [&](const char* user) { return int(valueOf<uint8_t>(after, RoomKey::team(user)).value_or(99)); };
  CHECK(std::tuple(team("anna"), team("friend"), team("stranger")) == std::tuple(0, 0, 1));
  std::string seats;
  for (int i = 0; i < 3; i++) {
    const BotForGame bot = botOf(after, i);
    seats += std::to_string(bot.botTeam) + "/" + std::to_string(bot.botInTeamIndex) + " ";
  }
  // Team 0 holds two players and team 1 holds one, which leaves seat 2 of the first and seats 1
  // and 2 of the second.
  CHECK(seats == "0/2 1/1 1/2 ");
}

TEST_CASE("a bot's endless name from somebody else's client is not shown") {
  Properties room;
  setBot(room, 0, {.playerId = "1", .botName = std::string(6000, 'W')}, false);
  CHECK(botOf(room, 0).botName == "Legend");
}

TEST_CASE("bots that leave a room are replaced by the last ones") {
  Properties room;
  for (int i = 0; i < 5; i++) setBot(room, i, {.playerId = std::to_string(i)}, false);
  // The last bot that stays moves into the first gap: without 1 and 2, bot 4 goes to place 1 and
  // bot 3 to place 2, hence "043". Without 3 and 4 nobody moves.
  for (const auto& [gone, left] :
       std::map<std::vector<int>, std::string>{{{1, 2}, "043"}, {{3, 4}, "012"}, {{0, 4}, "312"}}) {
    Properties after = room;
    change(after, StripBots(room, 5, gone));
    std::string ids;
    // Stops at the first number without an id, so an id left behind the remaining bots would show
    // up in the string.
    for (int i = 0; after.contains(RoomKey::botId(i)); i++) ids += botOf(after, i).playerId;
    CHECK(ids == left);
    CHECK(valueOf<int32_t>(after, RoomKey::BOT_COUNT) == 3);
  }
}
