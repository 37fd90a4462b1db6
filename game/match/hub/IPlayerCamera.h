#pragma once

namespace QV::Game {

// What code that mustn't include PlayerCamera.h asks of the match's camera.
struct IPlayerCamera {
  virtual ~IPlayerCamera() = default;
  virtual bool isRotated() const = 0;  // the map is seen from its other end: up on the screen is down on the map
};

}  // namespace QV::Game
