#pragma once
// What everything that lives or appears has in common.

#include "lockstep/state/Record.h"

struct LiveData {
  uint16_t hp = 0;
  uint16_t kevlar = 0;
  uint16_t maxHP = 0;
  uint16_t maxKevlar = 0;
  int32_t DestroyTimer = 0;  // frame that removes the entity; 0: none, -1: a dead character that will be back
  PlayerRef myOwner;
  FIELDS(hp, kevlar, maxHP, maxKevlar, DestroyTimer, myOwner)
};

struct RandomGenerator {
  RandomSession RNG;
  FIELDS(RNG)
};
