/*
 * Draws a countdown from the frames left, taking the first positive value as its whole length
 * until 0 resets it.
 */
#include "game/match/entities/Countdown.h"

using namespace engine;

namespace QV::Game {

bool Countdown::show(int left, float radius, Color color, GroundSprite& area, GroundSprite& border, Model& body) {
  area.setEnabled(left > 0);
  if (left <= 0) {
    m_Fuse = 0;
    return false;
  }
  if (m_Fuse == 0) m_Fuse = m_Beeped = left;
  // Brightest at multiples of 24, dark halfway: 48 left gives 1, 42 gives 0.5, 36 gives 0.
  const float flash = std::abs(12 - float(left % BEEP_EVERY)) / 12;
  body.setCover({1, 1, 1, 0.5f * flash});
  const float size = 2 * radius * (1 - float(left) / float(m_Fuse));
  area.setSize({size, size});
  area.setColor(color.withAlpha(0.3f));
  border.setAmount(1);
  border.setColor(color.withAlpha(mix(0.25f, 1.f, flash)));
  // Starting at 60, it beeps at 47 and 23, when the quotient drops.
  if (left / BEEP_EVERY >= m_Beeped / BEEP_EVERY) return false;
  m_Beeped = left;
  return true;
}

}  // namespace QV::Game
