#pragma once
// What the players of a match do in one tick, with one entry for each slot.

#include <vector>

#include "lockstep/state/WireForms.h"

enum InputFlags : uint8_t {
  INPUT_REPEATABLE = 1,  // the player's input may stand in for a later one that is missing
  PLAYER_NOT_PRESENT = 2,
  INPUT_REPLACED = 4,      // the input came too late: the one before stands in for it
  PAYLOAD_IS_COMMAND = 8,  // else it is what the player tells about himself
};

struct SlotInput {
  static constexpr size_t MOST_PAYLOAD = 8192;  // bytes, without the sender's number that sign() appends

  uint32_t word = 0;
  uint8_t flags = 0;
  std::vector<uint8_t> payload;

  friend bool operator==(const SlotInput&, const SlotInput&) = default;
};

using TickInputs = std::vector<SlotInput>;  // one for each slot

// Turns a player's input into the one that is assumed for the next tick.
void goOn(SlotInput& input);

// Appends the sender's number to a payload in which a player tells about himself.
void sign(std::vector<uint8_t>& payload, int32_t participant);

// Replaces words and flags by their differences from another tick. A second call restores them.
void toggle(TickInputs& inputs, const TickInputs& other);

// Ticks in a row, each but the first written as what differs from the one before it: most inputs take two bits.
struct TickRun {
  int32_t first = 0;
  std::vector<TickInputs> ticks;

  int32_t end() const { return first + int32_t(ticks.size()); }
  void Serialize(FrameSerializer& s);
};

// Writes or reads a tick as what differs from the one before it.
void serializeTick(TickInputs& inputs, const TickInputs& before, FrameSerializer& s);
