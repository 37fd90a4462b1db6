#pragma once
#include "engine/core/Device.h"
#include "engine/world/Camera.h"

namespace Corvane::Core {

// Positions as a camera sees them: x and y go from 0 to 1 over its frame, the depth from -1 at the nearest to 1 at the
// farthest that it sees.
struct CameraExtensions {
  static engine::Vector3 WorldToNormalizedViewportPoint(const engine::Camera& camera, engine::Vector3 point) {
    return camera.toView(point);
  }
  static engine::Vector3 NormalizedViewportToWorldPoint(const engine::Camera& camera, engine::Vector3 point) {
    return camera.fromView(point);
  }
  // Whether the object's position lies within the borders of the screen, however far away.
  static bool IsVisibleByCamera(const engine::Camera& camera, const engine::Object& transform) {
    engine::Vector3 pixel = camera.toPixel(transform.position());
    const engine::Screen& screen = engine::Screen::get();
    return pixel.x >= 0 && pixel.y >= 0 && pixel.x <= float(screen.width) && pixel.y <= float(screen.height);
  }
};

}  // namespace Corvane::Core
