#pragma once
// The inputs, commands and other messages of this device's players: inputs are polled once a tick, and all is kept
// until the authority has closed its tick.

#include <deque>
#include <functional>

#include "lockstep/session/Messages.h"

struct PolledInput {
  uint32_t word = 0;
  uint8_t flags = INPUT_REPEATABLE;
};

class OwnInputs {
 public:
  using Poll = std::function<PolledInput(int player)>;

  OwnInputs(int players, Poll poll) : m_Waiting(size_t(players)), m_Poll(std::move(poll)) {}

  // A command, or what a player tells about himself. They go out in order, one a tick for each player.
  void send(int player, bool isCommand, std::vector<uint8_t> data);
  void poll(int32_t tick);

  // Writes what the players do in a tick into their slots. Slots for which that isn't known stay as they are.
  void fill(int32_t tick, TickInputs& slots, int firstSlot, int participant) const;

  // Forgets the inputs before `beforeTick`, whose ticks are closed, and the payloads with numbers below
  // `beforePayload`, which the authority has.
  void drop(int32_t beforeTick, uint32_t beforePayload);
  uint32_t nextPayload() const { return m_NextPayload; }
  const TickRun& open() const { return m_Open; }
  const std::deque<SlotPayload>& payloads() const { return m_Payloads; }  // that aren't part of a closed tick yet

 private:
  std::vector<std::deque<SlotPayload>> m_Waiting;  // payloads that don't have a tick yet, by player
  Poll m_Poll;
  TickRun m_Open;
  std::deque<SlotPayload> m_Payloads;
  uint32_t m_NextPayload = 0;
};
