/*
 * Colours, starts and stops all particles on an object and below it, so one call serves an effect
 * built of several parts.
 */
#include "framework/gui/ColoredParticles.h"

#include "engine/core/ComponentClass.h"

namespace QV::Gui {
using namespace engine;

COMPONENT(ColoredParticles)

void ColoredParticles::SetColor(Color color) {
  // White goes down by thirds: a colour whose green is 0 begins with 0.67, has 0.33 halfway and 0
  // at the end, where it is also fully transparent.
  const Color white;
  for (auto* particles : object().all<Particles>())
    particles->setColors(
        Gradient({{0, mix(color, white, 2 / 3.f)}, {0.5f, mix(color, white, 1 / 3.f)}, {1, color.withAlpha(0)}}));
}

void ColoredParticles::StartPlay(Color mainColor, std::optional<Color> secondaryColor, bool prewarm) {
  constexpr float WARM = 5;  // seconds that prewarmed particles seem to have flown
  for (auto* particles : object().all<Particles>()) {
    particles->setColor(mainColor);
    // Without a second colour, this overwrites one left from an earlier call.
    particles->setOtherColor(secondaryColor.value_or(mainColor));
    particles->play();
    if (prewarm) particles->advance(WARM);
  }
}

void ColoredParticles::Stop(bool clear) {
  Particles::stop(object());
  if (clear) Particles::clear(object());
}

}  // namespace QV::Gui
