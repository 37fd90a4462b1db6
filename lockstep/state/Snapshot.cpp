/*
 * Packs a frame into length-prefixed blocks under gzip and reads it back. Taking a snapshot puts
 * number and checksum ahead of the content; restoring unpacks the blocks in the same order, fills
 * the frame and then computes its checksum anew to compare. The frame is changed along the way,
 * even when a later step fails.
 */
#include "lockstep/state/Snapshot.h"

#include <stdexcept>

#include "lockstep/state/WireForms.h"
#include "lockstep/streams/Gzip.h"

namespace {
constexpr size_t LARGEST_SNAPSHOT = 20 << 20;  // bytes, unpacked

template <class T> std::span<const uint8_t> bytesOf(const T& value) {
  return {reinterpret_cast<const uint8_t*>(&value), sizeof value};
}

// Copies the block behind its length, so a temporary may be passed. An int32_t takes 8 bytes this
// way: 4 for the length, 4 for the value.
void append(std::vector<uint8_t>& data, std::span<const uint8_t> block) {
  auto length = uint32_t(block.size());
  for (std::span<const uint8_t> part : {bytesOf(length), block}) data.insert(data.end(), part.begin(), part.end());
}

class Blocks {
 public:
  explicit Blocks(std::span<const uint8_t> data) : m_Rest(data) {}

  // The next block; empty when the data ends too early.
  std::span<const uint8_t> next() {
    uint32_t length = 0;
    if (m_Rest.size() < sizeof length) return {};
    std::memcpy(&length, m_Rest.data(), sizeof length);
    m_Rest = m_Rest.subspan(sizeof length);
    if (length > m_Rest.size()) return {};
    std::span<const uint8_t> block = m_Rest.first(length);
    m_Rest = m_Rest.subspan(length);
    return block;
  }
  // An empty result can mean an empty block or missing data. The comparison of sizes refuses both,
  // as no value has size 0.
  template <class T> bool next(T& value) {
    std::span<const uint8_t> block = next();
    if (block.size() != sizeof value) return false;
    std::memcpy(&value, block.data(), sizeof value);
    return true;
  }

 private:
  std::span<const uint8_t> m_Rest;
};
}  // namespace

std::vector<uint8_t> takeSnapshot(FrameBase& frame) {
  std::vector<uint8_t> data;
  append(data, bytesOf(int32_t(0)));
  append(data, bytesOf(frame.Number));
  append(data, bytesOf(frame.CalculateChecksum()));
  append(data, written([&](FrameSerializer& s) { frame.serializePlayers(s); }));
  append(data, written([&](FrameSerializer& s) { frame.Serialize(s); }));
  append(data, written([&](FrameSerializer& s) { frame.assets.Serialize(s); }));
  return gzip(data);
}

std::string restoreSnapshot(FrameBase& frame, std::span<const uint8_t> snapshot) {
  std::optional<std::vector<uint8_t>> data = gunzip(snapshot, LARGEST_SNAPSHOT);
  if (!data) return "The snapshot is damaged.";
  Blocks blocks(*data);
  int32_t form = 0;
  uint64_t checksum = 0;
  if (!blocks.next(form) || form != 0 || !blocks.next(frame.Number) || !blocks.next(checksum))
    return "The snapshot is none that this program reads.";
  // The initializers run from left to right, so this order must match the one in takeSnapshot().
  std::span<const uint8_t> players = blocks.next(), state = blocks.next(), assets = blocks.next();
  std::string error;
  // A list in the data may need more room than the heap has left. Heap::allocate() then throws,
  // which becomes a message like other errors.
  try {
    error = readFrom(players, [&](FrameSerializer& s) { frame.serializePlayers(s); });
    if (error.empty()) error = readFrom(assets, [&](FrameSerializer& s) { frame.assets.Serialize(s); });
    if (error.empty()) error = readFrom(state, [&](FrameSerializer& s) { frame.Serialize(s); });
  } catch (const std::length_error& full) {
    error = full.what();
  }
  if (!error.empty()) return "The snapshot can't be read: " + error;
  return frame.CalculateChecksum() == checksum
             ? ""
             : "Checksum of deserialized frame does not match checksum in the source data";
}
