#pragma once
// Records of what happened in a match: for its end, and for each death. They don't refer to the match, so they stay
// valid when it is gone.

#include <climits>
#include <memory>
#include <string>
#include <vector>

#include "game/heroes/roster/LegendLink.h"
#include "game/requests/BattleRequests.h"
#include "lockstep/numbers/Vec2.h"
#include "lockstep/state/Refs.h"
#include "simulation/enums/DamageTypes.h"
#include "simulation/enums/GadgetType.h"
#include "simulation/enums/GameMatchResult.h"
#include "simulation/enums/GameType.h"

class GameModeSetting;
class NpcsAssetCreator;
struct WeaponConcreteTier;

namespace QV::Events {

// A player, bot or NPC as windows show him: in messages about kills, and at the end of a match.
struct PlayerInfo {
  enum class EntityType { RealPlayer, Bot, Zombie, Mercenery, Other };

  bool isLocal = false, isLocalTeam = false;
  std::string name;
  Meta::LegendLink legendLink;
  int heroLevel = 10, playerTitle = 10, playerIcon = 10, playerFlag = 0, winStreak = 10;
  bool isBot = false, isPlayer = false;
  uint8_t inTeamIndex = 0;
  int inPartyIndex = INT_MAX;  // INT_MAX: not in the player's party
  EntityType entityType = EntityType::Other;
};

// ---- What killed somebody

struct KilledByData {
  virtual ~KilledByData() = default;
  virtual std::string ToString() const = 0;  // for the log
  virtual std::string SourceToAnaliticName(const NpcsAssetCreator* npcs) const = 0;
};
struct KilledByPlayer : KilledByData {
  PlayerRef player;
  DamageType damageElemet{};
  std::string ToString() const override;
  std::string SourceToAnaliticName(const NpcsAssetCreator* npcs) const override;
};
struct KilledByWeapon : KilledByPlayer {
  int8_t sourceType = 0;
  const WeaponConcreteTier* weapon = nullptr;  // none: the catalogue doesn't know it
  std::string ToString() const override;
  std::string SourceToAnaliticName(const NpcsAssetCreator* npcs) const override;
};
struct KilledByGadget : KilledByPlayer {
  int8_t sourceType = 0;
  GadgetType ability{};
  std::string ToString() const override;
  std::string SourceToAnaliticName(const NpcsAssetCreator* npcs) const override;
};
struct KilledByPlayerability : KilledByPlayer {
  PlayerAbility ability{};
  std::string ToString() const override;
  std::string SourceToAnaliticName(const NpcsAssetCreator* npcs) const override;
};

struct KilledByEffect : KilledByPlayer {
  PlayerSpecialKill effect{};
  std::string ToString() const override;
  std::string SourceToAnaliticName(const NpcsAssetCreator* npcs) const override;
};

struct KilledByGame : KilledByData {
  SpecialKills killType{};
  int8_t entityData = 0;
  uint16_t typeData = 0;
  std::string ToString() const override;
  std::string SourceToAnaliticName(const NpcsAssetCreator* npcs) const override;
};

// ---- More about a death, which depends on the mode

struct ShowGameEndEvent;

struct DieEventData {
  virtual ~DieEventData() = default;
  bool canRevive = false;
  GameType gameType{};
};
struct DeathmatchDieData : DieEventData {
  uint32_t place = 0;  // of the dead player; players who die later get better places
};
struct TeamDeathmatchDieData : DieEventData {
  uint32_t teamPlace = 0;
  bool fromLocalPlayerTeam = false;
  std::shared_ptr<const KilledByData> localPlayerKillType;  // set only if the whole team is out
  PlayerInfo localPlayerKillPlayer;
};
struct TeamBattleDieData : DieEventData {
  bool fromLocalPlayerTeam = false;
};
struct PlunderDieData : DieEventData {
  bool showEndScreen = false;
};
struct PayloadDieData : DieEventData {
  bool gameEnded = false;
  std::shared_ptr<const ShowGameEndEvent> endEventData;
};
struct HeadHunterDieData : DieEventData {
  bool gameEnded = false, isTwoTeams = false;
  std::shared_ptr<const ShowGameEndEvent> endEventData;
};
struct SurvivalDieData : DieEventData {};

// ---- The lines of the table at the end of a match

struct EndGamePlayerData {
  virtual ~EndGamePlayerData() = default;
  virtual std::string ToString() const;

