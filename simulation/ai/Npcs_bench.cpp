/*
 * Measures how long one frame takes with 40 zombies and four characters on the field.
 */
#include "simulation/ai/NpcField.h"
#include "simulation/ai/ZombieNpcSystem.h"
#include "simulation/combat/AutoaimSystem.h"
#include "tools/bench/Bench.h"

// A horde round four heroes: navigation, physics, aiming and behaviour together.
BENCH(horde) {
  auto field = std::make_shared<NpcField>();
  field->start<AutoaimSystem, ZombieNpcSystem>();
  for (int slot = 0; slot < 4; slot++)
    field->frame->need<LiveData>(field->character(slot, {slot * 10 - 15, 0})).hp = 60000;
  // Eight columns from x = -21 to 21, in five rows from y = -16 to 16.
  for (int i = 0; i < 40; i++) field->zombie({i % 8 * 6 - 21, i / 8 * 8 - 16});
  // A second passes before measuring; the lambda shares ownership of the field.
  field->tick(60);
  return {.what = "40 zombies that hunt, a frame", .ours = [field] { field->tick(); }, .goal = 1, .limitMs = 1};
}
