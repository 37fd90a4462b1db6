/*
 * Stores booster values by type, variant and tier, and answers with an empty set of values
 * whenever one of the three is not there. missingHealthSteps turns lost health into whole steps.
 */
#include "simulation/combat/BoosterConfigs.h"

#include "simulation/model/LiveComponents.h"
#include "simulation/model/RuntimePlayer.h"

void BoosterConfigs::SetData(BoosterType type, uint8_t variant, Tiers tiers) {
  if (m_Values.size() <= size_t(type)) m_Values.resize(size_t(type) + 1);
  auto& variants = m_Values[size_t(type)];
  if (variants.size() <= variant) variants.resize(variant + 1u);
  variants[variant] = std::move(tiers);
}

BoosterValues BoosterConfigs::GetForBooster(BoosterType type, uint8_t data, int tier) const {
  if (size_t(type) >= m_Values.size() || data >= m_Values[size_t(type)].size() || tier < 1) return {};
  // Tier 1 is at index 0, and tiers above 5 count as 5. The result is a view into m_Values, so
  // SetData must not run while it is in use.
  return {m_Values[size_t(type)][data][size_t(std::min(tier, TIERS)) - 1]};
}

BoosterValues BoosterConfigs::GetForPlayer(BoosterType type, const RuntimePlayer* player, uint8_t data) const {
  return player ? GetForBooster(type, data, player->boosters.GetBoosterTier(type, data)) : BoosterValues{};
}

int missingHealthSteps(const LiveData& live, Fixed percentPerStep) {
  int step = percentPerStep.floor();
  if (live.hp >= live.maxHP || step <= 0) return 0;
  // With 55 of 100 health and steps of 10 percent, 45 / 10 gives 4. The check above also keeps a
  // maxHP of 0 out of the division.
  return (live.maxHP - live.hp) * 100 / live.maxHP / step;
}
