#pragma once
// Heals and new armour. Whatever gives hit points or armour back does so through these functions.

#include "lockstep/numbers/Vec2.h"
#include "lockstep/state/Refs.h"
#include "simulation/enums/DamageTypes.h"

class Frame;

// Where the view shows something, such as a number.
struct Spot {
  Vec2 position;
  Fixed h;
};
Spot middleOf(const Frame& f, EntityRef entity);

struct Heal {
  EntityRef who;
  uint16_t amount = 0;
  HealType source{};
  PlayerRef origin;
  Spot spot;
  bool isContinuous = false;  // one of many small heals in a row
};

uint16_t HealLives(Frame& f, const Heal& heal);  // returns how many it added
void AddKevlar(Frame& f, const Heal& heal);
void IncreaseMaxLives(Frame& f, EntityRef who, uint16_t lives, Spot spot);
