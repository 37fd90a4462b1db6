#pragma once
// What a player does once on his way through the game, as ./run journey plays it. Each file in this folder has a step
// or a few; each new feature gets one:
//
//   static const Step SETTINGS{"settings", "mode chosen", Step::Everybody, [](Traveller& player) {
//     return player.openAndClose("SettingsWidget/Settings", "SettingsDialog");
//   }};
//
// A step begins on the main screen, and may end anywhere. A dialog that opens there by itself needs an answer, or no
// step gets past it:
//
//   static const Answer NEW_RANK{"NewRankReachedDialog", "Continue"};
//
// A habit is what a player does on each day on which there is something to do for it; --days plays habits:
//
//   static const Habit LETTERS{"letters", Habit::Takes, [] { return inbox().unread(); }, readLetters};

#include <functional>
#include <string>
#include <vector>

class Traveller;

struct Step {
  enum Whom {
    Everybody,
    Newcomers,  // not for veterans, who have the tutorials behind them
    AllModes    // only with --modes
  };
  Step(std::string name, std::string after, Whom whom, std::function<bool(Traveller&)> play);

  const std::string name;
  // The step before this one; empty: this is the first. Steps after the same one are played in the order of their
  // names.
  const std::string after;
  const Whom whom;
  const std::function<bool(Traveller&)> play;  // returns whether he reached what he wanted

  static std::vector<const Step*> all();  // in the order in which they are played
};

// Like a step, a habit begins on the main screen and may end anywhere.
struct Habit {
  enum Kind {
    Takes,  // what he has earned already; anything left unclaimed is reported as a fault
    Buys,   // what he wants most, when he can pay for it
    Tries   // something new, until it has worked once
  };
  Habit(std::string name, Kind kind, std::function<int()> waiting, std::function<bool(Traveller&)> play);

  const std::string name;
  const Kind kind;
  const std::function<int()> waiting;  // how many things he could take, buy or try now
  const std::function<bool(Traveller&)> play;

  static const std::vector<const Habit*>& all();
};

struct Answer {
  Answer(std::string dialog, std::string button);

  const std::string dialog, button;  // the button's path within the dialog

  static const std::vector<const Answer*>& all();
};
