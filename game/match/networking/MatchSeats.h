#pragma once
#include <functional>

#include "framework/realtime/RealtimeClient.h"
#include "game/match/builders/GameModeSetting.h"
#include "game/match/networking/RoomProperties.h"

namespace QV::Networking {

// The final seats of a match, as a change of the room that its master makes when all seats are taken: teams get their
// final numbers, bots the seats that are still free, and each player a bot that takes over if he never comes. In the
// same step the room closes. Whoever drops out from then on has his seat kept.
struct MatchSeats {
  std::function<BotForGame(const std::string& playerId, uint8_t team, uint8_t inTeamIndex)> makeBot;
  std::function<std::string()> makeName;
  Properties close(const Corvane::Core::RealtimeRoom& room, const GameModeSetting& mode) const;
};

// The members who are present, in the order in which they came.
std::vector<const Corvane::Core::RoomMember*> presentIn(const Corvane::Core::RealtimeRoom& room);

}  // namespace QV::Networking
