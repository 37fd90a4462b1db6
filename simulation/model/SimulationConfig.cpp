/*
 * Keeps a list of numbers per battle effect, indexed by the effect's value, and answers with an
 * empty list or zero for whatever was never set.
 */
#include "simulation/model/SimulationConfig.h"

void BattleEffectsConfig::SetData(BattleEffect effect, std::vector<Fixed> values) {
  // Effects skipped by the growth get empty lists.
  if (m_Values.size() <= size_t(effect)) m_Values.resize(size_t(effect) + 1);
  m_Values[size_t(effect)] = std::move(values);
}

std::span<const Fixed> BattleEffectsConfig::GetForBattleEffect(BattleEffect effect) const {
  return size_t(effect) < m_Values.size() ? std::span<const Fixed>(m_Values[size_t(effect)]) : std::span<const Fixed>();
}

Fixed BattleEffectsConfig::value(BattleEffect effect, size_t number) const {
  std::span<const Fixed> values = GetForBattleEffect(effect);
  return number < values.size() ? values[number] : Fixed();
}
