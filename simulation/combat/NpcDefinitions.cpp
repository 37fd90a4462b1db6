/*
 * Looks up units by weighted draw, spawn steps by time and zombies by level, without changing the
 * configured lists.
 */
#include "simulation/combat/NpcDefinitions.h"

uint8_t SpawnGroup::GetRandom(RandomSession& random) const {
  int32_t drawn = random.nextInt(0, totalChance());
  // Totals ascend, so the first one above the draw wins: with 10, 10 and 40, draws 10 to 39 take
  // the third unit.
  for (const UnitGroup& unit : possibles)
    if (unit.probability > drawn) return unit.skin;
  return possibles.empty() ? uint8_t(0) : possibles.front().skin;
}

const SpawnData* NpcDefinitions::GetSpawnData(int round, int secondsInRound) const {
  if (round < 0 || size_t(round) >= spawnerSettings.size()) return nullptr;
  const SpawnData* current = nullptr;
  // Steps must ascend, since the last match wins.
  for (const SpawnData& step : spawnerSettings[size_t(round)])
    if (step.fromTime < secondsInRound) current = &step;
  return current;
}

const ZombieDefinition* NpcDefinitions::GetClosestZombie(int level) const {
  const ZombieDefinition* closest = nullptr;
  for (const ZombieDefinition& zombie : zombies) {
    if (zombie.level == level) return &zombie;
    if (zombie.level > level && (!closest || zombie.level < closest->level)) closest = &zombie;
  }
  return closest || zombies.empty() ? closest : &zombies.front();
}
