/*
 * Keeps count of battles and unlocked nodes in the records of a player's heroes, and ties these
 * records to the short keys of their JSON form. The `fields` functions pair each key with its
 * member, and HeroesDataRaw reaches the nested records through its own members. The upgrade path
 * has its own reader and writer instead, since its rows are arrays in memory but objects in the
 * text.
 */
#include "game/heroes/roster/HeroRecords.h"

#include "framework/content/config/JsonRecord.h"
#include "tools/json/json.h"

using nlohmann::json;

void HeroWeaponDataRaw::AddPlayerdBattle() {
  // A weapon without an entry gets one with zeros here, so its first battle makes both counters 1.
  BattlePlayed& battles = battleData[selected];
  battles.totalBattles++;
  battles.seasonBattles++;
}
int32_t HeroWeaponDataRaw::GetTotalBattles() const {
  int32_t sum = 0;
  for (const auto& [weapon, battles] : battleData) sum += battles.totalBattles;
  return sum;
}

bool HeroPathDataRaw::IsPurchased(int level, int row, int inRowIndex) const {
  // Negative numbers must be turned away before the casts to size_t, which would make them huge.
  if (level < 1 || row < 0 || inRowIndex < 0 || inRowIndex > 2 || size_t(level) > levels.size()) return false;
  const auto& rows = levels[size_t(level) - 1];
  return size_t(row) < rows.size() && rows[size_t(row)][size_t(inRowIndex)];
}
void HeroPathDataRaw::Purchase(int level, int row, int inRowIndex) {
  if (level < 1 || row < 0 || inRowIndex < 0 || inRowIndex > 2) return;
  // The lists grow only as far as needed: Purchase(9, 0, 0) on an empty path makes nine levels, of
  // which the first eight have no rows. New rows start with all three nodes locked.
  if (levels.size() < size_t(level)) levels.resize(size_t(level));
  auto& rows = levels[size_t(level) - 1];
  if (rows.size() <= size_t(row)) rows.resize(size_t(row) + 1);
  rows[size_t(row)][size_t(inRowIndex)] = true;
}

template <class Each> void fields(HeroSkinDataRaw& r, Each each) {
  each("unlck", r.unlocked);
  each("sh", r.showed);
}
template <class Each> void fields(HeroWeaponDataRaw& r, Each each) {
  each("slct", r.selected);
  each("own", r.owned);
  each("bat", r.battleData);
}
template <class Each> void fields(HeroDataRaw& r, Each each) {
  each("skns", r.skins);
  each("selected", r.selected);
  each("l", r.level);
  each("c", r.cards);
  each("trail", r.selectedTrail);
  each("dpad", r.selectedDropPad);
  each("lvlShown", r.levelShown);
  each("path", r.heroPath);
  each("weapons", r.weapons);
  each("lvlBatt", r.battlesFromLevelUp);
}
template <class Each> void fields(HeroesDataRaw& r, Each each) {
  each("heroes", r.heroes);
  each("selected", r.selected);
  each("startHero", r.startHero);
}

static void readJson(const json& from, HeroPathDataRaw& path) {
  path.levels.clear();
  for (const json& level : from) {
    auto& rows = path.levels.emplace_back();
    // A flag that is absent counts as locked; a row that isn't an object makes value() throw.
    for (const json& row : level) rows.push_back({row.value("m", false), row.value("l", false), row.value("r", false)});
  }
}
static void writeJson(json& to, HeroPathDataRaw& path) {
  // Without this, a path that has no levels would be written as null and not as an empty list.
  to = json::array();
  for (const auto& rows : path.levels) {
    json& level = to.emplace_back(json::array());
    for (const auto& row : rows) level.push_back({{"m", row[0]}, {"l", row[1]}, {"r", row[2]}});
  }
}

JSON_RECORD(HeroesDataRaw)
HeroesDataRaw HeroesDataRaw::fromJson(std::string_view text) { return jsonfields::fromText<HeroesDataRaw>(text); }
std::string HeroesDataRaw::ToJson() const { return jsonfields::toText(*this); }
