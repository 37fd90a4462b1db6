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
  Fixed arriveDistance = 0.1_fp;   // a corner this near counts as reached
  Fixed distanceLimit = 0.5_fp;  // who has arrived stays there until its target moves farther than this
};

struct PathFinder {
  static constexpr int CORNERS = 6;

  AssetRef config;  // AgentConfig
  AssetRef mesh;    // NavMesh
  Vec2 target;
  std::array<Vec2, CORNERS> corners{};  // the next ones; a longer path is searched again where they end
  uint8_t next = 0, count = 0;
  bool isActive = false;    // on its way
  bool needsPath = false;   // the target is new
  bool leadsToEnd = false;  // the last of the corners is the end of the path
  FIELDS(config, mesh, target, corners, next, count, isActive, needsPath, leadsToEnd)

  // Ignored while the agent rests and the new target lies within the configuration's distance limit of the old one.
  void setTarget(const FrameBase& f, Vec2 point, const NavMesh& on);
  void stop();
};

struct SteeringAgent {
  Fixed maxSpeed;
  Vec2 velocity;  // what it wants of the body; written by the navigation
  FIELDS(maxSpeed, velocity)
};

struct AvoidanceAgent {
  uint32_t ignoredLayers = 0;  // bit by bit, of obstacles
  FIELDS(ignoredLayers)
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
  static constexpr int LAST_WAYPOINT = 1;  // flag of the path's end
  // Clearing `resetAgent` keeps the agent's velocity at the end of its path.
  virtual void onWaypointReached(FrameBase& f, EntityRef entity, Vec2 waypoint, int flags, bool& resetAgent) = 0;
  virtual void onSearchFailed(FrameBase&, EntityRef, bool& /*resetAgent*/) {}
};

// One tick of all agents, before the physics step that moves their bodies. `regions` is the mask for path searches.
void updateNavigation(FrameBase& f, Fixed deltaTime, uint64_t regions, NavigationListener& listener);
