#pragma once
#include "game/match/builders/GameModeSetting.h"

namespace QV::Networking {

// Bots come as people do: some slowly, some quickly, and again. What is left of such a group is a step, quick ones
// above 0 and slow ones below.
struct BotPace {
  using Pace = GameModeSetting::Pace;
  const GameModeSetting& mode;
  GameModeSetting::Bots who;
  RandomSession& random;

  int slowStart() const { return -mode.botAddCount(who, Pace::Slow, random); }
  int after(int step) const {  // when one has come
    if (step == 1) return slowStart();
    if (step == 0 || step == -1) return mode.botAddCount(who, Pace::Fast, random);
    return step + (step < 0 ? 1 : -1);
  }
  double wait(int step) const {  // seconds until the next one
    return mode.botAddTime(who, step > 0 ? Pace::Fast : Pace::Slow, random);
  }
};

}  // namespace QV::Networking
