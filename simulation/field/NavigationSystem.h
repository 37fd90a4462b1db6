#pragma once

#include "simulation/model/System.h"

// Steers all entities that find their own way, such as NPCs and drones.
class NavigationSystem : public System {
 public:
  void Update(Frame& f) override;
};
