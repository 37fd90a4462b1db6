#include "lockstep/navigation/Agents.h"

#include "lockstep/physics/Physics.h"
#include "lockstep/state/FrameBase.h"

namespace {
constexpr Fixed ARRIVED = 0.1_fp;  // a corner this near counts as reached
constexpr Fixed BERTH = 0.1_fp;    // distance kept between an agent and what it passes
constexpr int SEARCH_AGAIN = 60;   // ticks until a path is searched again: the agent may have been pushed off it

struct Obstacle {
  EntityRef entity;
  Vec2 position, velocity;
  Fixed radius;
};

class Navigation {
 public:
  Navigation(FrameBase& f, Fixed deltaTime, uint64_t regions, NavigationListener& listener)
      : m_Frame(f), m_DeltaTime(deltaTime), m_Regions(regions), m_Listener(listener) {
    m_Obstacles.clear();
    for (auto [entity, obstacle, transform] : f.each<AvoidanceObstacle, Transform2D>())
      if (obstacle.active) m_Obstacles.push_back({entity, transform.Position, obstacle.velocity, obstacle.radius});
    for (auto [entity, avoidance, finder, steering, transform] :
         f.each<AvoidanceAgent, PathFinder, SteeringAgent, Transform2D>())
      m_Obstacles.push_back({entity, transform.Position, steering.velocity, radius(finder)});
    for (const Obstacle& obstacle : m_Obstacles) {
      m_Widest = fixed::max(m_Widest, obstacle.radius);
      m_Fastest = fixed::max(m_Fastest, fixed::abs(obstacle.velocity.x) + fixed::abs(obstacle.velocity.y));
    }
  }

  void update(EntityRef entity, PathFinder& finder, SteeringAgent& steering, Transform2D& transform) {
    if (finder.isActive && (finder.needsPath || (m_Frame.Number + entity.index) % SEARCH_AGAIN == 0))
      search(finder, transform);
    while (finder.isActive && !finder.needsPath && isAt(finder.corners[finder.next], transform.Position))
      advance(entity, finder, transform);
    steer(entity, finder, steering, transform);
    if (Body2D* body = m_Frame.get<Body2D>(entity)) body->velocity = steering.velocity;
  }

 private:
  // Whether v.length() <= length, without taking a root. length() rounds down, so v may be almost one raw unit longer.
  static bool isWithin(Vec2 v, Fixed length) {
    const int64_t beyond = length.raw + 1;
    return uint64_t(v.x.raw * v.x.raw) + uint64_t(v.y.raw * v.y.raw) < uint64_t(beyond * beyond);
  }
  static bool isAt(Vec2 corner, Vec2 position) { return isWithin(corner - position, ARRIVED); }

  // The agent's speed, changed by up to `step` towards the wanted one. Most agents already move at the wanted speed:
  // for them no square root is taken.
  static Fixed speedAfter(Vec2 velocity, Fixed wanted, Fixed step) {
    const bool isNear =
        wanted > step && isWithin(velocity, wanted + step) && !isWithin(velocity, wanted - step - fixed::SMALLEST);
    return isNear ? wanted : fixed::moveTowards(velocity.length(), wanted, step);
  }

  // Most agents have the same configuration as the agent before them, so it isn't looked up again.
  const AgentConfig& config(const PathFinder& finder) {
    if (finder.config == m_Latest) return *m_Config;
    m_Latest = finder.config;
    const auto* own = m_Frame.assets.find<AgentConfig>(m_Latest);
    return *(m_Config = own ? own : &USUAL);
  }
  Fixed radius(const PathFinder& finder) { return config(finder).radius; }

  void search(PathFinder& finder, const Transform2D& transform) {
    const auto* mesh = m_Frame.assets.find<NavMesh>(finder.mesh);
    if (!mesh || mesh->findPath(transform.Position, finder.target, m_Regions, m_Way) > PathResult::Partial)
      return finder.stop();
    finder.needsPath = false;
    finder.next = 0;
    finder.count = uint8_t(std::min(m_Way.size(), finder.corners.size()));
    finder.leadsToEnd = m_Way.size() <= finder.corners.size();
    std::copy_n(m_Way.begin(), finder.count, finder.corners.begin());
  }

