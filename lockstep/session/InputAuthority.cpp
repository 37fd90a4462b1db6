#include "lockstep/session/InputAuthority.h"

InputAuthority::InputAuthority(const SessionSettings& settings, Send send)
    : m_Settings(settings), m_Send(std::move(send)), m_NextTick(settings.rollbackWindow + 1), m_Slots(size_t(settings.playerCount)) {}

void InputAuthority::admit(int participant, std::vector<uint8_t> slots) {
  for (uint8_t slot : slots)
    if (slot < m_Slots.size()) m_Slots[slot].owner = participant;
  m_Participants[participant] = {.slots = std::move(slots), .confirmed = m_NextTick - 1};
}

void InputAuthority::receive(int participant, const Bytes& data) {
  FromParticipant message;
  auto found = m_Participants.find(participant);
  if (found == m_Participants.end() || !decode(data, message)) return;
  found->second.silence = 0;
  switch (message.kind) {
    case FromParticipant::JOIN: return join(participant, std::move(message.data));
    case FromParticipant::INPUT: return takeInput(participant, message);
    case FromParticipant::LEAVE: return remove(participant);
    case FromParticipant::STATE:
      for (auto& [other, to] : m_Participants)
        if (to.wantsState && other != participant) m_Send(other, encode({.kind = FromAuthority::STATE, .data = message.data}));
  }
}

void InputAuthority::join(int participant, Bytes configuration) {
  if (m_Configuration.empty()) m_Configuration = std::move(configuration);
  Participant& who = m_Participants[participant];
  bool returns = m_Running && !who.joined;
  who.joined = true;
  // Who comes into a running match starts from another's frame.
  who.wantsState = returns || who.wantsState;
  m_Running = m_Running || std::all_of(m_Participants.begin(), m_Participants.end(), [](auto& entry) { return entry.second.joined; });
  m_Send(participant, encode({.kind = FromAuthority::START, .settings = m_Settings, .ownSlots = who.slots, .data = m_Configuration}));
}

void InputAuthority::takeInput(int participant, const FromParticipant& message) {
  Participant& who = m_Participants[participant];
  if (message.confirmedTick >= m_NextTick || !who.joined) return;
  who.confirmed = std::max(who.confirmed, message.confirmedTick);
  if (!m_Closed.empty() && who.confirmed >= m_Closed.front().number - 1) who.wantsState = false;
  compare(participant, message.checksum);
  for (const FromParticipant::Slot& input : message.slots) {
    if (input.slot >= m_Slots.size() || m_Slots[input.slot].owner != participant) continue;
    Slot& slot = m_Slots[input.slot];
    for (size_t i = 0; i < input.words.size(); i++) {
      int32_t tick = message.firstTick + int32_t(i);
      if (tick >= m_NextTick && tick < m_NextTick + m_Settings.rollbackWindow * 2) slot.words[tick] = input.words[i];
    }
    if (!input.words.empty()) who.lead = message.firstTick + int32_t(input.words.size()) - 1 - m_NextTick;
    for (const SentPayload& payload : input.payloads)
      if (payload.number == slot.received + 1) {
        slot.received++;
        slot.payloads.push_back(payload);
      }
  }
}

// The first word on a tick counts; who differs from it is told, and so is the other.
void InputAuthority::compare(int participant, Checksum checksum) {
  if (checksum.tick == 0) return;
  auto [known, isFirst] = m_Checksums.try_emplace(checksum.tick, participant, checksum.value);
  if (m_Checksums.size() > 100) m_Checksums.erase(m_Checksums.begin());
  if (isFirst || known->second.second == checksum.value) return;
  auto [first, value] = known->second;
  m_Send(participant, encode({.kind = FromAuthority::DESYNC, .checksum = {checksum.tick, value}}));
  if (m_Participants.contains(first)) m_Send(first, encode({.kind = FromAuthority::DESYNC, .checksum = checksum}));
}

void InputAuthority::remove(int participant) {
  auto found = m_Participants.find(participant);
  if (found != m_Participants.end()) found->second.joined = false;
}

bool InputAuthority::isPresent(int participant) const {
  auto found = m_Participants.find(participant);
  return found != m_Participants.end() && found->second.joined && found->second.silence < ABSENT_AFTER;
}

void InputAuthority::tick() {
  if (!m_Running) return;
  close();
  for (auto& [participant, to] : m_Participants) {
    to.silence++;
    if (to.joined) sendTicks(participant, to);
  }
}

void InputAuthority::close() {
  ClosedTick tick{m_NextTick, {}};
  for (Slot& slot : m_Slots) {
    SlotInput& input = tick.slots.emplace_back();
    auto word = slot.words.find(m_NextTick);
    if (word != slot.words.end()) slot.lastWord = word->second;
    else if (slot.owner >= 0) input.flags = isPresent(slot.owner) ? SlotInput::REPLACED : SlotInput::NOT_PRESENT;
    if (input.flags & SlotInput::NOT_PRESENT) slot.lastWord = 0;
    input.word = slot.lastWord;
    slot.words.erase(slot.words.begin(), slot.words.upper_bound(m_NextTick));
    if (slot.payloads.empty()) continue;
    input.isCommand = slot.payloads.front().isCommand;
    input.payload = std::move(slot.payloads.front().data);
    slot.lastPayload = slot.payloads.front().number;
    slot.payloads.pop_front();
  }
  m_Closed.push_back(std::move(tick));
  if (m_Closed.size() > REMEMBERED) m_Closed.pop_front();
  m_NextTick++;
}

void InputAuthority::sendTicks(int participant, Participant& to) {
  FromAuthority message{.lead = to.lead};
  int32_t first = m_Closed.front().number;
  if (to.confirmed < first - 1 && !to.wantsState) to.wantsState = true;
  if (to.wantsState) {
    // A present participant is asked now and then; the frame that it sends reaches all who wait.
    auto helper = std::find_if(m_Participants.begin(), m_Participants.end(),
                               [&](auto& entry) { return isPresent(entry.first) && !entry.second.wantsState; });
    if (helper != m_Participants.end() && m_NextTick % 30 == 0) m_Send(helper->first, encode({.kind = FromAuthority::ASK_STATE}));
  }
  for (auto tick = m_Closed.begin() + std::max(to.confirmed + 1 - first, 0); tick != m_Closed.end() && message.ticks.size() < AT_ONCE; ++tick)
    message.ticks.push_back(*tick);
  for (uint8_t slot : to.slots) message.confirmedPayloads.push_back(m_Slots[slot].lastPayload);
  m_Send(participant, encode(std::move(message)));
}
