#pragma once
// A snapshot on its way to a participant who comes back: cut into parts that fit into a message.

#include <optional>
#include <vector>

#include "lockstep/state/WireForms.h"

struct FrameSnapshot {
  int32_t tick = 0;
  std::vector<uint8_t> data;

  struct Part {
    static constexpr size_t MOST_BYTES = 49152;

    int32_t tick = 0;
    int32_t totalSize = 0;
    bool last = false;
    std::vector<uint8_t> data;
    FIELDS(tick, totalSize, last, data)
  };
  static std::vector<Part> encode(int32_t tick, std::span<const uint8_t> data);
  // None when parts are missing or belong to different snapshots.
  static std::optional<FrameSnapshot> decode(std::span<const Part> parts);
};
