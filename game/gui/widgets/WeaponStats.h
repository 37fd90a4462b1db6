#pragma once
// What a weapon can do, compared with the weapon that its hero holds. A window's template holds a column with one row:
//
//   Stats  Column 880x490 spacing=8 + Tiles
//     Stat compared-stat
//
// The window's code fills the column: `m_Stats->show<WeaponStatGui>(weaponStats(hero, weapon, heroes))`.

#include "framework/gui/WindowKit.h"
#include "game/heroes/LegendsManager.h"
#include "simulation/enums/WeaponTypes.h"

namespace QV::Gui {

enum class WeaponStatFormat { Flat, Percent, PerSec, Meters };

struct WeaponStat {
  std::string text;
  WeaponStatFormat format;
  float value;
  std::optional<float> used;  // of the weapon that the hero holds; none: it is this one
  float most = 0;             // of all weapons in the game

  float gain() const;
  Color color() const;  // green: more than the weapon that the hero holds, red: less
  std::string written(const LocalizationModule& texts) const;
};

class WeaponStatGui : public GUIElement {
 public:
  void show(const WeaponStat& stat);
  FIELDS(m_What, m_Track, m_Value, m_Better)

 private:
  Ref<Label> m_What, m_Value;
  Ref<Bar> m_Track;
  Ref<Image> m_Better;
};

// How far a value of a weapon can grow in a battle, and in how many steps.
struct BattleUpgrade {
  WeaponUpgrade upgrade;
  int steps;
  WeaponStat most;
};

class BattleUpgradeLineGui : public GUIElement {
 public:
  void show(const BattleUpgrade& upgrade);
  FIELDS(m_Icon, m_MaxValue, m_Indicators)

 private:
  Ref<Image> m_Icon;
  Ref<Label> m_MaxValue;
  Ref<Tiles> m_Indicators;
};

std::vector<WeaponStat> weaponStats(const Meta::PlayerLegend& hero, const WeaponConcreteTier& weapon,
                                    const Meta::LegendsManager& heroes);  // what counts most comes first
std::vector<BattleUpgrade> battleUpgrades(const Meta::PlayerLegend& hero, const WeaponConcreteTier& weapon);

}  // namespace QV::Gui
