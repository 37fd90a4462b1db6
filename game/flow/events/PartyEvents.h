#pragma once
// Events of a party: players who go into battles together. The party's lobby publishes them, and the game flow keeps
// the party's state.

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
    LineBroken,   // the connection broke; the party's room keeps the player's seat
    Overslept,    // the device slept: the player's seat may be gone by now
    OtherDevice,  // another device of the player took over
    NotAwaited
  } why;
};
struct TeamNotExistEvent {
  bool isDestroyed;  // true: its leader left; false: the player couldn't enter it, or nobody else came in time
  bool isLeader;
  bool isFull = false;  // no seat was free for the player
};
struct TeamKickedEvent {
  bool hadNoPlace;  // the mode that his friends play now has no place for him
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
  std::vector<Meta::DatabasePlayerInfo> teamMates;  // the members who remain
  bool wasSentAway = false;                         // the player himself removed this member
};
struct TeamMatesUpdatedEvent {
  std::vector<Meta::DatabasePlayerInfo> teamMates;
  int myInteamIndex = -1;
};

}  // namespace QV::Events
