#pragma once
// Keys that touch the screen where Input::keyTouches() says, while nobody writes: W A S D and the arrows are one finger
// that rests there and is drawn towards where they point, each TapKey taps with one of its own.

#include <array>

#include "engine/core/Input.h"

namespace engine {

class KeyFingers {
 public:
  enum class Way { Left, Right, Down, Up };
  void hold(Way way, bool isDown) { m_Held[size_t(way)] = isDown; }
  void letGo() { m_Held = {}; }
  void tap(TapKey key);
  void touch();  // once in each picture, after the keys
  bool isWriting = false;

 private:
  std::array<bool, 4> m_Held{};
  std::optional<Vector2> m_Thumb;  // where it lies
};

}  // namespace engine
