/*
 * Splits lists of names and finds the trophies at which a group of modes opens. The search parses
 * each step's reward in row order and stops at the first match.
 */
#include "framework/content/tables/ProgressTables.h"

#include "tools/json/json.h"

TABLE(PlayerLevels)
TABLE(LevelSettings)
TABLE(TrophyRoad)
TABLE(ModeSlots)
TABLE(ItemSpawns)
TABLE(ScavengeSpawnChances)

std::vector<std::string> namesIn(std::string_view list) {
  // Starting with one name means that an empty list gives one empty name, not none.
  std::vector<std::string> all(1);
  for (char letter : list)
    if (letter == ',') all.emplace_back();
    else if (letter != ' ') all.back().push_back(letter);
  return all;
}
std::vector<std::string> ModeSlotsRow::modes() const { return namesIn(Modes); }

int32_t TrophyRoad::GetModeUnlockTrophies(std::string_view unlockGroup) const {
  constexpr int32_t MODE_SLOT = 16;  // the kind of reward that unlocks a mode
  for (const TrophyRoadRow& row : rows) {
    auto reward = nlohmann::json::parse(row.Reward.text, nullptr, false);
    // Text that isn't valid JSON parses to a discarded value, which is no object, so it is skipped
    // too.
    if (!reward.is_object()) continue;
    auto type = reward.value("type", nlohmann::json());
    if ((type == MODE_SLOT || type == "ModeSlot") && reward.value("param", nlohmann::json()) == unlockGroup)
      return row.Trophies;
  }
  return -1;
}
