/*
 * Checks the weighted draw, the choice of a spawn step by time and the search by level on small
 * hand-made tables.
 */
#include "simulation/combat/NpcDefinitions.h"

#include <doctest/doctest.h>

TEST_CASE("Kinds of a group come as often as their chances say") {
  SpawnGroup group;
  group.AddVariant(4, 10);
  group.AddVariant(5, 0);
  group.AddVariant(6, 30);
  RandomSession random(1);
  std::array<int, 7> seen{};
  for (int i = 0; i < 4000; i++) seen.at(group.GetRandom(random))++;
  // The totals are 10, 10 and 40: no draw can give 5, and 4 gets about a quarter of 4000.
  CHECK(seen[5] == 0);
  CHECK(seen[4] > 900);
  CHECK(seen[4] < 1100);
}

TEST_CASE("The last step that has begun counts, in each round") {
  NpcDefinitions npcs;
  npcs.spawnerSettings = {{{0}, {60}}, {{5}}};
  // The comparison is strict, so a step from 0 hasn't begun at 0.
  CHECK(npcs.GetSpawnData(0, 0) == nullptr);
  CHECK(npcs.GetSpawnData(0, 60)->fromTime == 0);
  CHECK(npcs.GetSpawnData(0, 61)->fromTime == 60);
  CHECK(npcs.GetSpawnData(1, 6)->fromTime == 5);
  CHECK(npcs.GetSpawnData(2, 99) == nullptr);
  CHECK(npcs.GetSpawnData(-1, 99) == nullptr);
}

TEST_CASE("The closest zombie is never a weaker one, unless all are") {
  NpcDefinitions npcs;
  CHECK(npcs.GetClosestZombie(3) == nullptr);
  for (uint8_t level : {5, 2, 4}) npcs.zombies.emplace_back().level = level;
  CHECK(npcs.GetClosestZombie(3)->level == 4);
  CHECK(npcs.GetClosestZombie(9)->level == 5);
}
