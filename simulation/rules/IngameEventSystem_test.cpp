/*
 * Plays an ambush of two waves on a small field and checks when its zombies appear, in what order
 * and around whom.
 */
#include "simulation/rules/IngameEventSystem.h"

#include <doctest/doctest.h>

#include "simulation/ai/NpcField.h"
#include "simulation/ai/ZombieNpcSystem.h"
#include "simulation/model/AiComponents.h"
#include "simulation/model/Events.h"

TEST_CASE("An ambush warns, then raises zombies around everybody who lives, wave after wave") {
  NpcField field;
  field.npcs.zombies.push_back(field.npcs.zombies[0]);
  // The skin is what tells the two kinds of zombie apart in the checks.
  field.npcs.zombies[1].skinIndex = 1;
  AmbushEvent ambush{
      .toSpawn = {{{{0, 2}, {1, 1}}}, {{{0, 1}}}}, .firstDuration = 5, .minBetween = 20, .maxBetween = 21};
  field.config.ingameEvents = {{ambush}};
  Frame& f = field.start<ZombieNpcSystem, IngameEventSystem>();
  EntityRef heroes[] = {field.character(0, {-15, 0}), field.character(1, {15, 0}), field.character(2, {0, 0})};
  // The third hero is dead, so no zombies come for him: the first wave has 2 * 2 of kind 0 and 2 *
  // 1 of kind 1.
  f.need<LiveData>(heroes[2]).hp = 0;

  field.tick(2 * 60);
  CHECK(field.raised<EventAmbushWarning>().size() == 1);
  field.tick(3 * 60);
  CHECK(field.raised<EventAmbushStart>().size() == 1);
  std::vector<int> kinds;  // in the order in which they appear
  auto look = [&] {
    kinds.clear();
    for (auto [entity, zombie] : f.each<Zombie>()) kinds.push_back(zombie.skin);
    return kinds;
  };
  CHECK(look() == std::vector{1, 1});
  field.tick(12);
  CHECK(look() == std::vector{1, 1, 0, 0, 0, 0});
  for (auto [entity, zombie, targeting] : f.each<Zombie, AiTargeting>())
    CHECK(distance(field.place(entity), field.place(targeting.AIToFollow)) < 7);

  for (auto [entity, zombie] : f.each<Zombie>()) f.destroy(entity);
  // The bounds 20 and 21 give a pause of 20 seconds, so the second wave is there on tick 1200 from
  // here, not on 1199.
  field.tick(20 * 60 - 1);
  CHECK(look().empty());
  field.tick(1);
  CHECK(look() == std::vector{0, 0});
}
