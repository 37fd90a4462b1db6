#pragma once

#include "simulation/model/System.h"

// Keeps the map filled with zombies, and lets them live. In a deathmatch, whoever dies rises again as one.
class ZombieNpcSystem : public System {
 public:
  void Update(Frame& f) override;
};
