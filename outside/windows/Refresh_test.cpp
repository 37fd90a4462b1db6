/*
 * Checks that both requested refreshes of the player's data are held back as long as a Keyboard
 * object exists, and go out once it is destroyed.
 */
#include <doctest/doctest.h>

#include "engine/interface/Keyboard.h"
#include "game/requests/PlayerDataRequest.h"
#include "outside/journey/PlayerSession.h"

TEST_CASE_FIXTURE(PlayerSession, "newer data wait until the player has written his line") {
  REQUIRE(hasData());
  int refreshes = 0;
  expect<Server::PlayerDataRefresh>(refreshes);
  auto line = std::make_unique<engine::Keyboard>("Has anybody seen");
  player->PlanDataRefresh();
  player->StartNewDataCheck();
  for (int i = 0; i < 50; i++) step(0.1);
  CHECK(refreshes == 0);
  line.reset();
  CHECK(waitFor([&] { return refreshes == 2; }));
}
