// The choice of a mode, and a battle in each.
#include <set>

#include "framework/content/tables/ProgressTables.h"
#include "game/match/modes/ModeSlotsManager.h"
#include "playtests/journey/steps/Step.h"
#include "playtests/journey/steps/Traveller.h"

static bool chooseMode(Traveller& player) {
  if (!player.press("MainScreen/Mode") || !player.until("ModeSelectDialog")) return false;
  player.run.wait(1);
  player.picture("modes");
  player.leave();
  return player.run.gone("ModeSelectDialog");
}

// The first press may only show what is new in a slot.
static bool choose(Traveller& player, size_t place) {
  if (!player.press("MainScreen/Mode") || !player.until("ModeSelectDialog")) return false;
  for (int i = 0; i < 3 && player.run.until("ModeSelectDialog", 0); i++) {
    player.run.wait(1);
    if (engine::Object* panels = player.find("ModeSelectDialog/Window/Panels"))
      player.tapOn(*panels->children()[place]);
    player.run.wait(1);
  }
  return player.run.gone("ModeSelectDialog");
}
// Plays each mode once, as a player who has opened them all. A slot shows its next mode after some hours.
static bool playAllModes(Traveller& player) {
  constexpr int TURNS = 6, SECONDS = 5 * 3600, MODES = 9;
  std::set<std::string> played;
  bool arePlayed = true;
  for (int turn = 0; turn < TURNS; turn++, player.server.skipTime(SECONDS)) {
    player.open({"Group1", "Group2"});
    const auto& slots = Traveller::services().get<QV::Meta::ModeSlotsManager>();
    for (size_t place = 0; place < slots.config().rows.size(); place++) {
      const auto mode = slots.GetModeForSlot(slots.config().rows[place].SlotID);
      if (mode && played.insert(mode->modeName()).second)
        arePlayed &= player.milestone("battle " + mode->modeName(),
                                      [&] { return player.goHome() && choose(player, place) && player.battle(); });
    }
  }
  return arePlayed && played.size() >= MODES;
}

static const Step MODE{"mode chosen", "trophy road", Step::Everybody, chooseMode};
static const Step ALL_MODES{"all modes", "mode chosen", Step::AllModes, playAllModes};
