/*
 * Adds finished battles to the player's statistics and writes them as text for reports.
 * SetBattleEnd files each result under its mode's analytics name, and the totals and reports are
 * worked out from that map whenever they are asked for. Tutorials have an entry in the same map,
 * which IsCountedInAllPlayedBattles keeps out of totals, usage and reports.
 */
#include "game/flow/player/BattleAnalyticsData.h"

#include <cstdio>

#include "engine/core/Log.h"

namespace QV::Meta {

// A lower value changes only current: best and season keep the highest streak they have seen.
void WinStreakData::SetCurrent(int32_t value) {
  current = value;
  best = std::max(best, value);
  season = std::max(season, value);
}

InBattleUsage& InBattleUsage::operator+=(const InBattleUsage& battle) {
  ability += battle.ability;
  gadget += battle.gadget;
  dash += battle.dash;
  coins += battle.coins;
  heroKill += battle.heroKill;
  npcKill += battle.npcKill;
  return *this;
}

}  // namespace QV::Meta

namespace QV::Analytics {

bool BattleAnalyticsData::IsCountedInAllPlayedBattles(std::string_view analyticsName) {
  return !analyticsName.empty() && analyticsName != "Tutorial";
}

GameModeStats& BattleAnalyticsData::tutorial() { return gameModsData["Tutorial"]; }

// The pointer to a member picks which count is summed, so battles and wins share one loop and
// leave out the same modes.
int BattleAnalyticsData::total(int32_t GameModeStats::*count) const {
  int sum = 0;
  for (const auto& [name, stats] : gameModsData)
    if (IsCountedInAllPlayedBattles(name)) sum += stats.*count;
  return sum;
}

// Looks the mode up with find, as operator[] would add an entry and can't be used on a const map.
int BattleAnalyticsData::GetPlayerBattles(const std::string& analyticsName) const {
  auto found = gameModsData.find(analyticsName);
  return found == gameModsData.end() ? 0 : found->second.played;
}

void BattleAnalyticsData::SetBattleEnd(const std::string& analyticsName, int place, bool consideredAsWin) {
  // A name that is empty or all whitespace is logged and the battle isn't counted, so no nameless
  // entry gets into the map.
  if (analyticsName.find_first_not_of(" \t\r\n") == analyticsName.npos)
    return engine::logError("Empty Analitics key!!!");
  GameModeStats& stats = gameModsData[analyticsName];
  stats.played++;
  stats.seasonPlayed++;
  stats.resultSum += place;
  if (consideredAsWin) {
    stats.wins++;
    stats.seasonWins++;
  }
}

void BattleAnalyticsData::AddBattleUsage(std::string_view analyticsName, const InBattleUsage& battle) {
  if (!IsCountedInAllPlayedBattles(analyticsName)) return;
  battleDataAllTime += battle;
  battleDataSeason += battle;
}

// Each mode becomes an object of its own, in the order of the map, which is by name. Without a
// counted mode the result is "[]".
static std::string summary(const GameModeMap& modes, const std::function<std::string(const GameModeStats&)>& number) {
  std::string text;
  for (const auto& [name, stats] : modes)
    if (BattleAnalyticsData::IsCountedInAllPlayedBattles(name))
      text += (text.empty() ? "{\"" : ", {\"") + name + "\" : " + number(stats) + "}";
  return "[" + text + "]";
}
static std::string withDecimals(float number) {  // with one to three decimals
  char text[32];
  std::snprintf(text, sizeof text, "%.3f", double(number));
  // Cuts zeros from the end but leaves one after the point: "2.500" becomes "2.5", "1.000" becomes
  // "1.0", and "0.333" stays.
  std::string_view written = text;
  while (written.ends_with('0') && !written.ends_with(".0")) written.remove_suffix(1);
  return std::string(written);
}
std::string BattleAnalyticsData::GetAnalyticsBattles() const {
  return summary(gameModsData, [](auto& stats) { return std::to_string(stats.played); });
}
std::string BattleAnalyticsData::GetAnalyticsWins() const {
  return summary(gameModsData, [](auto& stats) { return std::to_string(stats.wins); });
}
std::string BattleAnalyticsData::GetAnalyticsAvargePlace() const {
  return summary(gameModsData, [](auto& stats) { return withDecimals(stats.avargeResult()); });
}

}  // namespace QV::Analytics
