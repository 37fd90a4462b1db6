#pragma once
#include "game/requests/BattleRequests.h"

namespace QV::Events {

// The player has seen what a battle brought. Windows of live events may now show what it brought for their events.
struct EventGainsSeen {
  const Server::BattleEndServerResult& battle;
};

}  // namespace QV::Events
