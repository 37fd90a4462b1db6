#pragma once
// Draws lines in the world to show developers what the program computes, and splits long texts for the log.

#include "engine/core/Vector.h"

namespace Corvane::Core {

using engine::Vector3;

// A box that may be turned. Its corners are named as seen from the front, which is at -z before the box is turned.
struct DebugBox {
  Vector3 localFrontTopLeft, localFrontTopRight, localFrontBottomLeft, localFrontBottomRight;  // relative to `origin`
  Vector3 origin;

  DebugBox(Vector3 origin, Vector3 halfExtents);
  DebugBox(Vector3 origin, Vector3 halfExtents, engine::Quaternion orientation) : DebugBox(origin, halfExtents) {
    Rotate(orientation);
  }
  void Rotate(engine::Quaternion orientation);
  static Vector3 RotatePointAroundPivot(Vector3 point, Vector3 pivot, engine::Quaternion rotation) {
    return pivot + rotation * (point - pivot);
  }

  Vector3 localBackTopLeft() const { return -localFrontBottomRight; }
  Vector3 localBackTopRight() const { return -localFrontBottomLeft; }
  Vector3 localBackBottomLeft() const { return -localFrontTopRight; }
  Vector3 localBackBottomRight() const { return -localFrontTopLeft; }

  Vector3 frontTopLeft() const { return origin + localFrontTopLeft; }
  Vector3 frontTopRight() const { return origin + localFrontTopRight; }
  Vector3 frontBottomLeft() const { return origin + localFrontBottomLeft; }
  Vector3 frontBottomRight() const { return origin + localFrontBottomRight; }
  Vector3 backTopLeft() const { return origin + localBackTopLeft(); }
  Vector3 backTopRight() const { return origin + localBackTopRight(); }
  Vector3 backBottomLeft() const { return origin + localBackBottomLeft(); }
  Vector3 backBottomRight() const { return origin + localBackBottomRight(); }
};

// `duration` and `time` say for how many seconds the drawn lines stay; 0: for one frame.
struct DebugTools {
  static constexpr size_t maxLogSize = 1000;  // characters of one line; the rest follows in the next ones

  static void DrawCross(Vector3 position, float size, engine::Color color, float duration);
  static void DrawArrow(Vector3 from, Vector3 to, float size, engine::Color color, float duration);
  static void DrawBox(Vector3 origin, Vector3 halfExtents, engine::Quaternion orientation, engine::Color color,
                      float time) {
    DrawBox(DebugBox(origin, halfExtents, orientation), color, time);
  }
  static void DrawBox(const DebugBox& box, engine::Color color, float time);
  static void LogLong(std::string_view str, size_t maxLength);
};

}  // namespace Corvane::Core
