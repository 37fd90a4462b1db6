/*
 * Publishes battle and level events and compares what the platform then holds for each
 * achievement: "done", a count, or nothing. The steps share one player, so later expectations
 * build on earlier events.
 */
#include "engine/core/ComponentClass.h"
#include "framework/accounts/SocialPlatform.h"
#include "game/flow/events/MatchEvents.h"
#include "playtests/journey/PlayerSession.h"

TEST_CASE_FIXTURE(PlayerSession, "the platform hears what a player has achieved, and nothing more") {
  services->inject(engine::Object::create("Honours").add(*engine::ComponentClass::named("AchievementsManager")));
  REQUIRE(hasData());
  auto& events = container().get<EventAggregator>();
  const auto& platform = container().get<SocialPlatform>();
  const auto expect = [&](const std::map<std::string, std::string>& states) {
    for (const auto& [id, state] : states) {
      CAPTURE(id);
      CHECK(platform.achievement(id) == state);
    }
  };

  Events::BattleEndForMeEvent end{};
  end.gameMode = modes->GetTutorial();
  end.playerKills = 2;
  events.Publish(end);
  expect({{"bootcamp", "done"}, {"battles-3", ""}, {"heroes-5", ""}});

  end.gameMode = modes->GetGameModeSettings("Deathmatch");
  end.playerKills = 3;
  end.newWinstreak = 7;
  // Two battles with 3 kills make 6; the 2 kills of the tutorial are left out. A streak of 7
  // passes 5 but not 10.
  for (int battle = 0; battle < 2; battle++) events.Publish(end);
  expect({{"battles-3", "2"},
          {"battles-270", "2"},
          {"heroes-5", "6"},
          {"npcs-40", ""},
          {"streak-5", "done"},
          {"streak-10", ""}});

  // One jump to level 22 has to complete both levels that it passes.
  events.Publish(Events::LevelUp{.newLevel = 22});
  expect({{"level-10", "done"}, {"level-20", "done"}, {"level-25", ""}});
}
