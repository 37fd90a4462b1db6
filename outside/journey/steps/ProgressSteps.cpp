// Levels and the trophy road, which the player claims himself.
#include "engine/core/Rect.h"
#include "engine/interface/Button.h"
#include "framework/server/ServerModule.h"
#include "game/flow/player/PlayerManager.h"
#include "game/requests/DebugRequests.h"
#include "outside/journey/steps/Step.h"
#include "outside/journey/steps/Traveller.h"

static const Answer LEVEL{"PlayerLevelUpDialog", "Page/Continue/Claim"}, SEASON{"NewSeasonDialog", "Window/Continue"};

// One that isn't hidden by what lies around the list.
static const engine::Object* claimable(const Traveller& player) {
  const engine::Object* view = player.find("TrophyRoadScreen/View");
  if (!view) return nullptr;
  for (const engine::Button* button : view->all<engine::Button>(engine::Search::ActiveOnly))
    if (button->object().name() == "Claimable" && view->rect()->contains(button->object().position()))
      return &button->object();
  return nullptr;
}

// Two lost battles bring none.
static engine::Task<> earnTrophies(engine::Container& services) {
  constexpr int TO_THE_FIRST_MODES = 20;
  auto trophies = std::make_shared<QV::Server::DebugAddTrophiesAction>(TO_THE_FIRST_MODES);
  co_await services.get<Corvane::Core::ServerModule>().LoadRequest(trophies);
  co_await services.get<QV::Meta::PlayerManager>().RefreshPlayerDayaAsync();
}

// Whatever is yellow on the road can be had now; some of it opens further modes.
static bool claimRoad(Traveller& player) {
  constexpr int MOST = 30;  // steps at once
  auto earned = earnTrophies(Traveller::services());
  while (!earned.isDone()) player.run.wait(0.1);
  if (!player.press("RankAndTrophyRewardWidget/Content") || !player.until("TrophyRoadScreen")) return false;
  player.run.wait(1);
  player.picture("trophy road", 0);
  int claimed = 0;
  for (const engine::Object* gift; claimed < MOST && (gift = claimable(player)); claimed++) {
    player.tapOn(*gift);
    player.run.wait(1);
    player.takeAll();
  }
  return player.goHome() && claimed > 0;
}

// Not every battle brings trophies.
static bool earnAndClaim(Traveller& player) {
  constexpr int PATIENCE = 6;  // battles
  for (int i = 0; i < PATIENCE && !claimRoad(player); i++)
    if (!player.goHome() || !player.battle()) return false;
  return true;
}

static const Step ROAD{"trophy road", "crate opened", Step::Everybody, earnAndClaim};
