// From the first start to the main screen.
#include "game/flow/player/SettingsManager.h"
#include "playtests/journey/steps/Step.h"
#include "playtests/journey/steps/Traveller.h"

// Brings a player from the first start through the choice of a hero, two tutorials and a style to
// the main screen, and then through his first battles. Each step names the one that must come
// before it, and the tutorials and the style are for newcomers only. What the player wishes
// decides the controls and the number of battles.
static bool pickHero(Traveller& player) {
  if (!player.press(Traveller::HERO, 30)) return false;
  const std::string& hands = player.wishes.hands;
  // Without a wish the game's own settings stay as they are.
  if (hands.empty()) return true;
  auto& settings = Traveller::services().get<QV::SettingsManager>();
  // Looks for words within the wish: "left swipe" turns left-hand mode on and the dash button off,
  // while "right" does the opposite.
  settings.setLeftHandMode(hands.find("left") != std::string::npos);
  settings.setDashButtonOn(hands.find("swipe") == std::string::npos);
  return true;
}

static const Answer TERMS{"TermsDialog", "Window/Agree"};
static const Step HERO_PICKED{"hero picked", "", Step::Everybody, pickHero};
static const Step FIRST_TUTORIAL{"first tutorial", "hero picked", Step::Newcomers, [](Traveller& player) {
                                   return player.playUntil([&] { return player.run.until("StyleChoiceScreen", 0); });
                                 }};
static const Step STYLE_CHOSEN{"style chosen", "first tutorial", Step::Newcomers,
                               [](Traveller& player) { return player.press(Traveller::STYLE); }};
static const Step SECOND_TUTORIAL{"second tutorial", "style chosen", Step::Newcomers,
                                  [](Traveller& player) { return player.playUntil([&] { return player.isHome(); }); }};
static const Step MENU{"menu", "second tutorial", Step::Everybody,
                       [](Traveller& player) { return player.until("MainScreen", 30); }};
static const Step BATTLES{"battles", "menu", Step::Everybody, [](Traveller& player) {
                            bool arePlayed = true;
                            // Each battle is a milestone of its own, from "battle 1" on. A failed
                            // one makes the step fail but doesn't stop the battles after it; with
                            // none wished for, the step succeeds at once.
                            for (int i = 1; i <= player.wishes.battles; i++)
                              arePlayed &=
                                  player.milestone("battle " + std::to_string(i), [&] { return player.battle(); });
                            return arePlayed;
                          }};
