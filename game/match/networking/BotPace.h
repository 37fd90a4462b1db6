#pragma once
#include "game/match/builders/GameModeSetting.h"

namespace QV::Networking {

// Bots join a lobby as people do: groups that come quickly and groups that come slowly take turns. `step` counts the
// bots that the present group still lacks: above 0 in a quick group, below 0 in a slow one.
struct BotPace {
  using Pace = GameModeSetting::Pace;
  const GameModeSetting& mode;
  GameModeSetting::Bots who;
  RandomSession& random;

  int slowStart() const { return -mode.botAddCount(who, Pace::Slow, random); }
  int after(int step) const {  // the next value of `step`, once another bot has come
    if (step == 1) return slowStart();
    if (step == 0 || step == -1) return mode.botAddCount(who, Pace::Fast, random);
    return step + (step < 0 ? 1 : -1);
  }
  double wait(int step) const {  // seconds until the next bot comes
    return mode.botAddTime(who, step > 0 ? Pace::Fast : Pace::Slow, random);
  }
};

}  // namespace QV::Networking
