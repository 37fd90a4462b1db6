#pragma once
// Entities that find their own way: a path finder knows the corners ahead, a steering agent drives the entity's body
// along them, and an avoidance agent bends that course around obstacles and other agents.

#include "lockstep/navigation/NavMesh.h"
#include "lockstep/state/Record.h"

class FrameBase;

class AgentConfig final : public Asset {
 public:
  Fixed radius = 0.5_fp;
  Fixed acceleration = 20;       // units per second squared
  Fixed distanceLimit = 0.5_fp;  // an agent that has arrived stays there until its target moves farther than this
  FIELDS(radius, acceleration, distanceLimit)
};

struct PathFinder {
  static constexpr int CORNERS = 6;

  AssetRef config;  // AgentConfig
  AssetRef mesh;    // NavMesh
  Vec2 target;
  // The next corners of the path. When the agent reaches the last of them, the rest of a longer path is searched.
  std::array<Vec2, CORNERS> corners{};
  uint8_t next = 0, count = 0;
  bool isActive = false;    // the agent is on its way to the target
  bool needsPath = false;   // the target is new: a path to it must be searched
  bool leadsToEnd = false;  // the last of the corners is the end of the path
  FIELDS(config, mesh, target, corners, next, count, isActive, needsPath, leadsToEnd)

  // Does nothing if the agent rests and the new target is within the configuration's distance limit of the old one.
  void setTarget(const FrameBase& f, Vec2 point, const NavMesh& on);
  void stop();
};

struct SteeringAgent {
  Fixed maxSpeed;
  Vec2 velocity;  // of the agent's body; written by updateNavigation
  FIELDS(maxSpeed, velocity)
};

// An agent with this component moves around obstacles, and around other agents that have it.
struct AvoidanceAgent {
  FIELDS()
};

struct AvoidanceObstacle {
  bool active = true;
  uint8_t layer = 0;
  Fixed radius;
  Vec2 velocity;
  FIELDS(active, layer, radius, velocity)
};

void registerNavigationComponents();

struct NavigationListener {
  static constexpr int LAST_WAYPOINT = 1;  // flag: the waypoint is the path's end
  virtual void onWaypointReached(FrameBase& f, EntityRef entity, Vec2 waypoint, int flags) = 0;
};

// One tick of all agents: writes the velocities with which the next physics step moves their bodies. Whoever wants to
// push an agent changes its velocity afterwards. Paths lead only through those regions whose bits are set in `regions`.
void updateNavigation(FrameBase& f, Fixed deltaTime, uint64_t regions, NavigationListener& listener);
