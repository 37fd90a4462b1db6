#include "game/match/view/LoadingShare.h"

#include <doctest/doctest.h>
#include <unistd.h>

static engine::Task<> load(int& made) {
  QV::Game::LoadingShare share;
  for (; made < 100; co_await share.pause()) {
    if (made++ == 0) usleep(6000);  // more than a frame's share
  }
}

TEST_CASE("A frame loads what its time allows, but in a repeatable run a fixed number of things") {
  engine::Engine engine;
  for (const bool isRepeatable : {false, true}) {
    engine::ScriptedRun::isRepeatable = isRepeatable;
    int made = 0;
    const auto loading = load(made);
    CHECK(made == (isRepeatable ? 30 : 1));
    while (!loading.isDone()) engine.step(0.02);
  }
  engine::ScriptedRun::isRepeatable = false;
}
