#pragma once

#include "simulation/model/System.h"

// Keeps the map filled with mercenaries, and lets them move and fight.
class SimpleNPCSystem : public System {
 public:
  void OnInit(Frame& f) override;
  void Update(Frame& f) override;
};
