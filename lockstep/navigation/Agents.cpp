#include "lockstep/navigation/Agents.h"

#include "lockstep/state/FrameBase.h"

void registerNavigationComponents() {
  Components::add<PathFinder>("PathFinder");
  Components::add<SteeringAgent>("SteeringAgent");
  Components::add<AvoidanceAgent>("AvoidanceAgent");
  Components::add<AvoidanceObstacle>("AvoidanceObstacle");
}

void PathFinder::setTarget(const FrameBase& f, Vec2 point, const NavMesh& on) {
  const auto* settings = f.assets.find<AgentConfig>(config);
  if (!isActive && mesh && settings && distance(point, target) <= settings->distanceLimit) return;
  mesh = on.Id;
  target = point;
  isActive = needsPath = true;
}

void PathFinder::stop() {
  isActive = needsPath = false;
  next = count = 0;
}
