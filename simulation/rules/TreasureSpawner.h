#pragma once
// Treasures: crates from the sky and spiders that run away. Both spill coins when they are hit.

#include "lockstep/numbers/Vec2.h"
#include "lockstep/state/Refs.h"
#include "simulation/model/Signals.h"
#include "simulation/model/System.h"

class TreasureSpawner : public System, public ISignalOnPrepareNextRound, public ISignalOnTreasureHit {
 public:
  void OnInit(Frame& f) override;
  void Update(Frame& f) override;
  void OnPrepareNextRound(Frame& f) override;
  // Some treasures are spiders. A spider that is hit runs away in `direction`.
  void OnTreasureHit(Frame& f, EntityRef treasure, Vec2 direction) override;
};
