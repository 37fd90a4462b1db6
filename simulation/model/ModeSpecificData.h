#pragma once
// What each game type keeps of its own: once for the match and once for each player slot.

#include "lockstep/state/Heap.h"
#include "simulation/enums/TutorialTypes.h"
#include "simulation/model/OneOf.h"

class Frame;

struct DominanceSpecificData {
  std::array<uint8_t, 5> controllingTeams{};  // by area; 255: nobody holds it alone
  FIELDS(controllingTeams)
};

struct TutorialSpecificData {
  uint8_t stepCount = 0;
  uint8_t stepsDone = 0;
  TutorialProgress progress{};
  EntityRef interestEntity;
  FIELDS(stepCount, stepsDone, progress, interestEntity)
};

struct Tutorial2Data {
  Tutorial2Progress progress{};
  int32_t endFrame = 0;
  EntityRef interestEntity;  // always none: no step uses it, but peers and recordings have it
  FIELDS(progress, endFrame, interestEntity)
};

struct TournamentSpecificData {
  uint8_t round = 0;  // the first is 1
  uint8_t totalRounds = 0;
  FIELDS(round, totalRounds)
};

// A place where coins come back.
struct RespawnCoinData {
  int32_t respawnFrame = 0;  // -1 while a coin lies there
  EntityRef spawnedCoin;
  FIELDS(respawnFrame, spawnedCoin)
};

struct PlunderSpecificData {
  int32_t endFrame = 0;
  std::array<PlayerRef, 20> leaderboard{};  // whoever has the most coins comes first
  HeapList<RespawnCoinData> respawnCoins;   // one for each of the map's bonus spawn points
  FIELDS(endFrame, leaderboard, respawnCoins)
};

struct TimeLimitedGame {
  int32_t endFrame = 0;
  FIELDS(endFrame)
};

struct PayloadGame {
  int32_t endFrame = 0;
  EntityRef mechRef;
  FIELDS(endFrame, mechRef)
};

struct TeamBattleGame {
  uint8_t round = 0;          // the first is 1
  HeapList<uint8_t> results;  // the winning team of each round; 255: none yet, or a draw
  FIELDS(round, results)
};

struct SurviveGame {
  uint16_t toKill = 0;
  FIELDS(toKill)
};

struct ModeSpecificData : OneOf<DominanceSpecificData, TutorialSpecificData, Tutorial2Data, TournamentSpecificData,
                                PlunderSpecificData, TimeLimitedGame, PayloadGame, TeamBattleGame, SurviveGame> {
  DominanceSpecificData& dominanceData() { return select<DominanceSpecificData>(); }
  TutorialSpecificData& tutorialData() { return select<TutorialSpecificData>(); }
  Tutorial2Data& tutorial2Data() { return select<Tutorial2Data>(); }
  TournamentSpecificData& tournamentData() { return select<TournamentSpecificData>(); }
  PlunderSpecificData& plunderData() { return select<PlunderSpecificData>(); }
  TimeLimitedGame& timeLimited() { return select<TimeLimitedGame>(); }
  PayloadGame& payloadGame() { return select<PayloadGame>(); }
  TeamBattleGame& teamBattle() { return select<TeamBattleGame>(); }
  SurviveGame& surviveGame() { return select<SurviveGame>(); }
};

struct DominanceSpecific {
  uint16_t scoredPoinst = 0;
  int32_t respawnIn = 0;  // number of the frame in which the player respawns
  FIELDS(scoredPoinst, respawnIn)
};

struct DeathmatchSpecific {
  uint8_t endPlace = 0;  // 0 while in play
  int32_t dieFrame = 0;
  FIELDS(endPlace, dieFrame)
};

struct TeamDeathmatchSpecific {
  uint8_t endPlace = 0;  // the team's place in the result; 0 while it is in play
  uint16_t reviveFrames = 0;
  int32_t canReviveAfter = 0;
  FIELDS(endPlace, reviveFrames, canReviveAfter)
};

struct TeamBattleSpecific {
  uint16_t assists = 0;
  uint16_t deaths = 0;
  uint16_t reviveFrames = 0;
  int32_t canReviveAfter = 0;
  FIELDS(assists, deaths, reviveFrames, canReviveAfter)
};

struct PlunderSpecific {
  uint16_t coins = 0;
  uint16_t lostCoins = 0;  // in the last death
  int32_t dieFrame = 0;
  int32_t respanwFrame = 0;
  FIELDS(coins, lostCoins, dieFrame, respanwFrame)
};

struct TutorialSpecific {
  uint16_t reviveFrames = 0;
  int32_t canReviveAfter = 0;
  FIELDS(reviveFrames, canReviveAfter)
};

struct TeamHeadHunerSpecific {
  uint16_t assists = 0;
  int32_t dieFrame = 0;
  int32_t respanwFrame = 0;
  FIELDS(assists, dieFrame, respanwFrame)
};

struct PaloadSpecific {
  uint16_t assists = 0;
  int32_t dieFrame = 0;
  int32_t respanwFrame = 0;
  FIELDS(assists, dieFrame, respanwFrame)
};

struct SurviveSpecific {
  int32_t dieFrame = 0;
  FIELDS(dieFrame)
};

struct ModeSpecificPlayerData
    : OneOf<DominanceSpecific, DeathmatchSpecific, TeamDeathmatchSpecific, TeamBattleSpecific, PlunderSpecific,
            TutorialSpecific, TeamHeadHunerSpecific, PaloadSpecific, SurviveSpecific> {
  DominanceSpecific& dominance() { return select<DominanceSpecific>(); }
  DeathmatchSpecific& deathmatch() { return select<DeathmatchSpecific>(); }
  TeamDeathmatchSpecific& teamDeathmatch() { return select<TeamDeathmatchSpecific>(); }
  TeamBattleSpecific& teamBattle() { return select<TeamBattleSpecific>(); }
  PlunderSpecific& plundering() { return select<PlunderSpecific>(); }
  TutorialSpecific& tutorial() { return select<TutorialSpecific>(); }
  TeamHeadHunerSpecific& teamHeadhunter() { return select<TeamHeadHunerSpecific>(); }
  PaloadSpecific& payload() { return select<PaloadSpecific>(); }
  SurviveSpecific& surviveSpecific() { return select<SurviveSpecific>(); }

  // These read and write the selected member. If it has no such value, reading returns 0 (dieFrame: INT32_MAX), and
  // writing does nothing.
  int32_t dieFrame() const;
  int32_t respawnFrame() const;
  uint16_t assists() const;
  void setAssists(uint16_t assists);
  uint16_t reviveFrames() const;
  void setReviveFrames(uint16_t frames);

  void UpdateAfterDie(const Frame& f, PlayerRef player);
  bool CanRevive(const Frame& f) const;
  void AddReviveFrame();
};
