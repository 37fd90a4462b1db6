#pragma once

#include "simulation/model/System.h"

// Keeps the map filled with mercenaries, and lets them live.
class SimpleNPCSystem : public System {
 public:
  void OnInit(Frame& f) override;
  void Update(Frame& f) override;
};
