#pragma once
// How a match runs, the same for all who take part in it.

#include "lockstep/state/Record.h"

struct SessionConfig {
  int32_t playerCount = 1;        // slots, bots included
  int32_t updateRate = 60;        // frames per second
  int32_t rollbackWindow = 60;    // frames that prediction may run ahead; also the number of the first frame
  int32_t inputDelay = 0;         // frames between a touch and its effect; a longer delay means fewer wrong guesses
  int32_t latenessLimit = 6;      // frames that a tick stays open for the input of somebody who was on time before
  int32_t checksumInterval = 60;  // frames from one comparison of checksums to the next
  bool debugCommands = false;     // whether commands of developers count
  FIELDS(playerCount, updateRate, rollbackWindow, inputDelay, latenessLimit, checksumInterval, debugCommands)

  // A participant sends these numbers, so they need limits: with windows of 600 ticks, a tick took every device 14 ms.
  bool valid() const {
    const int mostDelay = std::min(rollbackWindow, 12);
    auto within = [](int value, int low, int high) { return value >= low && value <= high; };
    return within(playerCount, 1, 64) && within(updateRate, 1, 240) && within(rollbackWindow, 1, 120) &&
           within(inputDelay, 0, mostDelay) && within(latenessLimit, 0, mostDelay) &&
           within(checksumInterval, 1, 1 << 20);
  }
};
