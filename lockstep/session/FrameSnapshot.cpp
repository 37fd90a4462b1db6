#include "lockstep/session/FrameSnapshot.h"

std::vector<FrameSnapshot::Part> FrameSnapshot::encode(int32_t tick, std::span<const uint8_t> data) {
  std::vector<Part> parts;
  auto total = int32_t(data.size());
  do {
    std::span<const uint8_t> piece = data.first(std::min(data.size(), Part::MOST_BYTES));
    data = data.subspan(piece.size());
    parts.push_back({tick, total, data.empty(), {piece.begin(), piece.end()}});
  } while (!data.empty());
  return parts;
}

std::optional<FrameSnapshot> FrameSnapshot::decode(std::span<const Part> parts) {
  FrameSnapshot snapshot;
  for (const Part& part : parts) {
    if (part.tick != parts.front().tick || part.totalSize != parts.front().totalSize ||
        part.last != (&part == &parts.back()))
      return std::nullopt;
    snapshot.tick = part.tick;
    snapshot.data.insert(snapshot.data.end(), part.data.begin(), part.data.end());
  }
  if (parts.empty() || snapshot.data.size() != size_t(parts.front().totalSize)) return std::nullopt;
  return snapshot;
}
