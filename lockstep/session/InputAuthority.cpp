#include "lockstep/session/InputAuthority.h"

namespace {
constexpr int HEAD_START = 30;     // the first tick of a match is due this many calls of tick() after start()
constexpr int ABSENT_AFTER = 300;  // ticks of silence
// If all inputs are there, a tick closes up to this many ticks before it is due. Without a limit, a lone player could
// play faster than the clock.
constexpr int MOST_EARLY = 8;
constexpr int MOST_FORETOLD = 8;          // ticks in a message that are sent before they close; see foretell()
constexpr size_t TICKS_KEPT = 1800;       // for those who come back
constexpr int SENT_AGAIN = 1;             // older ticks in each message, in case they got lost
constexpr int STUCK_AFTER = 4;            // ticks without progress until a participant gets all that it may lack
constexpr int MOST_NEW = 10;              // a message with more new ticks was delayed on its way, so measure() skips it
constexpr int MOST_BACK = 60;             // ticks are sent as differences from an older one, at most this far back
constexpr int MOST_AT_ONCE = 120;         // closed ticks in a message
constexpr size_t MOST_BYTES = 40000;      // in a message, roughly
constexpr size_t MOST_WAITING = 256;      // payloads of a participant, and ticks that its inputs may run ahead
constexpr size_t MOST_CONFIG = 32 << 10;  // bytes; a full match takes 5 KB
constexpr size_t TOLD_EACH_TICK = 64;     // bytes of payloads that a participant may send to all; most payloads have 10
constexpr const char* OTHER_VERSION = "The others play another version of the game.";
}  // namespace

void InputAuthority::receive(int participant, std::span<const uint8_t> message) {
  if (auto decoded = decode<ToAuthority>(message))
    std::visit([&](auto& m) { take(participant, std::move(m)); }, *decoded);
}

void InputAuthority::leave(int participant) {
  if (!m_Started) m_Participants.erase(participant);
  else if (auto found = m_Participants.find(participant); found != m_Participants.end()) found->second.present = false;
}

bool InputAuthority::hearsAnybody() const {
  return std::ranges::any_of(m_Participants, [](auto& entry) { return entry.second.present; });
}

void InputAuthority::refuse(int id, const char* reason) { m_Send(id, encode<FromAuthority>(RefusalMessage{reason})); }

void InputAuthority::take(int id, JoinMessage&& join) {
  auto known = m_Participants.find(id);
  if (known != m_Participants.end() && known->second.join.attempt == join.attempt)
    return welcome(id);  // our answer got lost
  if (!join.session.valid() || join.runtimeConfig.size() > MOST_CONFIG)
    return refuse(id, "The session's settings are out of range.");
  bool sameAsBefore = known == m_Participants.end() || known->second.join.localPlayers == join.localPlayers;
  if (join.localPlayers < 1 || join.localPlayers > m_Settings.localPlayers || !sameAsBefore)
    return refuse(id, "So many players can't join from one device.");
  if (m_Started && join.build != m_Build) return refuse(id, OTHER_VERSION);
  if (!m_Started && join.haveFrame) return refuse(id, "The match hasn't begun yet.");
  int32_t next = join.haveFrame ? join.haveFrame + 1 : m_Session.rollbackWindow + 1;
  if (m_Started && (next < m_FirstKept || next > open())) return refuse(id, "The match has gone on too far.");

  Participant participant;
  participant.join = std::move(join);
  participant.last.resize(participant.join.localPlayers);
  participant.next = next;
  if (known != m_Participants.end()) {
    participant.firstSlot = known->second.firstSlot;
    participant.mayTell = known->second.mayTell;
    // By now, the participant may know what others do in ticks for which he has already sent his inputs. So he can't
    // replace these inputs by joining again.
    participant.inputs = std::move(known->second.inputs);
    participant.payloads = std::move(known->second.payloads);
  }
  m_Participants[id] = std::move(participant);
  if (m_Started) seat(m_Participants[id]);
  // The participant joins with a snapshot from after the desync, so all checksums may agree again.
  if (m_DesyncFrame && next > m_DesyncFrame) compareAnew();
  welcome(id);
}

