#pragma once

#include "lockstep/numbers/Vec2.h"

class Frame;
class NavMesh;

namespace NavmeshHelperClass {
// Moves a point onto the mesh. False, with a line in the log, when there is none within 5 units.
bool ClampAndSetToMesh(const Frame& f, const NavMesh& navmesh, Vec2& targetPosition);
}  // namespace NavmeshHelperClass
