#pragma once
// What the server tells of the player himself. What belongs to a feature (heroes, trophies, crates ...) goes to that
// feature's service, which registers at the PlayerManager.

#include <map>
#include <memory>
#include <string>

#include "game/requests/GameModeData.h"
#include "game/requests/ServerTime.h"

namespace QV::Analytics {
struct BattleAnalyticsData;
}

namespace QV::Meta {

struct PlayerDetailDataRaw {
  int32_t level = 1;
  int64_t levelXp = 0;  // all experience that he ever got
  std::string playerName;
  int32_t changeNameCount = 0;
  std::string teamCode;  // by which others join his party
  bool questionaryAnswered = false;
  int32_t flag = 0;
};

struct TutorialDataRaw {
  std::map<std::string, bool> completedTutorials;
  std::map<std::string, int32_t> triggerData;
};

struct RateDataRaw {
  bool rated = false;
  int32_t lastWins = 0;   // the player's wins when he last answered whether he would rate the game
  int32_t showCount = 0;  // how often he has answered that question
};

struct GameModesRaw {  // by analytics name
  std::map<std::string, Server::GameModeDataRaw> modes;
  int GetDefaultMMDifficulty() const;  // for a mode that the player never played; -1: he has played no mode at all
  int GetLostInRow(const std::string& analyticsName) const;
};

struct DatabasePlayerData {
  std::string playerId;
  std::string allianceId;  // empty: in no clan
  bool acceptedTerms = false;
  PlayerDetailDataRaw player;
  std::string deviceToken;                                          // for notifications
  std::shared_ptr<Analytics::BattleAnalyticsData> battleAnalytics;  // copies of this record share it
  Server::ServerTimeData time;
  TutorialDataRaw tutorial;
  GameModesRaw gameModes;
  RateDataRaw rateData;
  bool chatBan = false;
};

// A player's card, with his name, level and hero. Each party member has one, and each account shown in the settings.
struct DatabasePlayerInfo {
  std::string playerId, name;
  int32_t level = 0;
  std::string selectedHero;
  int32_t selectedSkin = 0, selectedHeroLevel = 0;
  int32_t heroLevelForMatchmaking = 0, matchMakingDifficulty = 0;
  int32_t ico = 0, title = 0, flag = 0;

  // What the party's room tells of him.
  int32_t playedBattles = 0, inTeamIndex = 0;
  bool isOnline = false, isReady = false;
  bool isReturning = false;  // from a battle of the party, or after his connection broke

  bool isLeader() const { return inTeamIndex == 0; }
  void awaitReturn() {
    isReady = isOnline = false;
    isReturning = true;
  }
  std::string ToString() const;
};

}  // namespace QV::Meta