void InputAuthority::compareAnew() {
  m_Checksums.clear();
  m_RecordSums.clear();
  m_DesyncFrame = 0;
  m_DesyncRecord = -1;
}

// Gives a participant its slots, unless it has some from before.
void InputAuthority::seat(Participant& participant) {
  if (participant.firstSlot >= 0) return;
  participant.firstSlot = m_SlotsTaken;
  m_SlotsTaken = std::min(m_SlotsTaken + participant.join.localPlayers, m_Session.playerCount);
}

void InputAuthority::welcome(int id) {
  if (!m_Started) return;
  const Participant& participant = m_Participants[id];
  m_Send(id, encode<FromAuthority>(StartMessage{participant.join.attempt, id, uint8_t(participant.firstSlot), m_Session,
                                                m_RuntimeConfig}));
}

// The join message whose settings the match uses: the master's, or another participant's if the master hasn't joined
// after 4 * patience ticks. Null: the match can't begin yet.
const JoinMessage* InputAuthority::binding() const {
  auto first = m_Participants.find(m_Settings.master);
  const bool isAnybody = m_Settings.master < 0 || m_Gathered > 4 * m_Settings.patience;
  if (first == m_Participants.end() && isAnybody) first = m_Participants.begin();
  return first == m_Participants.end() ? nullptr : &first->second.join;
}

void InputAuthority::start(JoinMessage binding) {
  m_Build = binding.build;
  m_Session = binding.session;
  m_Session.debugCommands &= m_Settings.debugAllowed;
  m_RuntimeConfig = std::move(binding.runtimeConfig);
  m_FirstKept = m_Session.rollbackWindow + 1;
  m_Now = m_FirstKept - HEAD_START;
  m_Started = true;
  std::erase_if(m_Participants, [this](auto& entry) {
    const bool isForeign = entry.second.join.build != m_Build;
    if (isForeign) refuse(entry.first, OTHER_VERSION);
    return isForeign;
  });
  for (auto& [id, participant] : m_Participants) {
    participant.next = m_FirstKept;
    seat(participant);
    welcome(id);
  }
}

void InputAuthority::take(int id, InputMessage&& message) {
  auto found = m_Participants.find(id);
  if (!m_Started || found == m_Participants.end() || found->second.join.attempt != message.attempt) return;
  Participant& participant = found->second;
  participant.present = true;
  participant.silent = 0;
  if (message.next > participant.next) {
    participant.stuck = 0;
    participant.hasTicks = true;
  }
  participant.next = std::clamp(message.next, participant.next, std::max(participant.next, open()));
  participant.answer.sentAt = std::max(participant.answer.sentAt, message.sentAt);

  measure(participant, message);
  keep(participant, message);

  if (message.checkedFrame <= 0 || message.checkedFrame >= open() || m_DesyncFrame) return;
  auto [first, isFirst] = m_Checksums.try_emplace(message.checkedFrame, message.checksum);
  if (first->second != message.checksum) m_DesyncFrame = message.checkedFrame;
  if (m_Checksums.size() > 64) m_Checksums.erase(m_Checksums.begin());
}

// Stores the message's inputs and payloads. An input is never replaced by a later one for the same tick.
void InputAuthority::keep(Participant& participant, InputMessage& message) const {
  const int32_t undecided = participant.inputs.empty() ? open() : participant.inputs.rbegin()->first + 1;
  for (int32_t tick = message.inputs.first; TickInputs & inputs : message.inputs.ticks) {
    for (SlotInput& input : inputs) input = {input.word, uint8_t(input.flags & INPUT_REPEATABLE), {}};
    if (tick >= open() && tick < open() + int32_t(MOST_WAITING) && inputs.size() == participant.join.localPlayers)
      participant.inputs.try_emplace(tick, std::move(inputs));
    participant.newest = std::max(participant.newest, tick++);
  }
  for (SlotPayload& payload : message.payloads) {
    if (payload.number != participant.answer.nextPayload || participant.payloads.size() >= MOST_WAITING) continue;
    participant.answer.nextPayload++;
    // For ticks before `undecided`, the player may know the others' inputs: a payload must not react to them.
    payload.tick = std::max(payload.tick, undecided);
    participant.payloads.push_back(std::move(payload));
  }
}

