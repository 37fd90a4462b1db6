#pragma once
// What the player has done in battles so far. The server keeps it; the client counts each finished battle, too, so that
// screens needn't wait for the next download.

#include <map>

#include "tools/names/Fields.h"

namespace QV::Meta {

struct GameTimeRaw {  // seconds
  int64_t battleTimeAll = 0, menuTimeAll = 0, battleTimeSeason = 0, menuTimeSeason = 0;
};

struct WinStreakData {
  int32_t current = 0, best = 0, season = 0;
  void SetCurrent(int32_t value);
};

struct InBattleUsage {
  int32_t ability = 0, gadget = 0, dash = 0, coins = 0, heroKill = 0, npcKill = 0;
  InBattleUsage& operator+=(const InBattleUsage& battle);
};

template <class Each> void fields(GameTimeRaw& r, Each each) {
  each("ba", r.battleTimeAll);
  each("ma", r.menuTimeAll);
  each("bs", r.battleTimeSeason);
  each("ms", r.menuTimeSeason);
}
template <class Each> void fields(WinStreakData& r, Each each) {
  each("c", r.current);
  each("b", r.best);
  each("s", r.season);
}
template <class Each> void fields(InBattleUsage& r, Each each) {
  each("a", r.ability);
  each("g", r.gadget);
  each("d", r.dash);
  each("c", r.coins);
  each("kh", r.heroKill);
  each("kn", r.npcKill);
}

}  // namespace QV::Meta

namespace QV::Analytics {
using namespace Meta;

struct GameModeStats {
  int32_t wins = 0, played = 0;
  int32_t resultSum = 0;  // all places that the player reached, added up
  int32_t seasonWins = 0, seasonPlayed = 0;
  float avargeResult() const { return played == 0 ? 0 : float(resultSum) / float(played); }
};
template <class Each> void fields(GameModeStats& r, Each each) {
  each("wins", r.wins);
  each("played", r.played);
  each("resultSum", r.resultSum);
  each("sw", r.seasonWins);
  each("sp", r.seasonPlayed);
}
using GameModeMap = std::map<std::string, GameModeStats>;  // by the mode's analytics name

struct BattleAnalyticsData {
  static constexpr int WIN_STREAK_SHOW = 2;

  std::string lastBattleId;
  GameModeMap gameModsData;
  std::map<std::string, int32_t> killedByHeroCount;
  InBattleUsage battleDataAllTime, battleDataSeason;
  GameTimeRaw gameTime;
  WinStreakData winStreakData;

  static bool IsCountedInAllPlayedBattles(std::string_view analyticsName);  // all but tutorials
  int GetTotalPlayedBattles() const { return total(&GameModeStats::played); }
  int GetTotalWins() const { return total(&GameModeStats::wins); }
  bool firstBattleMissing() const { return GetTotalPlayedBattles() < 1; }
  int GetPlayerBattles(const std::string& analyticsName) const;
  int currentWinStreak() const { return winStreakData.current; }
  GameModeStats& tutorial();

  void SetBattleEnd(const std::string& analyticsName, int place, bool consideredAsWin);
  void AddBattleUsage(std::string_view analyticsName, const InBattleUsage& battle);

  // For reports: [{"Deathmatch" : 12}, {"Plunder" : 3}]
  std::string GetAnalyticsBattles() const;
  std::string GetAnalyticsWins() const;
  std::string GetAnalyticsAvargePlace() const;

 private:
  int total(int32_t GameModeStats::*count) const;
};

}  // namespace QV::Analytics
