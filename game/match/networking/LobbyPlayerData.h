#pragma once
#include <climits>
#include <string>

#include "simulation/enums/HeroTypes.h"

namespace QV::Networking {

// A seat that is taken, as it is shown while players gather.
struct LobbyPlayerData {
  std::string playerId, playerName;
  std::string playerSkinIco;  // the name of his hero's mesh; the lobby shows its face
  int heroLevel = 1, heroMMLevel = 1, ico = 0, title = 0;
  int matchMakingDifficulty = 0, playedBattles = 0;
  bool isPrepared = false;  // whether his match's scene is ready
  bool isMe = false, isMyTeam = false;
  uint8_t teamId = 255, inTeamIndex = 255;  // 255: none
  int inPartyIndex = INT_MAX;
};

}  // namespace QV::Networking
