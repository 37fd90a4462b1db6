#include "lockstep/session/Participant.h"

#include <random>

namespace {
constexpr int JOIN_EVERY = 10;       // ticks from one join message to the next
constexpr int SPARE = 2;             // ticks by which each input should come early, at least
constexpr int TOO_MUCH = 2 * SPARE;  // ticks: if inputs come earlier than this, the clock waits
// While the clock waits, it leaves out one tick in so many, and while it hurries, it adds one to so many. Otherwise the
// match would stand still for a moment, or leap.
constexpr int WAITS_EACH = 16, HURRIES_EACH = 4;
// A clock that must make up for more ticks than this adds one to each: until it is right, all its inputs come too late.
constexpr int FAR_BEHIND = 6;
// A clock that is so many ticks too early stands still until it is right, as running slower would take it eight seconds
// or more. It is so early only after the authority has stood still. At the start, each clock that is too early stands
// still: nobody plays yet, and all begin half a second early, so that slow devices are there in time.
constexpr int FAR_AHEAD = 30;
constexpr int FEW_SAMPLES = 10, ENOUGH_SAMPLES = 60;
// If more ticks than this are due at once, as after a pause of the device, poll() skips all but the last one.
constexpr int PAUSE = 10;
// While a device sleeps, or its line is broken, for so many milliseconds, the match may stand still: if nobody else
// plays it, the relay waits. So the device can't know where its clock should be until the authority has answered it.
constexpr uint32_t AWAY = 5000;
constexpr size_t MOST_OPEN = 200;  // the most ticks whose inputs one InputMessage holds
// How many closed ticks are kept. A TickMessage can hold its inputs as differences from a tick that is this old:
// MOST_AT_ONCE + MOST_BACK in InputAuthority.cpp.
constexpr size_t TICKS_REMEMBERED = 180;
}  // namespace

Participant::Participant(Connection& connection, OwnInputs& own, JoinMessage join)
    : m_Connection(connection), m_Own(own), m_Join(std::move(join)) {
  m_Join.attempt = std::random_device()();
}

void Participant::receive(uint32_t milliseconds) {
  if (m_Start && milliseconds - m_HeardAt >= AWAY) m_AwayUntil = milliseconds;
  while (std::optional<std::vector<uint8_t>> data = m_Connection.receive())
    if (auto message = decode<FromAuthority>(*data)) std::visit([&](auto& m) { take(m, milliseconds); }, *message);
}

void Participant::take(StartMessage& message, uint32_t milliseconds) {
  if (m_Start || message.attempt != m_Join.attempt || !message.session.valid()) return;
  int32_t first = m_Join.haveFrame ? m_Join.haveFrame : message.session.rollbackWindow;
  m_Next = m_Untaken = first + 1;
  m_Newest = first;
  for (int tick = 0; tick < message.session.inputDelay; tick++) m_Own.poll(++m_Newest);
  m_Clock = m_Newest;
  m_HeardAt = milliseconds;
  m_Start = std::move(message);
}

void Participant::take(RefusalMessage& message, uint32_t) {
  m_Refusal = message.reason.value_or("The match can't be joined.");
}

void Participant::take(TickMessage& message, uint32_t milliseconds) {
  if (!m_Start) return;
  const std::vector<TickInputs>& ticks = message.told.ticks;
  if (message.told.first <= 0 || message.foretold > ticks.size()) return;
  if (!ticks.empty() && ticks.front().size() != size_t(m_Start->session.playerCount)) return;
  if (message.back) {
    const TickInputs* known = closed(message.told.first - message.back);
    if (!known) return;  // the message is so old that it tells nothing new
    for (TickInputs& inputs : message.told.ticks) toggle(inputs, *known);
  }
  const int32_t open = message.told.end() - message.foretold;
  for (; m_Next >= message.told.first && m_Next < open; m_Next++)
    m_Closed.push_back(ticks[size_t(m_Next - message.told.first)]);
  while (m_Closed.size() > TICKS_REMEMBERED && m_Next - int32_t(m_Closed.size()) < m_Untaken) m_Closed.pop_front();
  m_Own.drop(m_Next, message.nextPayload);
  if (message.now <= m_Last.now) return;  // a newer message has overtaken this one
  if (message.sentAt) m_Ping = int(milliseconds - message.sentAt);
  m_HeardAt = milliseconds;
  if (!m_AwayUntil) keepPace(message);
  // After an absence, the first answer to a message that was sent after it sets the clock. Earlier messages may have
  // waited in a dead line, which isn't a part of the round trip.
  else if (message.sentAt >= m_AwayUntil) {
    m_AwayUntil = 0;
    setClock(message.now + m_Ping * m_Start->session.updateRate / 1000 + SPARE);
  }
  m_Last = std::move(message);
}

