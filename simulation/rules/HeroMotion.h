#pragma once
// How a hero walks, dashes, jumps, turns and fires. Players, bots and hero bosses share it; a boss, which is no
// player's character, neither dashes nor jumps.

#include "lockstep/numbers/Vec2.h"
#include "lockstep/state/Refs.h"

class Frame;

// What a player, a bot or a boss wants his hero to do in this frame. Angles are radians.
struct HeroControl {
  bool moving = false;
  Fixed moveAngle;
  bool dash = false;
  Fixed dashAngle;
  bool shooting = false;
  bool haveShootDirection = false;  // else auto-aim may choose
  Fixed shootAngle;

  static HeroControl fromInput(uint32_t inputCode);
};

// Moves an entity for one frame, if it has a body and all other components of a hero.
void moveHero(Frame& f, EntityRef entity, const HeroControl& control);

// The entity jumps in the direction in which it moves; if it stands, where it looks.
void DoJump(Frame& f, EntityRef entity);
