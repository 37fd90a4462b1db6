#pragma once

#include "simulation/model/Signals.h"
#include "simulation/model/System.h"

// Lets clones and drones live, mercenaries throw their grenades and shells, and what heroes have placed fall.
class AiUpdateSystem : public System, public ISignalOnNavMeshWaypointReached {
 public:
  void Update(Frame& f) override;
  void OnNavMeshWaypointReached(Frame& f, EntityRef entity, Vec2 waypoint, int waypointFlags,
                                bool& resetAgent) override;
};
