#pragma once
#include "engine/effects/Particles.h"

namespace QV::Gui {

// All particles on its object and below it, in colours that are known only when they fly.
class ColoredParticles : public engine::Component {
 public:
  void SetColor(engine::Color color);  // they are pale at first, and then more and more of it
  // Each takes one of both colours. Prewarmed ones look as if they had flown for a while.
  void StartPlay(engine::Color mainColor, std::optional<engine::Color> secondaryColor = {}, bool prewarm = false);
  void PlaySimple() { engine::Particles::play(object()); }
  void Stop(bool clear);  // else those that fly end by themselves
};

}  // namespace QV::Gui
