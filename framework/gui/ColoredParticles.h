#pragma once
#include "engine/effects/Particles.h"

namespace QV::Gui {

// Gives colours that are known only at run time to all particles on its object and below it.
class ColoredParticles : public engine::Component {
 public:
  void SetColor(engine::Color color);  // each particle begins pale, then gets more and more of the colour
  // Each particle gets one of the two colours. With `prewarm`, the particles are spread out from the start, as if they
  // had flown for a while.
  void StartPlay(engine::Color mainColor, std::optional<engine::Color> secondaryColor = {}, bool prewarm = false);
  void PlaySimple() { engine::Particles::play(object()); }
  void Stop(bool clear);  // true: particles in flight vanish, too
};

}  // namespace QV::Gui
