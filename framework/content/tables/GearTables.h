#pragma once
// Gear: what the pieces are, what they add at each quality, what it costs to make them better.

#include "framework/content/config/ConfigurationBase.h"
#include "lockstep/numbers/RandomSession.h"

inline constexpr size_t GEAR_QUALITIES = 11;

// A cell such as hp-scope-3: a stat, the name of a bonus, and a level. Any other cell, such as max-level, isn't split:
// all of it is the `key`.
struct BaseKey {
  enum { Hp, Kevlar, Damage, Npc, None = -1 };
  int32_t type = None;
  std::string key;
  int32_t level = 0;
  std::string SearchKey() const;  // the cell without its level: "hp-scope"
};
const CellFormat& formatOf(const BaseKey*);

// Columns Q0 to Q10.
struct QualityBoosts : std::array<uint16_t, GEAR_QUALITIES> {
  static bool fits(std::string_view header);
  void newLine() { fill(0); }
  bool read(std::string_view header, std::string_view cell);
};
struct waBaseRow {
  COLUMN(BaseKey, KeyLevel);
  COLUMNS(QualityBoosts, boosts);  // thousandths
};
struct waBase : ConfigurationTable<waBaseRow> {
  QualityBoosts levelLimits{};            // highest level that a piece of each quality can reach
  std::vector<QualityBoosts> npcBonuses;  // one entry for each level
  // In thousandths: the bonus of zombies, mercenaries and others who aren't players.
  uint16_t GetNpcBoost(int32_t level, int32_t quality) const;
  void RebuildIndex() override;
};

// Columns Skill0 to Skill10.
struct QualitySkills : std::vector<std::string> {
  static bool fits(std::string_view header);
  void newLine() { clear(); }
  bool read(std::string_view header, std::string_view cell);
};
struct waDefinitionRow {
  COLUMN(std::string, Key);
  COLUMN(int32_t, Slot);
  COLUMN(std::string, Base1);  // "hp-scope": a key of waBase without its level
  COLUMN(std::string, Base2);
  COLUMNS(QualitySkills, skills);  // keys of waSkills; empty: none at that quality
};
struct waDefinition : ConfigurationTable<waDefinitionRow> {
  int32_t GetRandomInslot(int32_t slot, RandomSession& random) const;  // a row's index; -1 when the slot has none
};

// One column for each hero. The index is his HeroName or his PlayerAbility: the two have the same order.
struct HeroValues : std::vector<int32_t> {
  static bool fits(std::string_view header);
  void newLine() {}
  bool read(std::string_view header, std::string_view cell);
};
struct waSkillsRow {
  COLUMN(std::string, Key);  // in "wa-hp-1", the part between the hyphens names the kind of skill
  COLUMNS(HeroValues, values);
};
struct waSkills : ConfigurationTable<waSkillsRow> {};

struct waMergingsRow {
  COLUMN(int32_t, item1Quality);
  COLUMN(std::string, Item2);  // s3: the same piece of quality 3; t3: any piece for the same slot
  COLUMN(std::string, Item3);
};
struct waMergings : ConfigurationTable<waMergingsRow> {};

struct waSlotLevelsRow {
  COLUMN(int32_t, Level);
  COLUMN(int32_t, Bucks);  // what reaching this level costs
  COLUMN(int32_t, Blueprints);
};
struct waSlotLevels : ConfigurationTable<waSlotLevelsRow> {};
