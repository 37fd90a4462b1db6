#pragma once
// Touches, keys and typed text of the present frame. The window or a script reports them by touch(), press(), type()
// and turnWheel(). A mouse is one finger. Positions are pixels from the lower left corner of the screen.

#include <array>
#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "engine/core/Vector.h"
#include "tools/names/Enum.h"

namespace engine {

ENUM(TouchPhase, uint8_t, Began, Moved, Stationary, Ended, Canceled)
ENUM(Key, uint8_t, Back, Enter, Erase, Delete, Left, Right, Up, Down, Home, End, Tab, Space)

struct Touch {
  int finger;
  TouchPhase phase;
  Vector2 position;
  float pressure = 1, maximumPressure = 1;
  int framesLate = 0;  // for how many frames it waited until it was shown
};

// One input from a keyboard: either one of the keys above, or typed text.
struct Stroke {
  std::optional<Key> key;
  std::string text;  // UTF-8
};

// A turn of a mouse's wheel.
struct Wheel {
  Vector2 position, way;  // where the mouse is; how far the content under it should move, in pixels
};

// The points of the screen that keys touch like fingers. A desktop has only one finger, the mouse, and a player needs
// several: for the stick and for buttons.
ENUM(TapKey, uint8_t, Space, Shift, Q, E)
struct KeyTouches {
  Vector2 rest;  // the stick's middle: here lands the finger that W A S D and the arrows move
  float reach;   // how far these keys pull that finger, in pixels
  std::array<std::optional<Vector2>, memberCount<TapKey>()> taps;  // none: that key has nothing to press now
  bool landsAnew = false;  // the finger that W A S D move is lifted in the next frame, and lands again
};

class Input {
 public:
  static const std::vector<Touch>& touches() { return state().touches; }  // in the order of touching
  // The beginnings of taps that no frame shows, because the same finger has tapped more often since.
  static const std::vector<Touch>& droppedTaps() { return state().droppedTaps; }
  static bool wentDown(Key key);
  // Like wentDown(), but hides the key from later callers: the Left key in a text field then turns no page.
  static bool take(Key key);
  static std::vector<Stroke> takeStrokes();  // all strokes of this frame, in their order; later callers get none
  static const Wheel& wheel() { return state().wheel; }
  // The points on the screen that keys touch in place of fingers. The code that shows the stick and the buttons sets
  // them, and resets them when the controls disappear.
  static std::optional<KeyTouches>& keyTouches() { return state().keyTouches; }

  // No touch gets lost between two frames: if a finger came and went meanwhile, each of the next frames shows one
  // phase. If the same finger tapped more often than frames can show, its latest taps count.
  static void touch(int finger, TouchPhase phase, Vector2 position, float pressure = 1, float maximumPressure = 1);
  static void press(Key key);
  static void type(std::string_view text);
  static void turnWheel(Vector2 position, Vector2 way);

  // The recorder hears all of the above, and each step of the clock, as lines of a script that replays them exactly
  // (ScriptedRun.h).
  static void record(std::function<void(const std::string& line)> recorder);
  static bool isRecorded() { return bool(state().recorder); }

 private:
  friend class Engine;
  struct State {
    std::vector<Touch> touches, waiting, droppedTaps;
    std::vector<Stroke> strokes, waitingStrokes;
    Wheel wheel, waitingWheel;
    std::optional<KeyTouches> keyTouches;
    std::function<void(const std::string&)> recorder;
  };
  static State& state();
  static void beginFrame(double seconds);
  static void reset() { state() = {}; }
};

}  // namespace engine
