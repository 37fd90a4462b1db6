#pragma once

#include "simulation/model/System.h"

// Runs what a match has besides its game type: ambushes, and the hunt for tokens.
class IngameEventSystem : public System {
 public:
  void OnInit(Frame& f) override;
  void Update(Frame& f) override;
};
