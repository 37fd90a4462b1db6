#pragma once
// Walls and domes that stop what the other teams shoot.

#include "lockstep/numbers/Vec2.h"
#include "lockstep/state/Refs.h"

class Frame;

// How a bullet or lightning flies on for one frame.
struct Flight {
  Vec2 from;
  Fixed h;
  Vec2 direction;
  Fixed step;         // units that it flies in this frame
  Fixed rise;         // how much its height changes in this frame
  Fixed size;         // of the bullet or lightning
  Fixed bottom, top;  // lowest and highest point that it touches in this frame
  PlayerRef owner;
};

struct Obstacle {
  Fixed sqrDistance = fixed::LARGEST;
  Vec2 point;        // just in front of it
  EntityRef entity;  // none for a wall of the map
  PlayerRef owner;
  uint8_t reflect = 0;  // chance in tenths that a shield sends the bullet back

  bool found() const { return sqrDistance < fixed::LARGEST; }
};

// Looks for a shield that is nearer than the obstacle found so far, and puts it into `nearest`.
void findNearerShield(Frame& f, const Flight& flight, Obstacle& nearest);

// Whether a bullet shield of the owner's team stands between two points, at the height `h`.
bool isBehindBulletShield(Frame& f, Vec2 from, Vec2 to, Fixed h, PlayerRef owner);