  std::string playerName;
  Meta::LegendLink legendLink;
  int heroLevel = 1;
  bool isLocal = false;
  int playerNum = 0;           // the player's slot in the match
  int inPartyIndex = INT_MAX;  // INT_MAX: not in the player's party
  int playerTitle = 0, playerIcon = 1, playerFlag = 0;
  std::string botPresset = "PLAYER";  // a bot's preset, which says how good he is
  int originalWinstreak = 0;
};
struct PlunderEndGamePlayerData : EndGamePlayerData {
  PlayerRef playerRef;
  int coins = 0;
  bool isEliminated = false;
};
struct EndGamePlayerKillAssist : EndGamePlayerData {
  int kills = 0, assists = 0;
  bool operator<(const EndGamePlayerKillAssist& other) const;  // sorts the best first
};

struct EndGameTeamData {
  std::vector<std::shared_ptr<EndGamePlayerData>> players;  // by their seat in the team; none: the seat is empty
  uint16_t place = 0;
  uint8_t teamId = 0;
  bool isLocalTeam = false;
  std::string ToString() const;
  bool operator<(const EndGameTeamData& other) const { return place < other.place; }
};
struct TeamEndDataBase {
  int localPlayerIndex = -1;  // in `players`; -1: it isn't the player's team
  std::vector<EndGamePlayerKillAssist> players;
  int totalKills = 0;

  bool isLocalTeam() const { return localPlayerIndex >= 0; }
  const EndGamePlayerKillAssist* GetLocalPlayer() const;
  void CountAndSort();
};

// ---- How a match ended

struct GameEndEventData {
  virtual ~GameEndEventData() = default;
  GameType gameType{};
  bool showResultScreen = false, showForMe = false;
};
struct SoloGameEndData : GameEndEventData {
  std::vector<std::shared_ptr<EndGamePlayerData>> playersForPlaces;  // the first place first; null: nobody has it yet
};
struct TeamGameEndData : GameEndEventData {
  bool winLocal = false;
  std::vector<EndGameTeamData> teams;  // the first place first
};

struct TeamEndGameDataBase : GameEndEventData {
  GameMatchResult gameMatchResult = GameMatchResult::NotFinished;
  int localTeamIndex = 0;
  std::vector<TeamEndDataBase> teams;

  int teamCount() const { return int(teams.size()); }
  const TeamEndDataBase& GetTeamData(int teamId) const { return teams.at(size_t(teamId)); }
  const TeamEndDataBase& GetLocalTeam() const { return GetTeamData(localTeamIndex); }
  const TeamEndDataBase& GetOtherTeam() const;  // the next team by number; of two teams, the opponents
  int inTeamPosition() const { return GetLocalTeam().localPlayerIndex + 1; }
};
struct TDMEndGameData : TeamEndGameDataBase {
  int killsToWin = 0, secToEnd = 0;
};
struct PayloadEndGameData : TeamEndGameDataBase {
  int secToEnd = 0;
  GameMatchResult refreshnigResult = GameMatchResult::Draw;  // the result if the match ended now
  float winnerPushFract = 0;  // how far the winner has pushed the payload, as a part of its path
};
struct DominanceEndGameData : TeamEndGameDataBase {
  std::vector<int> held;  // what each team has gained by holding the zones, in percent of a win
};
enum class WipeoutRoundState { NotPlayed, Won, Lost, CurrentlyPlayed };
struct WipeoutEndGameData : TeamEndGameDataBase {
  std::vector<WipeoutRoundState> roundsInfo;
  int roundNumber = 0;
};

// How the battle ended for the player; published when the server has answered. Before that, BattleEndedForMe brings the
// same record, but without killedNPCs and the fields below it: most of them are known only to the server.
struct BattleEndForMeEvent {
  int onTime = 0;  // when the battle ended for the player, in seconds from the match's start; -1: while he was away
  // A place; in modes with two sides, a GameMatchResult (see GameModeSetting::GetResultOfSides).
  int playerPosition = 0;
  int inTeamPosition = 0;
  int playerKills = 0, playerAssists = 0, playerCoins = 0, scavengeTokens = 0, hotwTokens = 0;
  Vec2 spawnPosition;
  Meta::LegendLink legendLink;
  std::shared_ptr<const GameModeSetting> gameMode;
  std::shared_ptr<const NpcsAssetCreator> npcsAssetCreator;
  bool wasOnline = false;
  int weaponLevel = 0, notClaimedLevels = 0;
  int killedNPCs = 0;

  bool consideredAsWin = false;
  int baseXp = 0, clampedXp = 0, doubledXp = 0;
  int trophies = 0, trophiesWinstreak = 0, totalTrophies = 0;
  int oldWinstreak = 0, newWinstreak = 0;
  int beforeBattleRank = 0;
  std::optional<Server::TowBattleData> towBattleData;
  std::optional<Server::ScavengeBattleData> scavengeBattleData;
  std::optional<Server::HeroOfTheWeekBattleData> heroOfTheWeekBattleData;
  int clanPoints = 0;
};

}  // namespace QV::Events
