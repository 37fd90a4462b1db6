#pragma once
// The last seconds of something that will burst: a disc grows until it fills its ring, the thing flashes, and it beeps.

#include "engine/effects/GroundSprite.h"
#include "engine/world/Model.h"

namespace QV::Game {

class Countdown {
 public:
  static constexpr int BEEP_EVERY = 24;  // frames
  bool isRunning() const { return m_Fuse > 0; }

  // `left`: frames until it bursts, 0 while no countdown runs. Returns whether it beeps now.
  bool show(int left, float radius, engine::Color color, engine::GroundSprite& area, engine::GroundSprite& border,
            engine::Model& body);

 private:
  // m_Fuse: frames that the whole countdown takes; m_Beeped: frames that were left at the last beep.
  int m_Fuse = 0, m_Beeped = 0;
};

}  // namespace QV::Game
