#pragma once

#include "simulation/model/Signals.h"
#include "simulation/model/System.h"

// Grenades fly in an arc, bounce off enemy shields, land, burn down their fuse and explode.
class GrenadeLivetimeSystem : public System, public ISignalOnCollision2D, public ISignalOnCleanLastRound {
 public:
  void Update(Frame& f) override;
  void OnCollision2D(Frame& f, CollisionInfo2D& info) override;
  void OnCleanLastRound(Frame& f) override;
};
