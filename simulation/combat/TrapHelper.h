#pragma once
// Mines and electric traps: how they are laid, and what happens to whoever steps on them.

#include "lockstep/numbers/Vec2.h"
#include "lockstep/state/Refs.h"
#include "simulation/enums/GadgetType.h"

class Frame;
struct Shape2D;

struct NewTrap {
  PlayerRef owner;
  Vec2 position;
  Fixed rotation;
  Fixed h;
  GadgetType gadgetType{};
  int8_t quality = 1;
  uint16_t damage = 0;
  uint16_t startDelayms = 0;
};

namespace TrapHelper {
EntityRef CreateTrap(Frame& f, const Shape2D& shape, Fixed height, const NewTrap& trap);
EntityRef CreateAdditionalTrap(Frame& f, const Shape2D& shape, Fixed height, const NewTrap& trap, EntityRef masterTrap);

// To be called in each frame in which somebody touches a trap.
void EnterTrap(Frame& f, EntityRef trap, EntityRef target, bool updateHitTarget = true);
void EnterAdditionalTrap(Frame& f, EntityRef part, EntityRef target);
}  // namespace TrapHelper
