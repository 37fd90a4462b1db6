/*
 * Draws a small random set of modifier icons in advance and then hands them out in a circle.
 * PrepareRandom() must run first, as GetRandom() returns an empty name while the set is empty.
 */
#include "game/looks/BattleModifierIcons.h"

#include "engine/core/Random.h"
#include "framework/content/ConfigurationsModule.h"
#include "framework/content/tables/ModeTables.h"
#include "framework/presets/GamePresets.h"
#include "simulation/model/RuntimeConfig.h"

namespace QV::DataPresets {

void BattleModifierIcons::PrepareRandom(ConfigurationsModule& tables) {
  constexpr int ICONS = 7;
  m_RandomPreloaded.clear();
  m_RandomCounter = 0;
  const auto& rows = tables.Need<BattleModifiers>("BattleModifiers").rows;
  for (int i = 0; i < ICONS && !rows.empty(); i++) {
    const std::string& effect = rows[size_t(engine::Random::between(0, int(rows.size())))].ModifierId;
    // Rows whose effect the program doesn't know are skipped without a new draw, so there may be
    // fewer than ICONS, and an icon may occur twice.
    if (named<BattleEffect>(effect)) m_RandomPreloaded.push_back(preset<GameModifierPreset>(effect).iconSprite);
  }
}

std::string BattleModifierIcons::GetRandom() {
  if (m_RandomPreloaded.empty()) return "";
  // Steps before reading: with 3 icons the order is 1, 2, 0.
  m_RandomCounter = (m_RandomCounter + 1) % m_RandomPreloaded.size();
  return m_RandomPreloaded[m_RandomCounter];
}

}  // namespace QV::DataPresets
