#include "lockstep/session/OwnInputs.h"

void OwnInputs::send(int player, bool isCommand, std::vector<uint8_t> data) {
  if (size_t(player) >= m_Waiting.size() || data.empty() || data.size() > SlotInput::MOST_PAYLOAD) return;
  m_Waiting[size_t(player)].push_back({0, 0, uint8_t(player), isCommand, std::move(data)});
}

void OwnInputs::poll(int32_t tick) {
  if (tick != m_Open.end()) m_Open = {tick, {}};  // ticks were skipped: the inputs before them are dropped
  TickInputs& inputs = m_Open.ticks.emplace_back();
  for (size_t player = 0; player < m_Waiting.size(); player++) {
    PolledInput polled = m_Poll ? m_Poll(int(player)) : PolledInput{};
    inputs.push_back({polled.word, uint8_t(polled.flags & INPUT_REPEATABLE), {}});
    std::deque<SlotPayload>& waiting = m_Waiting[player];
    if (waiting.empty()) continue;
    waiting.front().number = m_NextPayload++;
    waiting.front().tick = tick;
    m_Payloads.push_back(std::move(waiting.front()));
    waiting.pop_front();
  }
}

void OwnInputs::fill(int32_t tick, TickInputs& slots, int firstSlot, int participant) const {
  if (tick >= m_Open.first && tick < m_Open.end())
    for (size_t player = 0; player < m_Waiting.size() && size_t(firstSlot) + player < slots.size(); player++)
      slots[size_t(firstSlot) + player] = m_Open.ticks[size_t(tick - m_Open.first)][player];
  for (const SlotPayload& payload : m_Payloads) {
    size_t slot = size_t(firstSlot) + payload.player;
    if (payload.tick != tick || slot >= slots.size()) continue;
    slots[slot].payload = payload.data;
    if (payload.isCommand) slots[slot].flags |= PAYLOAD_IS_COMMAND;
    else sign(slots[slot].payload, participant);
  }
}

void OwnInputs::drop(int32_t beforeTick, uint32_t beforePayload) {
  auto count = size_t(std::clamp(beforeTick - m_Open.first, 0, int32_t(m_Open.ticks.size())));
  m_Open.ticks.erase(m_Open.ticks.begin(), m_Open.ticks.begin() + long(count));
  m_Open.first += int32_t(count);
  // A payload that the authority has received is kept until its tick is closed: fill() needs it for predictions.
  while (!m_Payloads.empty() && int32_t(m_Payloads.front().number - beforePayload) < 0 &&
         m_Payloads.front().tick < beforeTick)
    m_Payloads.pop_front();
}
