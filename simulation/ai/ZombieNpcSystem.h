#pragma once

#include "simulation/model/System.h"

// Keeps the map filled with zombies, and lets them move and fight. In a deathmatch, a dead player rises again as a
// zombie.
class ZombieNpcSystem : public System {
 public:
  void Update(Frame& f) override;
};
