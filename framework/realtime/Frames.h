#pragma once
// The format of the stream between a device and the relay: before each message stands its length, in four bytes, the
// lowest first. A datagram begins with the device's number and key.

#include <cstring>

#include "framework/realtime/RelayMessages.h"

namespace Corvane::Core {

constexpr uint32_t LARGEST_MESSAGE = 1 << 20;

inline void appendFrame(std::string& stream, const Bytes& message) {
  auto length = uint32_t(message.size());
  for (int shift = 0; shift < 32; shift += 8) stream += char(length >> shift);
  stream.append(reinterpret_cast<const char*>(message.data()), message.size());
}
inline uint32_t frameLength(const std::array<uint8_t, 4>& head) {
  return head[0] | uint32_t(head[1]) << 8 | uint32_t(head[2]) << 16 | uint32_t(head[3]) << 24;
}

struct DatagramMark {
  uint32_t device = 0;
  uint64_t key = 0;
  static constexpr size_t SIZE = 12;

  void write(uint8_t* to) const {
    for (int i = 0; i < 4; i++) to[i] = uint8_t(device >> 8 * i);
    for (int i = 0; i < 8; i++) to[4 + i] = uint8_t(key >> 8 * i);
  }
  static DatagramMark read(const uint8_t* from) {
    DatagramMark mark;
    for (int i = 0; i < 4; i++) mark.device |= uint32_t(from[i]) << 8 * i;
    for (int i = 0; i < 8; i++) mark.key |= uint64_t(from[4 + i]) << 8 * i;
    return mark;
  }
  friend bool operator==(const DatagramMark&, const DatagramMark&) = default;
};

}  // namespace Corvane::Core
