#pragma once

#include "lockstep/state/Record.h"

// Where an entity stands in its behaviour graph; see Machine.h. Plain data that is copied with the frame.
struct MachineAgent {
  static constexpr int LEVELS = 4;

  AssetRef graph;
  std::array<uint8_t, LEVELS> states{};  // the active ones, outermost first, by their number in the graph; 0: none
  uint16_t cause = 0;                    // the transition that led here, by its number; 0: the start
  std::array<Fixed, LEVELS> seconds{};   // for each active state: how long it has been active
  FIELDS(graph, states, cause, seconds)
};
