#include "lockstep/session/Messages.h"

void DesyncPlace::Serialize(FrameSerializer& s) {
  bool isSomewhere = frame != 0;
  s.value(isSomewhere);
  if (!isSomewhere) return;
  s.value(frame);
  s.value(record);
}

template <class Message> std::vector<uint8_t> encode(Message message) {
  return written([&](FrameSerializer& s) { serializeKind<1, uint8_t>(message, s); });
}

template <class Message> std::optional<Message> decode(std::span<const uint8_t> data) {
  Message message;
  if (!readFrom(data, [&](FrameSerializer& s) { serializeKind<1, uint8_t>(message, s); }).empty()) return std::nullopt;
  return message;
}

template std::vector<uint8_t> encode(ToAuthority);
template std::vector<uint8_t> encode(FromAuthority);
template std::optional<ToAuthority> decode(std::span<const uint8_t>);
template std::optional<FromAuthority> decode(std::span<const uint8_t>);
