#pragma once

#include "simulation/model/Signals.h"
#include "simulation/model/System.h"

// Moves clones and drones, lets mercenaries throw grenades and fire mortars, and lets devices that heroes have placed
// fall to the ground.
class AiUpdateSystem : public System, public ISignalOnNavMeshWaypointReached {
 public:
  void Update(Frame& f) override;
  void OnNavMeshWaypointReached(Frame& f, EntityRef entity, Vec2 waypoint, int waypointFlags,
                                bool& resetAgent) override;
};
