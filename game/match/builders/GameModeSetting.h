#pragma once
// One mode that can be played: its teams, its map, which places count as a win, and its part of a match's
// configuration. Most modes are rows of the table GameModes. Two modes have their row in the code, because they can be
// played without a server.

#include "framework/content/ConfigurationsModule.h"
#include "framework/content/tables/ModeResults.h"
#include "lockstep/numbers/RandomSession.h"

class NpcsAssetCreator;
struct AmbushEvent;
struct RuntimeConfig;

class GameModeSetting {
 public:
  explicit GameModeSetting(GameModesRow row);
  static std::optional<GameModeSetting> named(ConfigurationsModule& tables, std::string_view name);
  static GameModeSetting Survival();
  static GameModeSetting Tutorial(const GameModes& table);

  GameModesRow config;
  GameType simulationModeType{};
  std::string pickedMapName;  // where the next battle is played
  bool isFtue = false;        // picked for one of the player's first battles; also true in every survival

  const std::string& modeName() const { return config.Name; }
  std::string analyticName() const;  // the name up to a "#": variants of a mode share it
  std::string levelName() const;     // the picked map's name up to a "#": its variants share it
  bool isTutorial() const { return simulationModeType == GameType::Tutorial; }
  bool isMMMode() const { return !m_IsLocal && simulationModeType != GameType::Tutorial2; }
  bool isPvp() const { return config.ShootPlayers && config.Teams > 1; }
  const std::vector<std::string>& allowedModifiers() const { return config.Modifiers; }  // battle effects; empty: all
  bool canCrate() const { return config.BigCrate >= 0; }
  bool isPartyMode() const { return config.TeamSize > 1; }
  // Whether friends can play this mode together. isMMMode() excludes survival, where the player's team consists of his
  // own heroes.
  bool isForFriends() const { return isPartyMode() && isMMMode(); }
  std::string nameSimplifiedLoc() const { return config.NameLoc + "Smp"; }
  bool IsWinLoose() const { return isWinLoose(config); }
  int GetPlayersCount() const { return config.Teams * config.TeamSize; }
  // "[1.2-2.0)" fits versions from 1.2 up to, but without, 2.0. "(1.2+" fits all versions after 1.2. A text with
  // neither "-" nor "+" fits no version.
  static bool FitVersion(std::string_view versionLimit, std::string_view clientVersion);
  int GetDamageReductionIndex(int battles) const;  // index into MaxDamageReductionFTUE, the help for new players
  std::string_view botHFSM() const;                // the behaviour graph of its bots

  // How bots join while players gather for a match. botAddTime and botAddCount draw anew at each call.
  enum class Bots { Friends, Enemies };
  enum class Pace { Fast, Slow };
  float botAddTime(Bots bots, Pace pace, RandomSession& random) const;  // seconds until the next bots join
  float longestBotAddTime() const;                                      // the most that botAddTime can return
  int botAddCount(Bots bots, Pace pace, RandomSession& random) const;

  GameMatchResult GetResultFromPlace(int place) const { return resultOfPlace(config, place); }
  // In modes with two sides, what is reported as a place is really a GameMatchResult, which this returns. A single team
  // fights the horde: each place but the first is a defeat. In other modes it returns none.
  std::optional<GameMatchResult> GetResultOfSides(int place) const {
    if (config.Teams == 1) return place == 1 ? GameMatchResult::Win : GameMatchResult::Lost;
    return IsWinLoose() ? std::optional(GameMatchResult(place)) : std::nullopt;
  }
  int ComputeWinStreak(int position, int inteamPosition, int old) const;
  float GetParticlesWinIntensity(int place) const;

  // Sets the mode's part of `config`. Returns the mode's ambush, if it has one, for the match's events.
  std::optional<AmbushEvent> PrepareRuntimeConfig(RuntimeConfig& config, ConfigurationsModule& tables,
                                                  NpcsAssetCreator& npcs, int modifiersDifficulty,
                                                  RandomSession& random) const;
  // Sets the fixed places of a first battle: where players land, and where its first coins lie.
  void PrepareFirstBattle(RuntimeConfig& config) const;
  // Sets the battle effects that the mode demands. 255 stands for an effect that the mode leaves open.
  void PrepareBattleModifiers(RuntimeConfig& config) const;

 private:
  GameModeSetting(GameModesRow row, GameType type);
  bool m_IsLocal = false;  // has no row in the table GameModes
};
