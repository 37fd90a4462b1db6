#pragma once

namespace QV::Game {

// What rooms that can't include the match's camera ask of it.
struct IPlayerCamera {
  virtual ~IPlayerCamera() = default;
  virtual bool isRotated() const = 0;  // the map is seen from its other end: up on the screen is down on the map
};

}  // namespace QV::Game
