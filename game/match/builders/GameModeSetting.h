#pragma once
// One mode that can be played: its teams, its map, how a place in it turns into a win, and its part of a match's
// configuration. Most modes are rows of the table GameModes; two have theirs here, because they exist without a
// server.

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
  bool isFtue = false;        // picked for one of the player's first battles

  const std::string& modeName() const { return config.Name; }
  std::string analyticName() const;  // modes share it up to a "#"
  std::string levelName() const;     // of the picked map, whose variants share it up to a "#"
  bool isTutorial() const { return simulationModeType == GameType::Tutorial; }
  bool isMMMode() const { return !m_IsLocal && simulationModeType != GameType::Tutorial2; }
  bool isPvp() const { return config.ShootPlayers && config.Teams > 1; }
  const std::vector<std::string>& allowedModifiers() const { return config.Modifiers; }  // battle effects; empty: all
  bool canCrate() const { return config.BigCrate >= 0; }
  bool isPartyMode() const { return config.TeamSize > 1; }
  bool isForFriends() const { return isPartyMode() && isMMMode(); }  // in survival his team are his own heroes
  std::string nameSimplifiedLoc() const { return config.NameLoc + "Smp"; }
  bool IsWinLoose() const { return isWinLoose(config); }
  int GetPlayersCount() const { return config.Teams * config.TeamSize; }
  // "[1.2-2.0)" is from 1.2 on, but before 2.0, and "(1.2+" is after it. A text of another form fits no version.
  static bool FitVersion(std::string_view versionLimit, std::string_view clientVersion);
  int GetDamageReductionIndex(int battles) const;  // step of the help for new players
  std::string_view botHFSM() const;                // the behaviour graph of its bots

  // How bots come while players gather. Each question draws anew.
  enum class Bots { Friends, Enemies };
  enum class Pace { Fast, Slow };
  float botAddTime(Bots bots, Pace pace, RandomSession& random) const;  // seconds until the next ones
  float longestBotAddTime() const;                                      // of any, at any pace
  int botAddCount(Bots bots, Pace pace, RandomSession& random) const;

  GameMatchResult GetResultFromPlace(int place) const { return resultOfPlace(config, place); }
  // What a reported place means where two sides fight; none: it is a place.
  std::optional<GameMatchResult> GetResultOfSides(int place) const {
    return IsWinLoose() ? std::optional(GameMatchResult(place)) : std::nullopt;
  }
  int ComputeWinStreak(int position, int inteamPosition, int old) const;
  float GetParticlesWinIntensity(int place) const;

  // The ambush of the mode, when it has one, goes into the match's events.
  std::optional<AmbushEvent> PrepareRuntimeConfig(RuntimeConfig& config, ConfigurationsModule& tables,
                                                  NpcsAssetCreator& npcs, int modifiersDifficulty,
                                                  RandomSession& random) const;
  // A newcomer lands where his first coins lie, which are pointed out to him.
  void PrepareFirstBattle(RuntimeConfig& config) const;
  // The effects that the mode demands. 255: they are drawn.
  void PrepareBattleModifiers(RuntimeConfig& config) const;

 private:
  GameModeSetting(GameModesRow row, GameType type);
  bool m_IsLocal = false;  // lives without a row in the table
};
