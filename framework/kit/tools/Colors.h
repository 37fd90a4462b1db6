#pragma once
// Copies of colours with one channel replaced, for colours of floats and of bytes.

#include <cstdint>

#include "engine/core/Vector.h"

namespace Corvane::Core {

struct Color32 {
  uint8_t r = 255, g = 255, b = 255, a = 255;
  bool operator==(const Color32&) const = default;
};

template <class Color, class Channel> struct ColorChannels {
  static constexpr Color ReplaceR(Color color, Channel r) { return color.r = r, color; }
  static constexpr Color ReplaceG(Color color, Channel g) { return color.g = g, color; }
  static constexpr Color ReplaceB(Color color, Channel b) { return color.b = b, color; }
  static constexpr Color ReplaceA(Color color, Channel a) { return color.a = a, color; }
};
using ColorEx = ColorChannels<engine::Color, float>;
using Color32Ex = ColorChannels<Color32, uint8_t>;

}  // namespace Corvane::Core
