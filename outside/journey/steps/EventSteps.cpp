// Events of some days: what battles earn there is claimed in their windows.
#include "game/liveevents/HeroOfTheWeekManager.h"
#include "outside/journey/steps/Step.h"
#include "outside/journey/steps/Traveller.h"

static const Answer WEEK{"HotWDialog", "Window/Close"}, ROPE{"ToWProgressDialog", "Window/Close"},
    HUNT{"ScavengerDialog", "Window/Close"};

// Home's box shows one event after the other.
static bool openWeek(Traveller& player) {
  // Limits the presses, so that a home screen without this event ends in false instead of a search
  // without end.
  constexpr int EVENTS = 6;
  for (int i = 0; i < EVENTS; i++) {
    if (!player.press("MainScreen/Events")) return false;
    player.run.wait(1);
    if (player.run.until("HotWDialog", 0)) return true;
    player.picture("event");
    player.goHome();
    player.run.wait(3);
  }
  return false;
}

// Plays until the manager has something to claim, then taps the first claimable tier in the
// window.
static bool claimOfWeek(Traveller& player) {
  constexpr int PATIENCE = 6;  // battles
  constexpr const char* CLAIM = "HotWDialog/Ladder/Track/Tier/ForAll/Claimable";
  const auto& week = Traveller::services().get<QV::Meta::HeroOfTheWeekManager>();
  // The manager is asked before each battle, so none is played if something is due already. Six
  // battles without success end the loop too; then the missing claimable tier makes the step fail
  // below.
  for (int i = 0; i < PATIENCE && !week.CanClaimAnything(); i++)
    if (!player.battle()) return false;
  if (!player.goHome() || !openWeek(player)) return false;
  player.picture("hero of the week");
  const engine::Object* reward = player.find(CLAIM);
  if (!reward) return false;
  player.tapOn(*reward);
  player.run.wait(1);
  // A tap alone proves nothing: the manager must no longer offer the claim.
  return player.takeAll() && !week.CanClaim(0, false) && player.goHome();
}

static const Step EVENTS{"live events", "all modes", Step::AllModes, claimOfWeek};