void Participant::setClock(int32_t tick) {
  m_Clock = tick;
  m_Shift = 0;
  m_Measurement++;
}

void Participant::keepPace(const TickMessage& message) {
  if (message.pace != m_Measurement || m_Shift > 0) return;  // measured before the last shift took effect
  m_IsStarting &= message.samples < FEW_SAMPLES || message.spare > TOO_MUCH;
  const int enough = m_IsStarting ? FEW_SAMPLES : ENOUGH_SAMPLES;
  // Being late also ends a wait: a slow clock that went on waiting would never be in time again.
  bool late = message.samples >= FEW_SAMPLES && message.spare < 0;
  bool off = m_Shift == 0 && message.samples >= enough && (message.spare == 0 || message.spare > TOO_MUCH);
  if (late || off) {
    m_Shift = SPARE - message.spare;
    m_ShiftsEach = m_Shift < 0 ? WAITS_EACH : m_Shift > FAR_BEHIND ? 1 : HURRIES_EACH;
    m_SinceShift = 0;  // the ticks of a wait that ends here would let the clock leap
    // m_Shift counts from m_Newest, the last polled tick. m_Clock may have run ahead of that tick.
    m_Clock = m_Newest;
    if (m_Shift <= -FAR_AHEAD || m_IsStarting) setClock(m_Newest + m_Shift);
  } else if (message.samples == UINT8_MAX) {
    m_Measurement++;  // a new number makes the authority measure `spare` anew
  }
}

const TickInputs* Participant::close() {
  const TickInputs* inputs = closed(m_Untaken);
  if (inputs) m_Untaken++;
  return inputs;
}

const TickInputs* Participant::closed(int32_t tick) const {
  const int32_t first = m_Next - int32_t(m_Closed.size());
  return tick >= first && tick < m_Next ? &m_Closed[size_t(tick - first)] : nullptr;
}

void Participant::poll(int ticks, int32_t verified) {
  if (m_AwayUntil) {
    m_IsStalling = true;
    return;
  }
  const int32_t latest = verified + m_Start->session.rollbackWindow + m_Start->session.inputDelay;
  m_SinceShift += ticks;
  const int most = m_SinceShift / m_ShiftsEach;
  m_SinceShift %= m_ShiftsEach;
  const int shift = std::clamp(m_Shift, -most, most);
  m_Clock += ticks + shift;
  m_Shift -= shift;
  if (shift != 0 && m_Shift == 0) m_Measurement++;
  if (m_Clock < m_Last.now) setClock(m_Last.now);  // behind the authority's tick, as after joining a running match
  m_IsStalling = m_Clock > latest;
  const int32_t newest = std::min(m_Clock, latest);
  if (newest - m_Newest > PAUSE) {
    m_Newest = newest - 1;
    m_Measurement++;
  }
  while (m_Newest < newest) m_Own.poll(++m_Newest);
}

// Predicts the inputs of a tick that isn't closed yet. If the authority hasn't sent any for it, goOn() derives them
// from the last known ones.
TickInputs Participant::guess(int32_t tick) const {
  const TickRun& told = m_Last.told;
  const int32_t newest = std::min(tick, told.end() - 1);
  const bool isNews = newest >= std::max(told.first, m_Untaken);
  const TickInputs* known = isNews ? &told.ticks[size_t(newest - told.first)] : closed(m_Untaken - 1);
  TickInputs inputs = known ? *known : TickInputs(size_t(m_Start->session.playerCount));
  if (!isNews || newest < tick)
    for (SlotInput& input : inputs) goOn(input);
  m_Own.fill(tick, inputs, m_Start->firstSlot, m_Start->participant);
  return inputs;
}

void Participant::send(uint32_t milliseconds) {
  if (!m_Start) {
    if (m_Waited++ % JOIN_EVERY == 0) m_Connection.send(encode<ToAuthority>(m_Join));
    return;
  }
  InputMessage message{
      .attempt = m_Join.attempt, .next = m_Next, .sentAt = milliseconds, .pace = m_Measurement, .inputs = m_Own.open()};
  if (message.inputs.ticks.size() > MOST_OPEN) message.inputs.ticks.resize(MOST_OPEN);
  message.payloads.assign(m_Own.payloads().begin(), m_Own.payloads().end());
  message.checkedFrame = m_CheckedFrame;
  message.checksum = m_Checksum;
  m_Connection.send(encode<ToAuthority>(std::move(message)));
}

void Participant::tell(int32_t frame, std::vector<uint32_t> recordSums) {
  m_Connection.send(encode<ToAuthority>(RecordSumsMessage{frame, std::move(recordSums)}));
}
