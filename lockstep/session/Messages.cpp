#include "lockstep/session/Messages.h"

namespace {
constexpr size_t LARGEST_STATE = 32 << 20;

template <class Number> void serializeNumber(Number& number, FrameSerializer& s) { s.value(number); }

template <class Count, class T, class Each> void serializeList(std::vector<T>& list, FrameSerializer& s, Each&& each) {
  auto count = Count(list.size());
  s.value(count);
  if (s.reading()) {
    if (!s.hasLeft(count)) return s.fail("a list longer than its data");
    list.assign(count, T{});
  }
  for (T& element : list) each(element, s);
}

void serialize(SlotInput& slot, FrameSerializer& s) {
  s.value(slot.word);
  s.value(slot.flags);
  bool hasPayload = !slot.payload.empty();
  s.value(hasPayload);
  if (!hasPayload) return slot.payload.clear();
  s.value(slot.isCommand);
  serialize(slot.payload, s);
}

void serialize(Checksum& checksum, FrameSerializer& s) {
  s.value(checksum.tick);
  s.value(checksum.value);
}

void serialize(SentPayload& payload, FrameSerializer& s) {
  s.value(payload.number);
  s.value(payload.isCommand);
  serialize(payload.data, s);
}

void serialize(FromParticipant::Slot& slot, FrameSerializer& s) {
  s.value(slot.slot);
  serializeList<uint8_t>(slot.words, s, serializeNumber<uint32_t>);
  serializeList<uint8_t>(slot.payloads, s, [](SentPayload& payload, FrameSerializer& s) { serialize(payload, s); });
}

template <class Kind> void serializeKind(Kind& kind, FrameSerializer& s, Kind last) {
  auto number = uint8_t(kind);
  s.value(number);
  if (number > last) return s.fail("an unknown message");
  kind = Kind(number);
}

void serialize(FromParticipant& message, FrameSerializer& s) {
  serializeKind(message.kind, s, FromParticipant::LEAVE);
  s.value(message.confirmedTick);
  s.value(message.firstTick);
  serializeList<uint8_t>(message.slots, s, [](FromParticipant::Slot& slot, FrameSerializer& s) { serialize(slot, s); });
  serialize(message.checksum, s);
  serialize(message.data, s);
}

void serialize(FromAuthority& message, FrameSerializer& s) {
  serializeKind(message.kind, s, FromAuthority::DESYNC);
  if (message.kind == FromAuthority::START) serialize(message.settings, s);
  serializeList<uint8_t>(message.ownSlots, s, serializeNumber<uint8_t>);
  serializeList<uint16_t>(message.ticks, s, [](ClosedTick& tick, FrameSerializer& s) { serialize(tick, s); });
  serializeList<uint8_t>(message.confirmedPayloads, s, serializeNumber<int32_t>);
  s.value(message.lead);
  serialize(message.checksum, s);
  serialize(message.data, s);
}

template <class Message> Bytes encodeAny(Message& message) {
  FrameSerializer s;
  serialize(message, s);
  return s.take();
}

template <class Message> bool decodeAny(const Bytes& data, Message& message) {
  FrameSerializer s = FrameSerializer::reader(data);
  serialize(message, s);
  return !s.failed();
}
}  // namespace

void serialize(Bytes& bytes, FrameSerializer& s) {
  auto count = uint32_t(bytes.size());
  s.value(count);
  if (s.reading()) {
    if (!s.hasLeft(int64_t(count) * 8)) return s.fail("a text longer than its data");
    bytes.resize(count);
  }
  for (uint8_t& byte : bytes) s.value(byte);
}

void serialize(ClosedTick& tick, FrameSerializer& s) {
  s.value(tick.number);
  serializeList<uint8_t>(tick.slots, s, [](SlotInput& slot, FrameSerializer& s) { serialize(slot, s); });
}

void serialize(SessionSettings& settings, FrameSerializer& s) {
  for (int32_t* number : {&settings.playerCount, &settings.updateRate, &settings.rollbackWindow, &settings.inputDelay, &settings.latenessLimit,
                          &settings.checksumInterval})
    s.value(*number);
  s.value(settings.debugAllowed);
  if (settings.playerCount < 1 || settings.playerCount > 255 || settings.updateRate < 1 || settings.rollbackWindow < 1 || settings.checksumInterval < 1)
    s.fail("session settings out of range");
}

Bytes encode(FromParticipant message) { return encodeAny(message); }
Bytes encode(FromAuthority message) { return encodeAny(message); }
bool decode(const Bytes& data, FromParticipant& message) { return decodeAny(data, message); }
bool decode(const Bytes& data, FromAuthority& message) { return decodeAny(data, message); }

namespace {
struct Part {
  int32_t tick = 0;
  uint32_t size = 0;  // of the whole frame
  uint16_t number = 0;
  Bytes data;
};

void serialize(Part& part, FrameSerializer& s) {
  s.value(part.tick);
  s.value(part.size);
  s.value(part.number);
  serialize(part.data, s);
}
}  // namespace

std::vector<Bytes> StateParts::split(int32_t tick, const Bytes& data) {
  std::vector<Bytes> parts;
  for (size_t from = 0; from < data.size(); from += PART) {
    Part part{tick, uint32_t(data.size()), uint16_t(parts.size()), {data.begin() + long(from), data.begin() + long(std::min(from + PART, data.size()))}};
    parts.push_back(encodeAny(part));
  }
  return parts;
}

bool StateParts::add(const Bytes& encoded) {
  Part part;
  if (!decodeAny(encoded, part) || part.size == 0 || part.size > LARGEST_STATE) return false;
  size_t from = part.number * PART;
  if (from >= part.size || part.data.size() != std::min(PART, part.size - from)) return false;
  if (part.tick != m_Tick || part.size != m_Data.size()) {
    m_Tick = part.tick;
    m_Data.assign(part.size, 0);
    m_Has.assign((part.size + PART - 1) / PART, false);
  }
  std::copy(part.data.begin(), part.data.end(), m_Data.begin() + long(from));
  m_Has[part.number] = true;
  return std::find(m_Has.begin(), m_Has.end(), false) == m_Has.end();
}