// Measures how many ticks early a participant's inputs come, and keeps the smallest number. The measurement begins anew
// each time that the participant has shifted its clock.
void InputAuthority::measure(Participant& participant, const InputMessage& message) const {
  TickMessage& answer = participant.answer;
  if (int8_t(message.pace - answer.pace) > 0) {
    answer.pace = message.pace;
    answer.samples = 0;
  }
  int32_t firstNew = std::max(participant.newest + 1, message.inputs.first);
  const int32_t count = message.inputs.end() - firstNew;
  if (message.pace != answer.pace || count <= 0 || count > MOST_NEW) return;
  auto spare = int16_t(std::clamp(firstNew - m_Now - 1, -30000, 30000));
  answer.spare = answer.samples ? std::min(answer.spare, spare) : spare;
  answer.samples = uint8_t(std::min(answer.samples + 1, 255));
}

void InputAuthority::take(int, RecordSumsMessage&& message) {
  if (message.frame != m_DesyncFrame || m_DesyncRecord >= 0 || message.sums.empty()) return;
  if (m_RecordSums.empty()) m_RecordSums = message.sums;
  auto [a, b] = std::mismatch(m_RecordSums.begin(), m_RecordSums.end(), message.sums.begin(), message.sums.end());
  bool differs = a != m_RecordSums.end() || b != message.sums.end();
  // sums[i] is the checksum before record i. So if sums[i] is the first that differs, record i - 1 is to blame.
  if (differs) m_DesyncRecord = std::max(int32_t(a - m_RecordSums.begin()) - 1, 0);
}

void InputAuthority::tick() {
  if (!m_Started) {
    m_Gathered = m_Participants.empty() || !m_Settings.isWhole ? 0 : m_Gathered + 1;
    const JoinMessage* first = binding();
    m_Waited = first ? m_Waited + 1 : 0;
    const bool isWaitedFor = int(m_Participants.size()) < m_Settings.participants && m_Waited <= m_Settings.patience;
    if (first && !isWaitedFor) start(*first);
    return;
  }
  m_Now++;
  for (auto& [id, participant] : m_Participants)
    if (++participant.silent > ABSENT_AFTER) participant.present = false;
  while (mayClose()) close();
  const std::vector<TickInputs> foretold = foretell();
  for (auto& [id, participant] : m_Participants)
    if (participant.present) sendTicks(id, participant, foretold);
}

bool InputAuthority::mayClose() const {
  const int32_t tick = open();
  const bool isDue = tick <= m_Now;
  if (tick > m_Now + MOST_EARLY) return false;
  if (m_Now - tick >= m_Session.latenessLimit) return true;
  bool isAnybody = false;
  for (auto& [id, participant] : m_Participants) {
    const bool hasCome = participant.inputs.contains(tick);
    const bool isAwaited = participant.present && (participant.onTime || !isDue);
    if (isAwaited && !hasCome) return false;
    isAnybody |= hasCome;
  }
  return isDue || isAnybody;
}

void InputAuthority::close() {
  int32_t tick = open();
  TickInputs slots(size_t(m_Session.playerCount), SlotInput{0, PLAYER_NOT_PRESENT, {}});
  for (auto& [id, participant] : m_Participants)
    if (participant.present || participant.inputs.contains(tick)) fill(id, participant, tick, slots);
  m_Closed.push_back(std::move(slots));
  if (m_Closed.size() <= TICKS_KEPT) return;
  m_Closed.pop_front();
  m_FirstKept++;
}

// Writes what a participant's players do into their slots. Players who came too late to get a slot are left out.
static void put(const TickInputs& inputs, int firstSlot, TickInputs& slots) {
  for (size_t player = 0; player < inputs.size() && size_t(firstSlot) + player < slots.size(); player++)
    slots[size_t(firstSlot) + player] = inputs[player];
}

