#pragma once
#include <cstdint>

namespace engine {

// The clock of the frame loop, in seconds. Game time stands still while the scale is 0.
class Time {
 public:
  static float delta() { return s_Delta; }  // of game time, since the last frame
  static float unscaledDelta() { return s_UnscaledDelta; }
  static double now() { return s_Now; }                  // game time
  static double unscaledNow() { return s_UnscaledNow; }  // real time since the start
  static int64_t frame() { return s_Frame; }
  static float scale() { return s_Scale; }
  static void setScale(float scale) { s_Scale = scale; }
  // Game time between two steps of simple physics (ThrownBody). It shrinks with the scale, so that slow motion has as
  // many steps in a real second as normal speed, and looks as smooth.
  static float fixedStep() { return s_Scale > 0 ? 0.033f * s_Scale : 0.033f; }

  // The calendar: seconds since 1970 in UTC. It goes on with real time. The window keeps it equal to the device's
  // clock; a script may set any date.
  static double date() { return s_Date; }
  static void setDate(double date) { s_Date = date; }

 private:
  friend class Engine;
  static inline float s_Delta = 0, s_UnscaledDelta = 0, s_Scale = 1;
  static inline double s_Date = 0, s_Now = 0, s_UnscaledNow = 0;
  static inline int64_t s_Frame = 0;
};

}  // namespace engine
