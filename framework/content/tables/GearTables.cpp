/*
 * Reads the gear tables' special cells and column groups, and answers lookups on them. For a
 * group, fits decides whether a header belongs to it, and read relies on that answer: it uses the
 * parsed number or hero without a further check.
 */
#include "framework/content/tables/GearTables.h"

#include "framework/content/tables/HeroTables.h"

TABLE(waBase)
TABLE(waDefinition)
TABLE(waSkills)
TABLE(waMergings)
TABLE(waSlotLevels)

static constexpr std::string_view TYPE_TEXTS[] = {"hp", "kev", "dmg", "npc"};

static bool readKeyLevel(std::string_view cell, BaseKey& value) {
  size_t first = cell.find('-'), last = cell.rfind('-');
  // The result for a cell that isn't split, such as max-level with its single hyphen. For
  // hp-scope-3 the hyphens are at 2 and 8, which gives Hp, "scope" and 3.
  value = {BaseKey::None, std::string(cell)};
  if (first == cell.npos || first == 0 || first == last) return true;
  // The index in TYPE_TEXTS becomes the type, so its order must match the enum in BaseKey.
  for (int32_t type = 0; type < int32_t(std::size(TYPE_TEXTS)); type++)
    if (cell.substr(0, first) == TYPE_TEXTS[type]) value.type = type;
  value.key = cell.substr(first + 1, last - first - 1);
  return readCell(cell.substr(last + 1), value.level) && value.level >= 0;
}
const CellFormat& formatOf(const BaseKey*) {
  static constexpr CellFormat FORMAT = {
      "string", "a stat, a name and a level", true,
      [](std::string_view cell, void* value) { return readKeyLevel(cell, *static_cast<BaseKey*>(value)); }};
  return FORMAT;
}
std::string BaseKey::SearchKey() const { return type == None ? key : std::string(TYPE_TEXTS[type]) + "-" + key; }

// The number after a column's name: 3 for the header Q3 and the name Q. -1 if the header belongs to another column.
static int32_t numberAfter(std::string_view name, std::string_view header) {
  int32_t number = -1;
  // Q10 gives 10, but Q11 gives -1, as the arrays have only 11 places.
  return header.starts_with(name) && readCell(header.substr(name.size()), number) && number < int32_t(GEAR_QUALITIES)
             ? number
             : -1;
}

bool QualityBoosts::fits(std::string_view header) { return numberAfter("Q", header) >= 0; }
bool QualityBoosts::read(std::string_view header, std::string_view cell) {
  return readCell(cell, at(size_t(numberAfter("Q", header))));
}

void waBase::RebuildIndex() {
  // Starts from nothing, so that a second call leaves no bonuses of rows that are gone.
  npcBonuses.clear();
  levelLimits = {};
  for (const waBaseRow& row : rows) {
    if (row.KeyLevel.key == "max-level") levelLimits = row.boosts;
    if (row.KeyLevel.type != BaseKey::Npc) continue;
    size_t level = size_t(row.KeyLevel.level);
    // Rows may come in any order. Levels skipped on the way stay at zero.
    if (npcBonuses.size() <= level) npcBonuses.resize(level + 1);
    npcBonuses[level] = row.boosts;
  }
}
uint16_t waBase::GetNpcBoost(int32_t level, int32_t quality) const {
  // Must come first: with no entries, the upper bound below would be -1, less than the lower one.
  if (npcBonuses.empty()) return 0;
  const QualityBoosts& boosts = npcBonuses[size_t(std::clamp(level, 0, int32_t(npcBonuses.size()) - 1))];
  return boosts[size_t(std::clamp(quality, 0, int32_t(boosts.size()) - 1))];
}

bool QualitySkills::fits(std::string_view header) { return numberAfter("Skill", header) >= 0; }
bool QualitySkills::read(std::string_view, std::string_view cell) {
  // The place comes from the order of the columns, not from the header's number.
  push_back(std::string(cell));
  return true;
}

int32_t waDefinition::GetRandomInslot(int32_t slot, RandomSession& random) const {
  std::vector<int32_t> fitting;
  for (size_t i = 0; i < rows.size(); i++)
    if (rows[i].Slot == slot) fitting.push_back(int32_t(i));
  // Returns an index into rows, not into fitting. An empty slot uses up no random number.
  return fitting.empty() ? -1 : fitting[size_t(random.nextInt(0, int32_t(fitting.size())))];
}

bool HeroValues::fits(std::string_view header) { return named<HeroName>(header).has_value(); }
bool HeroValues::read(std::string_view header, std::string_view cell) {
  size_t ability = size_t(*named<HeroName>(header));
  // Heroes' columns can come in any order; places not yet read hold 0.
  if (size() <= ability) resize(ability + 1);
  return readCell(cell, (*this)[ability]);
}
