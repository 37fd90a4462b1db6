/*
 * Puts a wanted point on a navigation mesh, within the regions that are switched on in the frame's
 * globals.
 */
#include "simulation/ai/NavmeshHelperClass.h"

#include "lockstep/navigation/NavMesh.h"
#include "simulation/model/Frame.h"

bool NavmeshHelperClass::ClampAndSetToMesh(const Frame& f, const NavMesh& navmesh, Vec2& targetPosition) {
  targetPosition = navmesh.clampToBounds(targetPosition);
  uint64_t regions = f.Global().NavMeshRegions;
  if (navmesh.contains(targetPosition, regions)) return true;
  if (auto closest = navmesh.closestPoint(targetPosition, 5, regions)) {
    targetPosition = *closest;
    return true;
  }
  f.logVerified("#pathfinding# can not find closest point on navmesh {0} ({1}) for {2}", navmesh.path, navmesh.Id.Id,
                targetPosition);
  // The point has already been clamped to the bounds, so callers shouldn't use it after a failure.
  return false;
}
