#pragma once
#include "game/requests/BattleRequests.h"

namespace QV::Events {

// The end of a battle has told what it brought; what live events have of it may follow.
struct EventGainsSeen {
  const Server::BattleEndServerResult& battle;
};

}  // namespace QV::Events
