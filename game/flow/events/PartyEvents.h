#pragma once
// Events of a party: players who go into battles together. Its lobby tells them, and the game flow keeps the party's
// state.

#include <string>
#include <vector>

#include "game/flow/events/HomeEvents.h"

namespace QV::Meta {
struct DatabasePlayerInfo;
}
namespace QV::Networking {
class RealtimePartyBuilder;
}

namespace QV::Events {

enum class TeamCreatingState { NoTeam, MatchedWithLeader, IsReady, WaitingTillAllReady, AllReady, InGame };

struct GameStatusChangedEvent : MainScreenButtonsChanged {
  ~GameStatusChangedEvent() override;
  TeamCreatingState state{};
  int myInteamIndex = 0;
  std::vector<Meta::DatabasePlayerInfo> connectedPlayers;
};

struct TeamConnectionFailedEvent {
  enum Why {
    LineBroken,   // the player was in the party's room, and his seat waits for him there
    Overslept,    // the device slept: the player's seat may be gone by now
    OtherDevice,  // another device of the player took over
    NotAwaited
  } why;
};
struct TeamNotExistEvent {
  bool isDestroyed;  // its leader left; else nobody came in time
  bool isLeader;
  bool isFull = false;  // there was no place for him
};
struct TeamKickedEvent {
  bool hadNoPlace;  // in the mode that his friends play now
};
struct TeamModeSet {
  std::string gameModeName, mapName;
};
struct TeamBattleStart {
  std::string region, gameModeName, mapName;
};
struct TeamDisconnectedEvent {
  const Networking::RealtimePartyBuilder* teamBuilder;
};
struct TeamPlayerDisconenctedEvent {
  std::string playerId;
  std::vector<Meta::DatabasePlayerInfo> teamMates;  // who remain
  bool wasSentAway = false;                         // this player removed him
};
struct TeamMatesUpdatedEvent {
  std::vector<Meta::DatabasePlayerInfo> teamMates;
  int myInteamIndex = -1;
};

}  // namespace QV::Events
