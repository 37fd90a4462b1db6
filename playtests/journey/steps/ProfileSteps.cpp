// What others see of the player.
#include "playtests/journey/steps/Step.h"
#include "playtests/journey/steps/Traveller.h"

static bool lookAtProfile(Traveller& player) {
  if (!player.press("PlayerInfoWidget/Icon") || !player.press("PlayerProfileDialog/AllTimeTab")) return false;
  player.picture("profile");
  if (!player.press("PlayerProfileDialog/Heroes/Card") || !player.until("PlayerProfileDialog/Loadout/Sheet"))
    return false;
  player.picture("loadout");
  // Goes back from the loadout to the profile, where the Edit button is pressed next.
  player.leave();
  return player.press("PlayerProfileDialog/Own/Edit") && player.until("EditProfileDialog") && player.goHome();
}

// There is always one waiting, so Month::tryNew offers it until it succeeds once or has failed
// three times.
static const Habit PROFILES{"profile", Habit::Tries, [] { return 1; }, lookAtProfile};
static const Step PROFILE{"profile", "battles", Step::Everybody, lookAtProfile};
