#pragma once
// What the device remembers of how battles ran on it.

#include <vector>

#include "lockstep/state/Record.h"

namespace QV::Game {

struct PerformanceStats {
  static constexpr int NONE = -1;
  struct Battle {
    int quality = 0;
    float fps = 0;  // on average
    FIELDS(quality, fps)
  };
  bool playedFirstGame = false;
  std::vector<Battle> fpsFromGame;  // the oldest first
  int currentQuality = NONE;        // the one that measurements led to
  int userSettings = 0;             // 0: automatic, else the quality that the player chose, plus 1
  FIELDS(playedFirstGame, fpsFromGame, currentQuality, userSettings)
};

}  // namespace QV::Game
