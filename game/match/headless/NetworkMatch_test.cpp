/*
 * Plays matches on four devices over delayed, jittery lines and checks that prediction and
 * rollback leave no trace: the devices agree, and each event is told once.
 */
#include "game/match/headless/NetworkMatch.h"

#include <doctest/doctest.h>

#include "simulation/model/Events.h"

TEST_CASE("a match over a bad network is the same one on each device") {
  NetworkMatch match(4, {.seed = 11, .recording = true}, {.delay = 80, .jitter = 40, .loss = 3});
  for (int tick = 0; tick < 60 * 30; tick++) match.tick();
  for (auto& device : match.devices) {
    CHECK(device->log == "");
    // After 1800 ticks the verified frame must be past 1740, so it may trail by less than a
    // second.
    CHECK(device->session->verified().Number > 60 * 29);
    CHECK_FALSE(device->session->desync());
  }
}

TEST_CASE("a shot is told once, however often its direction was guessed wrongly") {
  NetworkMatch match(4, {.mode = "HeadHunter", .seed = 5, .recording = true}, {.delay = 100, .jitter = 20});
  int told = 0;
  std::set<std::tuple<int32_t, int32_t, bool>> shots;
  auto heard = match.devices[0]->session->events.Subscribe<EventShoot>([&](const EventShoot& shot, int32_t tick) {
    told++;
    shots.emplace(tick, shot.shootSource.index, shot.primary);
  });
  for (int tick = 0; tick < 60 * 30; tick++) match.tick();
  CHECK(shots.size() > 100);
  // The set keeps one entry for each tick, shooter and kind of shot, so a shot told again would
  // raise `told` alone.
  CHECK(told == int(shots.size()));
}
