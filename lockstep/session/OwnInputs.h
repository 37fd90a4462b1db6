#pragma once
// What the players of this device do: polled once a tick, and kept until everybody knows it.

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

  // Writes what the players do in a tick into their slots. Leaves a slot as it is where that isn't known.
  void fill(int32_t tick, TickInputs& slots, int firstSlot, int participant) const;

  // Forgets the ticks before `beforeTick`, which are closed, and the payloads before that number, which the authority
  // has.
  void drop(int32_t beforeTick, uint32_t beforePayload);
  uint32_t nextPayload() const { return m_NextPayload; }
  const TickRun& open() const { return m_Open; }
  const std::deque<SlotPayload>& payloads() const { return m_Payloads; }  // that aren't part of a closed tick yet

 private:
  std::vector<std::deque<SlotPayload>> m_Waiting;  // by player
  Poll m_Poll;
  TickRun m_Open;
  std::deque<SlotPayload> m_Payloads;
  uint32_t m_NextPayload = 0;
};
