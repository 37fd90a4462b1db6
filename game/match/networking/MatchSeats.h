#pragma once
#include <functional>

#include "framework/realtime/RealtimeClient.h"
#include "game/match/builders/GameModeSetting.h"
#include "game/match/networking/RoomProperties.h"

namespace QV::Networking {

// The final seats of a match. When the room is full, its master sets them in one change: teams get their final numbers,
// bots the seats that no player has, and each player a substitute, a bot that takes over if he never comes. The same
// change closes the room. Whoever drops out from then on has his seat kept.
struct MatchSeats {
  std::function<BotForGame(const std::string& playerId, uint8_t team, uint8_t inTeamIndex)> makeBot;
  std::function<std::string()> makeName;
  Properties close(const Corvane::Core::RealtimeRoom& room, const GameModeSetting& mode) const;
};

// The members who are present, in the order in which they came.
std::vector<const Corvane::Core::RoomMember*> presentIn(const Corvane::Core::RealtimeRoom& room);

}  // namespace QV::Networking
