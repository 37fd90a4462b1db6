/*
 * Runs the navigation once per update and passes each waypoint that an agent reaches to the other
 * systems as a signal.
 */
#include "simulation/field/NavigationSystem.h"

#include "lockstep/navigation/Agents.h"
#include "simulation/model/Frame.h"
#include "simulation/model/Signals.h"

namespace {
struct Waypoints : NavigationListener {
  void onWaypointReached(FrameBase& f, EntityRef entity, Vec2 waypoint, int flags) override {
    bool resetAgent = true;
    // The cast holds because Update() hands its own Frame to updateNavigation().
    static_cast<Frame&>(f).signal(&ISignalOnNavMeshWaypointReached::OnNavMeshWaypointReached, entity, waypoint, flags,
                                  resetAgent);
  }
};
}  // namespace

void NavigationSystem::Update(Frame& f) {
  Waypoints waypoints;
  updateNavigation(f, f.DeltaTime(), f.Global().NavMeshRegions, waypoints);
}
