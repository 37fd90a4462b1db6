#include "game/match/headless/NetworkMatch.h"

#include <doctest/doctest.h>

TEST_CASE("a match over a bad network is the same one on each device") {
  NetworkMatch match(4, {.seed = 11, .recording = true}, {.delay = 80, .jitter = 40, .loss = 3});
  for (int tick = 0; tick < 60 * 30; tick++) match.tick();
  for (auto& device : match.devices) {
    CHECK(device->log == "");
    CHECK(device->session->verified().Number > 60 * 29);
    CHECK_FALSE(device->session->desync());
  }
}
