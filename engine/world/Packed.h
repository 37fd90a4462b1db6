#pragma once
// Packs colours and directions for the corners of meshes and flat pieces: a byte for each component.

#include <algorithm>
#include <cstdint>

#include "engine/core/Vector.h"

namespace engine {

inline uint8_t packed(float part) { return uint8_t(clamp01(part) * 255 + 0.5f); }

inline uint32_t packed(Color c) {
  return packed(c.r) | uint32_t(packed(c.g)) << 8 | uint32_t(packed(c.b)) << 16 | uint32_t(packed(c.a)) << 24;
}

inline uint32_t packed(Vector3 direction) {  // as three signed bytes
  auto byte = [](float v) { return uint32_t(uint8_t(int8_t(std::lround(std::clamp(v, -1.f, 1.f) * 127)))); };
  return byte(direction.x) | byte(direction.y) << 8 | byte(direction.z) << 16;
}

}  // namespace engine
