#pragma once
// Events while the player gets into a battle with others. The menus and the game flow listen.

#include <string>

namespace QV::Networking {

struct StartConnecting {};
struct ConnectionFailed {};
struct RealtimeRoomEntered {
  std::string battleId;
};
struct GameDisconnected {
  bool canReconnect;
};
struct NoGameToReconnect {
  bool isConnected;     // true: the relay can be reached, but not the match
  bool goesOn = false;  // true: the others play on without the player
};
struct TeamBattleConnectionProgress {
  bool waitingForFriends;
  std::string missing = "";  // names of party members who aren't there yet, as far as this device knows
};

// Why a battle with friends doesn't come about. Text and title are ids of texts.
struct TeamBattleFriendError {
  static constexpr const char *FRIEND_DISCONNECTED = "ID_FRIEND_DISCONECTED_ROOM",
                              *FRIENDS_HAVE_DIFFERENT_TEAM = "ID_FRIEND_DIFFENET_TEAM",
                              *FRIEND_TIMEOUT = "ID_FRIEND_NOT_CONNECTED", *WRONG_VERSION = "ID_IncompatibleClients";
  std::string errorText;
  std::string errorTitle = "ID_Error";
  // True if a party member dropped out before the battle began. The others return to the menu, where he finds them
  // again.
  bool isFriendMissing() const { return errorText == FRIEND_DISCONNECTED || errorText == FRIEND_TIMEOUT; }
};

// The relay's service has too many users now.
struct RealtimeMaxCCUReached {
  static constexpr const char *PING = "ping", *RECONNECT = "reconnect", *SOLO = "solo", *TEAM = "team",
                              *OTHER = "other";
  std::string when = OTHER;
};

}  // namespace QV::Networking
