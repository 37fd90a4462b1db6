/*
 * Turns values into bytes and back with functions that serve both directions: the serializer's
 * mode decides whether a value is written or replaced.
 */
#include "lockstep/state/WireForms.h"

std::vector<uint8_t> written(const std::function<void(FrameSerializer&)>& write) {
  FrameSerializer s;
  write(s);
  return s.take();
}

std::string readFrom(std::span<const uint8_t> data, const std::function<void(FrameSerializer&)>& read) {
  FrameSerializer s = FrameSerializer::reader(data);
  read(s);
  return s.error();
}

void serialize(std::string& text, FrameSerializer& s) {
  auto length = static_cast<uint16_t>(text.size());
  s.value(length);
  if (s.reading()) {
    // Counted in bits, so a length of 3 needs 24. The check precedes resize(), so a length beyond
    // the data claims no memory.
    if (!s.hasLeft(int64_t(length) * 8)) return s.fail("a text longer than its data");
    text.resize(length);
  }
  for (size_t i = 0; i < length; i++) {
    auto byte = static_cast<uint8_t>(text[i]);
    s.value(byte);
    text[i] = char(byte);
  }
}

void serialize(std::optional<std::string>& text, FrameSerializer& s) {
  bool absent = !text;
  s.value(absent);
  if (absent) {
    text.reset();
    return;
  }
  if (!text) text.emplace();
  serialize(*text, s);
}
