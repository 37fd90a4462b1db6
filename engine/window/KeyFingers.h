#pragma once
// Lets keys touch the screen at the places that Input::keyTouches() gives, but not while somebody writes. W A S D and
// the arrows are one finger, which lands at a place and is moved in the direction of the keys; each TapKey taps with a
// finger of its own.

#include <array>

#include "engine/core/Input.h"

namespace engine {

class KeyFingers {
 public:
  enum class Way { Left, Right, Down, Up };
  void hold(Way way, bool isDown) { m_Held[size_t(way)] = isDown; }
  void letGo() { m_Held = {}; }
  void tap(TapKey key);
  void touch();  // call it once a frame, after hold() and tap() for the frame's keys
  bool isWriting = false;

 private:
  std::array<bool, 4> m_Held{};
  std::optional<Vector2> m_Thumb;  // where the finger of W A S D lies; none: it is lifted
};

}  // namespace engine
