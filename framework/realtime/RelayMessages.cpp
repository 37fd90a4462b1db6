/*
 * Turns messages into bytes and back. Both ways make the same serializeKind() call, so they can't
 * drift apart.
 */
#include "framework/realtime/RelayMessages.h"

namespace Corvane::Core {

template <class Message> Bytes pack(Message message) {
  return written([&](FrameSerializer& s) { serializeKind<1, uint8_t>(message, s); });
}

template <class Message> std::optional<Message> unpack(std::span<const uint8_t> data) {
  Message message;
  if (!readFrom(data, [&](FrameSerializer& s) { serializeKind<1, uint8_t>(message, s); }).empty()) return std::nullopt;
  return message;
}

// The templates are defined in this file, so each message type used elsewhere needs its line here.
template Bytes pack(ToRelay);
template Bytes pack(FromRelay);
template std::optional<ToRelay> unpack(std::span<const uint8_t>);
template std::optional<FromRelay> unpack(std::span<const uint8_t>);

}  // namespace Corvane::Core