  void advance(EntityRef entity, PathFinder& finder, const Transform2D& transform) {
    Vec2 waypoint = finder.corners[finder.next];
    bool isLast = finder.next + 1 == finder.count;
    if (isLast && !finder.leadsToEnd) return search(finder, transform);
    finder.next++;
    if (isLast) finder.stop();
    m_Listener.onWaypointReached(m_Frame, entity, waypoint, isLast ? NavigationListener::LAST_WAYPOINT : 0);
  }

  void steer(EntityRef entity, const PathFinder& finder, SteeringAgent& steering, const Transform2D& transform) {
    if (!finder.isActive) {
      steering.velocity = {};
      return;
    }
    if (finder.needsPath) return;
    Fixed speed = speedAfter(steering.velocity, steering.maxSpeed, config(finder).acceleration * m_DeltaTime);
    Vec2 way = finder.corners[finder.next] - transform.Position;
    const Fixed length = way.length();
    // The agent slows down so that it doesn't move past the last corner in this tick.
    if (finder.next + 1 == finder.count) speed = fixed::min(speed, length / m_DeltaTime);
    Vec2 direction = way / length;
    if (m_Frame.has<AvoidanceAgent>(entity)) direction = around(entity, finder, transform.Position, direction, speed);
    steering.velocity = direction * speed;
  }

  // The direction that leads past the nearest obstacle on the way. An obstacle at the target itself is ignored, or the
  // agent would never get there.
  // Not inlined: so the compiler keeps the variables of the loop over a crowd in registers.
  [[gnu::noinline]] Vec2 around(EntityRef entity, const PathFinder& finder, Vec2 position, Vec2 direction,
                                Fixed speed) {
    Fixed own = radius(finder), nearest = own + fixed::max(speed, 1);  // looks a second ahead
    // An obstacle farther to the side than this can't get in the agent's way in time. So most are skipped without a
    // division.
    const Fixed aside = own + m_Widest + BERTH + m_Fastest * ((nearest + m_Widest) / fixed::max(speed, 1)) + 1,
                far = nearest + m_Widest + aside;
    Vec2 result = direction;
    for (const Obstacle& obstacle : m_Obstacles) {
      Vec2 there = obstacle.position - position;
      if (fixed::abs(there.x) > far || fixed::abs(there.y) > far) continue;
      Fixed ahead = dot(there, direction);
      if (ahead <= 0 || ahead - obstacle.radius >= nearest || obstacle.entity == entity ||
          fixed::abs(cross(direction, there)) > aside)
        continue;
      there += obstacle.velocity * (ahead / fixed::max(speed, 1));  // where it will be when the agent gets there
      Fixed room = own + obstacle.radius + BERTH, side = cross(direction, there);
      if (fixed::abs(side) >= room || sqrDistance(obstacle.position, finder.target) < room * room) continue;
      nearest = ahead - obstacle.radius;
      Vec2 past = side > 0 ? Vec2{direction.y, -direction.x} : Vec2{-direction.y, direction.x};
      result = (there + past * room).normalized();
    }
    return result;
  }

  static inline const AgentConfig USUAL;
  template <class T> static std::vector<T>& memory() {  // a list that keeps its memory from tick to tick
    thread_local std::vector<T> memory;
    return memory;
  }

  FrameBase& m_Frame;
  Fixed m_DeltaTime;
  uint64_t m_Regions;
  NavigationListener& m_Listener;
  std::vector<Obstacle>& m_Obstacles = memory<Obstacle>();
  Fixed m_Widest, m_Fastest;  // the largest radius and speed among the obstacles
  std::vector<Vec2>& m_Way = memory<Vec2>();
  AssetRef m_Latest;  // the configuration that was asked for last
  const AgentConfig* m_Config = &USUAL;
};
}  // namespace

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

void updateNavigation(FrameBase& f, Fixed deltaTime, uint64_t regions, NavigationListener& listener) {
  Navigation navigation(f, deltaTime, regions, listener);
  for (auto [entity, finder, steering, transform] : f.each<PathFinder, SteeringAgent, Transform2D>())
    navigation.update(entity, finder, steering, transform);
}
