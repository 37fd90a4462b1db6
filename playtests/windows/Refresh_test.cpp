/*
 * Checks when newer data may break in on what the player is doing. A refresh waits while he
 * writes, and a quiet one also waits while a dialog is open, though not without end. A dialog that
 * counts down to midnight gets the new day's data while it is still open. The tests count the
 * PlayerDataRefresh events while time is moved on.
 */
#include <doctest/doctest.h>

#include "engine/interface/Keyboard.h"
#include "game/flow/events/FlowEvents.h"
#include "game/requests/PlayerDataRequest.h"
#include "playtests/journey/PlayerSession.h"
#include "playtests/windows/HomeRun.h"

TEST_CASE_FIXTURE(PlayerSession, "newer data wait until the player has written his line") {
  REQUIRE(hasData());
  int refreshes = 0;
  expect<Server::PlayerDataRefresh>(refreshes);
  // The keyboard is open as long as this object lives. Resetting it lets both refreshes through
  // that were asked for meanwhile, hence the 2 below.
  auto line = std::make_unique<engine::Keyboard>("Has anybody seen");
  player->PlanDataRefresh();
  player->StartNewDataCheck();
  for (int i = 0; i < 50; i++) step(0.1);
  CHECK(refreshes == 0);
  line.reset();
  CHECK(waitFor([&] { return refreshes == 2; }));
}

TEST_CASE_FIXTURE(HomeRun, "what time alone has brought closes no dialog, unless it stays open for ten minutes") {
  int refreshes = 0;
  container().get<EventAggregator>().Subscribe<Server::PlayerDataRefresh>(&*player, [&](auto&) { refreshes++; });
  publish(Events::GameFlowEnterMenu{});
  // Starts counting from 0 at each call and always runs the whole time, in steps of half a second.
  const auto isRefreshedAfter = [&](double seconds) {
    refreshes = 0;
    for (double passed = 0; passed < seconds; passed += 0.5) step(0.5);
    return refreshes > 0;
  };
  menu->open("SettingsDialog");
  run.wait(1);
  player->planQuietRefresh();
  CHECK_FALSE(isRefreshedAfter(60));
  CHECK(isSeen("SettingsDialog"));
  CHECK(isRefreshedAfter(600));

  untilReplied();
  menu->open("SettingsDialog");
  run.wait(1);
  player->planQuietRefresh();
  // An ordinary refresh on top of the quiet one isn't held back by the dialog, so it comes within
  // 10 seconds.
  player->PlanDataRefresh();
  CHECK(isRefreshedAfter(10));
}

TEST_CASE_FIXTURE(HomeRun,
                  "whoever waits for midnight in a dialog that counts down to it isn't left with yesterday's") {
  int refreshes = 0;
  container().get<EventAggregator>().Subscribe<Server::PlayerDataRefresh>(&*player, [&](auto&) { refreshes++; });
  publish(Events::GameFlowEnterMenu{});
  for (const char* dialog : {"SettingsDialog", "FreeRewardsDialog"}) {
    menu->open(dialog);
    run.wait(5);
    CHECK(refreshes == 0);
    // Moves the player's midnight to 10 seconds from now: with 3600 seconds left until midnight
    // UTC, the offset becomes 3590. The wait of 20 seconds then passes over it.
    player->serverTime.Load(
        {.timestamp = int64_t(player->serverTime.currentTimeStamp()),
         .utcOffset = int32_t(player->serverTime.secondsUntil(player->serverTime.midnightUtc())) - 10});
    run.wait(20);
    CHECK((refreshes > 0) == (dialog == std::string_view("FreeRewardsDialog")));
    run.key(engine::Key::Back);
    untilReplied();
    run.wait(5);
    refreshes = 0;
  }
}
