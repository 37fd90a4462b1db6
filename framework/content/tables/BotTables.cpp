/*
 * Picks bots, win streaks and looks to suit a difficulty. While a sheet is read, the series
 * members gather the cells of each line into lists; RebuildIndex() then puts lists or rows in the
 * order that the lookups need. A lookup finds the row for a difficulty, and the row's draws go
 * through drawWeighted() with the caller's RandomSession.
 */
#include "framework/content/tables/BotTables.h"

#include <numeric>

#include "framework/content/config/ContentLog.h"

TABLE(Bots)
TABLE(BotGroups)
TABLE(BotWinstreakSettings)
TABLE(BotCustomizations)

size_t drawWeighted(std::span<const int32_t> weights, RandomSession& random) {
  // With weights 20, 30, 50 and a draw of 35, index 0 leaves 15, and 30 > 15 gives index 1. A
  // weight of 0 is never above what is left, so it isn't drawn.
  int32_t left = random.nextInt(0, std::accumulate(weights.begin(), weights.end(), 0));
  for (size_t i = 0; i < weights.size(); i++) {
    if (weights[i] > left) return i;
    left -= weights[i];
  }
  return 0;
}

bool BotChances::fits(std::string_view header) {
  for (size_t i = 1; i < header.size(); i++)
    if (header[i - 1] == 'B' && header[i] >= '0' && header[i] <= '9') return true;
  return false;
}
bool BotChances::read(std::string_view, std::string_view cell) {
  size_t colon = cell.find(':');
  int32_t chance = 0;
  // "25:Sniper" gives chance 25 and botId "Sniper". A cell without a colon, a bot or a weight of
  // at least 1 is skipped, yet not called malformed.
  if (colon == cell.npos || colon + 1 == cell.size() || !readCell(cell.substr(0, colon), chance) || chance < 1)
    return true;
  push_back({chance, std::string(cell.substr(colon + 1))});
  return true;
}

void BotGroups::RebuildIndex() {
  for (size_t i = 0; i < rows.size(); i++) {
    if (rows[i].possibleBots.empty()) contentlog::error("Missconfigured bot group row " + std::to_string(i));
    std::stable_sort(rows[i].possibleBots.begin(), rows[i].possibleBots.end(),
                     [](auto& a, auto& b) { return a.chance > b.chance; });
  }
}
// Rows must stand in the sheet by rising Difficulty, as nothing sorts them here. With rows 1, 3
// and 5, difficulty 0 gets row 1 and 9 gets row 5, but 4 reports an error and gets row 1.
const BotGroupsRow* BotGroups::GetRow(int32_t difficulty) const {
  if (rows.empty()) return nullptr;
  if (rows.front().Difficulty >= difficulty) return &rows.front();
  if (difficulty >= rows.back().Difficulty) return &rows.back();
  for (const BotGroupsRow& row : rows)
    if (row.Difficulty == difficulty) return &row;
  contentlog::error("Missconfigured bot group for rank difficulty " + std::to_string(difficulty));
  return &rows.front();
}

bool WinStreakGroups::fits(std::string_view header) {
  int32_t limit = 0;
  return readCell(header, limit);
}
bool WinStreakGroups::read(std::string_view header, std::string_view cell) {
  // Ranges join up when headers rise from left to right: 2, 5, 10 give 0 to 2, 3 to 5, 6 to 10.
  WinStreakGroup group{empty() ? 0 : back().to + 1};
  if (readCell(header, group.to) && readCell(cell, group.chance)) push_back(group);
  return true;
}
int32_t BotWinstreakSettingsRow::GetRandomValue(RandomSession& random) const {
  if (groups.empty()) return 0;
  std::vector<int32_t> chances;
  for (const WinStreakGroup& group : groups) chances.push_back(group.chance);
  const WinStreakGroup& group = groups[drawWeighted(chances, random)];
  // The + 1 is there so that the upper limit can be drawn too.
  return random.nextInt(group.from, group.to + 1);
}
void BotWinstreakSettings::RebuildIndex() {
  // rowFor() stops at the first row that is high enough, so rows must rise.
  std::stable_sort(rows.begin(), rows.end(), [](auto& a, auto& b) { return a.Difficulty < b.Difficulty; });
}

// The first row whose Difficulty is high enough; if there is none, the last row.
template <class Row> static const Row* rowFor(const std::vector<Row>& rows, int32_t difficulty) {
  for (const Row& row : rows)
    if (row.Difficulty >= difficulty) return &row;
  return rows.empty() ? nullptr : &rows.back();
}
const BotWinstreakSettingsRow* BotWinstreakSettings::GetWinstreakRow(int32_t mmDifficulty) const {
  return rowFor(rows, mmDifficulty);
}
const BotCustomizationsRow* BotCustomizations::GetCustomizationRow(int32_t mmDifficulty) const {
  // These rows aren't sorted after filling, so the sheet itself must list them by rising
  // Difficulty.
  return rowFor(rows, mmDifficulty);
}

int32_t BotCustomizationsRow::GetRandomTitleGroup(RandomSession& random) const {
  return int32_t(drawWeighted(Title, random));
}
int32_t BotCustomizationsRow::GetRandomIcoGroup(RandomSession& random) const {
  return int32_t(drawWeighted(Icon, random));
}
int32_t BotCustomizationsRow::GetRandomSkinGroup(RandomSession& random) const {
  return int32_t(drawWeighted(Skin, random));
}
int32_t BotCustomizationsRow::GetRandomTrailGroup(RandomSession& random) const {
  return int32_t(drawWeighted(Trail, random));
}
int32_t BotCustomizationsRow::GetRandomPodGroup(RandomSession& random) const {
  return int32_t(drawWeighted(DropPod, random));
}