void InputAuthority::fill(int id, Participant& participant, int32_t tick, TickInputs& slots) {
  auto found = participant.inputs.find(tick);
  participant.onTime = found != participant.inputs.end();
  if (participant.onTime) participant.last = std::move(found->second);
  participant.inputs.erase(participant.inputs.begin(), participant.inputs.upper_bound(tick));

  TickInputs inputs = participant.last;
  if (!participant.onTime)
    for (SlotInput& input : inputs) {
      goOn(input);
      input.flags |= INPUT_REPLACED;
    }
  put(inputs, participant.firstSlot, slots);
  // Each slot gets one payload a tick, in the order in which they were sent. A payload that comes late, or is larger
  // than what its sender may tell at the moment, waits for a later tick and keeps its turn.
  participant.mayTell = std::min(participant.mayTell + TOLD_EACH_TICK, SlotInput::MOST_PAYLOAD);
  for (; !participant.payloads.empty() && participant.payloads.front().tick <= tick; participant.payloads.pop_front()) {
    SlotPayload& payload = participant.payloads.front();
    size_t slot = size_t(participant.firstSlot) + payload.player;
    if (payload.player >= participant.last.size() || slot >= slots.size()) continue;
    if (payload.data.empty() || payload.data.size() > SlotInput::MOST_PAYLOAD) continue;
    SlotInput& input = slots[slot];
    if (!input.payload.empty() || payload.data.size() > participant.mayTell) return;
    participant.mayTell -= payload.data.size();
    input.payload = std::move(payload.data);
    if (payload.isCommand) input.flags |= PAYLOAD_IS_COMMAND;
    else sign(input.payload, id);
  }
}

// The inputs that have come for open ticks.
std::vector<TickInputs> InputAuthority::foretell() const {
  std::vector<TickInputs> ticks;
  if (m_Closed.empty()) return ticks;
  TickInputs slots = m_Closed.back();
  for (int32_t tick = open(); tick < open() + MOST_FORETOLD; tick++) {
    for (SlotInput& slot : slots) goOn(slot);
    int known = 0;
    for (auto& [id, participant] : m_Participants)
      if (auto found = participant.inputs.find(tick); found != participant.inputs.end()) {
        put(found->second, participant.firstSlot, slots);
        known++;
      }
    if (known < 2) break;  // if only one participant has sent inputs, sendTicks() would return them only to him
    ticks.push_back(slots);
  }
  return ticks;
}

// Sends the closed ticks that are new. Earlier ones without an answer are sent again only if the participant is stuck:
// most are merely on their way.
void InputAuthority::sendTicks(int id, Participant& participant, const std::vector<TickInputs>& foretold) {
  if (participant.next < m_FirstKept) return refuse(id, "The match has gone on too far.");
  TickMessage message = participant.answer;
  message.now = m_Now;
  message.desync = {m_DesyncFrame, m_DesyncRecord};
  const bool isStuck = ++participant.stuck % STUCK_AFTER == 0;
  const int32_t first = isStuck ? participant.next : std::max(participant.next, participant.sentEnd - SENT_AGAIN);
  message.told.first = first;
  size_t bytes = 0;
  for (int32_t tick = first; tick < open() && tick < first + MOST_AT_ONCE && bytes < MOST_BYTES; tick++) {
    const TickInputs& slots = m_Closed[size_t(tick - m_FirstKept)];
    for (const SlotInput& slot : slots) bytes += 4 + slot.payload.size();
    message.told.ticks.push_back(slots);
  }
  participant.sentEnd = std::max(participant.sentEnd, message.told.end());
  if (message.told.end() == open())
    for (const TickInputs& slots : foretold) {
      if (!participant.inputs.contains(message.told.end())) break;
      message.told.ticks.push_back(slots);
      message.foretold++;
    }
  if (participant.hasTicks) shorten(message, participant.next - 1);
  m_Send(id, encode<FromAuthority>(std::move(message)));
}

// Replaces the message's ticks by their differences from the tick `known`, which the participant has.
void InputAuthority::shorten(TickMessage& message, int32_t known) const {
  const int32_t back = message.told.first - known;
  if (known < m_FirstKept || back > MOST_BACK) return;
  message.back = uint8_t(back);
  for (TickInputs& slots : message.told.ticks) toggle(slots, m_Closed[size_t(known - m_FirstKept)]);
}
