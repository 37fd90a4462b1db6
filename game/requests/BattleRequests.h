#pragma once
// Requests before, at the start and at the end of a battle, and those by which a party meets.

#include "game/requests/GameModeData.h"
#include "game/requests/Rewards.h"

namespace QV::Server {

struct BeforeBattleDatabaseResult : DatabaseResultObject {
  std::optional<GameModeDataRaw> gameMode;
  JsonPart attachments;
  // The server never heard how the last battle ended, and has taken trophies for it.
  bool lostLast = false;
  REPLY(DatabaseResultObject, gameMode, attachments, lostLast)
};
struct BeforeBattleServerAction : DataChangeServerAction<BeforeBattleDatabaseResult> {
  BeforeBattleServerAction(const std::string& analyticsName, int menuSeconds) : DataChangeServerAction("beforebattle") {
    postData.setIf(!analyticsName.empty(), "analyticsName", analyticsName).set("menu_time_add", menuSeconds);
  }
};

using Pings = std::map<std::string, int32_t>;  // milliseconds by region
using BattleStartServerResult = DatabaseResultObject;
struct BattleStartServerAction : DataChangeServerAction<BattleStartServerResult> {
  BattleStartServerAction(const std::string& battleId, const std::string& mode, const std::string& heroId, int skin,
                          const Pings& pings);
};

// ---- The end of a battle

struct BattleEndXpData {
  std::string id;  // where the experience comes from
  int32_t xp = 0, value = 0;
};
struct BattleEndTrophyData {
  // addedTrophies 0, but computedTrophies below 0: the loss was prevented.
  int32_t lastTrophies = 0, addedTrophies = 0, computedTrophies = 0, rankNew = 0, rankLast = 0, winStreakTrophies = 0;
  int totalAddedTrophies() const { return addedTrophies + winStreakTrophies; }
};
struct BattleEndPassData {
  struct PassState {
    int32_t xp = 0, level = 0, toNextLevel = 0;
    FIELDS(xp, level, toNextLevel)
  };
  std::optional<PassState> before, after;
  int32_t lastLevel = 0;
  FIELDS(before, after, lastLevel)
};
struct BattleEndBucksData {
  int32_t baseBucks = 0, vipBucks = 0;
  FIELDS(baseBucks, vipBucks)
};
struct BattleEndEventSlotReward {
  int32_t slotIndex = 0;
  JsonPart rewardData;
};
struct TowBattleData {
  int32_t gainedPoints = 0, totalPoints = 0;
};
struct ScavengeBattleData {
  // collected: tokens that were picked up in the battle. gained: what the wallet got for them. afterBattle: how many
  // tokens have counted today, up to the daily limit.
  int32_t collected = 0, gained = 0, afterBattle = 0;
};
struct HeroOfTheWeekBattleData {
  int32_t gainedPoints = 0, totalPoints = 0;  // totalPoints below 0: unchanged
  int32_t bonusXp = 0;
  float multXp = 0;
  bool startedNew = false, participate = false;
  int32_t collected = 0, gained = 0, afterBattle = 0;
};

struct BattleEndServerResult : RewardResponseObject {
  std::vector<BattleEndXpData> xpRewards;
  JsonPart xpPool;
  int32_t xpFromPool = 0, doubledXp = 0, clanPoints = 0;
  bool haveVIP = false, haveNewSeason = false;
  std::optional<BattleEndTrophyData> trophyAndRank;
  std::optional<BattleEndPassData> masteryPath, seasonPass;
  std::optional<GameModeDataRaw> gameModeData;
  std::optional<BattleEndBucksData> battleBucks;
  int32_t winLoseCode = 0;  // above 0: won
  JsonPart startedOffers, startedEvents;
  int32_t oldWinStreak = 0, newWinStreak = 0;
  std::optional<BattleEndEventSlotReward> eventModeReward;
  std::optional<TowBattleData> towData;
  std::optional<ScavengeBattleData> scavengeBattleData;
  std::optional<HeroOfTheWeekBattleData> hotwBattleData;
  JsonPart clanData, clanPlayerData, clanWar;
  REPLY(RewardResponseObject, xpRewards, xpPool, xpFromPool, doubledXp, clanPoints, haveVIP, haveNewSeason,
        trophyAndRank, masteryPath, seasonPass, gameModeData, battleBucks, winLoseCode, startedOffers, startedEvents,
        oldWinStreak, newWinStreak, eventModeReward, towData, scavengeBattleData, hotwBattleData, clanData,
        clanPlayerData, clanWar)

  int GetTotalGainedXp() const;
  std::string ToString() const;  // for the log
};

class BattleEndServerAction : public ServerActionWithRewardResponse<BattleEndServerResult> {
 public:
  struct Battle {
    int place = 0, inTeamPosition = 0, eliminations = 0, assists = 0, coins = 0, scavengeTokens = 0, heroTokens = 0;
    std::string battleId, analyticsName, rewardSheet, heroId;
    std::vector<std::pair<std::string, int>> killedBy;  // heroes, and how often each killed the player
    TextMap assignments;                                // the progress that each assignment has gained
    int menuSeconds = 0, battleSeconds = 0;
  };
  explicit BattleEndServerAction(const Battle& battle);
  void AddEventModeName(const std::string& modeName) { postData.set("eventMode", modeName); }
  void FillStats(int abilityCount, int dashCount, int gadgetCount, int npcKills);
  void AddKillStats(const std::map<std::string, int>& killStats);

  int ability = 0, dash = 0, gadget = 0, killedNpcs = 0;
};

// Tells the server that the player isn't in his battle any more. If he could have returned and didn't want to, he has
// lost it.
struct DisconectedFromBattleAction : DataChangeServerAction<DatabaseResultObject> {
  explicit DisconectedFromBattleAction(bool hasGivenUp = false) : DataChangeServerAction("failBattle") {
    postData.setIf(hasGivenUp, "givenUp", 1);
  }
};
struct BattleCrateOpenedAction : ServerActionWithRewardResponse<RewardResponseObject> {
  explicit BattleCrateOpenedAction(const std::string& crate) : ServerActionWithRewardResponse("openBattleCrate") {
    postData.set("crate", crate);
  }
};
struct BattleCrateOfferedCommand : ServerCommand {
  BattleCrateOfferedCommand() : ServerCommand("battlecrateshown") {}
};
struct BattleAdBucksCommand : ServerCommand {
  BattleAdBucksCommand() : ServerCommand("getBattleBucks") {}
};
struct BattleInterstitialShownCommand : ServerCommand {
  BattleInterstitialShownCommand(int64_t nextTime, int playedBattles) : ServerCommand("battleadshown") {
    postData.set("nextTime", nextTime).set("playedBattles", playedBattles);
  }
};

// ---- Parties

struct GenerateTeamCodeResponse : DatabaseResultObject {
  std::string teamCode;
  REPLY(DatabaseResultObject, teamCode)
};
struct GenerateTeamCodeAction : DataChangeServerAction<GenerateTeamCodeResponse> {
  GenerateTeamCodeAction() : DataChangeServerAction("generateteambattlecode") {}
};
// Sends the same request as GenerateTeamCodeAction. By it, the server learns that the player is back in the menu: now
// his friends can join him.
struct ComeHomeAction : GenerateTeamCodeAction {
  bool isSilent() const override { return true; }
};
struct JoinTeamResponse : DatabaseResultObject {
  JsonPart teamLeader;
  REPLY(DatabaseResultObject, teamLeader)
};
struct JoinTeamAction : ServerActionOf<JoinTeamResponse> {
  JoinTeamAction(std::string teamCode, const Pings& pings);
};

}  // namespace QV::Server
