#pragma once
// Turns its object about the axis that points up.

#include "engine/core/Object.h"

namespace QV::Game {

class Rotation : public engine::Component {
 public:
  void setSpeed(float degreesPerSecond) { m_Speed = degreesPerSecond; }
  void onFrame() override;
  FIELDS(m_Speed)

 private:
  float m_Speed = 30;
};

}  // namespace QV::Game
