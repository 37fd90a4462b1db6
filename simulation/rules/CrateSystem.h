#pragma once
// Crates hold loot. A big one falls from the sky now and then; small ones stand on the map from the start of a round.
// Whoever stays beside one for a while opens it; shooting opens it too.

#include "simulation/model/Signals.h"
#include "simulation/model/System.h"

class CrateSystem : public System, public ISignalOnCleanLastRound {
 public:
  void Update(Frame& f) override;
  void OnCleanLastRound(Frame& f) override;
};
