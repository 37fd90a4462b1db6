#pragma once

#include "simulation/model/Signals.h"
#include "simulation/model/System.h"

// Players don't aim by hand: this system picks a target for everybody who shoots or throws, and aims at it. For
// shooters with ShootingVariant::Autoshoot, it pulls the trigger as well.
class AutoaimSystem : public System, public ISignalOnEntityDuplicate {
 public:
  void Update(Frame& f) override;
  void OnEntityDuplicate(Frame& f, EntityRef source, std::span<const EntityRef> clones, bool canKeep) override;

  static bool CheckLineOfSight(const Frame& f, Vec2 from, Vec2 to, Fixed h);
  // Whether a house stops a throw: things fly into a house, or out of it, only through its doors.
  static bool IsBehindRoof(const Frame& f, Vec2 from, Vec2 target, Fixed eye);
};
