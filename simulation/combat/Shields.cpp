/*
 * Finds out which shield, if any, stops a shot in this frame. The caller passes the nearest
 * obstacle found so far; findNearerShield lets findWall and then findDome replace it with
 * something nearer, so they share one Obstacle and compare squared distances. crossing does the
 * geometry of the flat walls, also for isBehindBulletShield, which asks about shields of the own
 * team instead of those of other teams.
 */
#include "simulation/combat/Shields.h"

#include "lockstep/physics/Transforms.h"
#include "simulation/field/CompareHelpers.h"
#include "simulation/model/BulletComponents.h"
#include "simulation/model/Frame.h"
#include "simulation/model/RuntimeConfig.h"

// Where on its way (0 to 1) the motion crosses the wall.
static std::optional<Fixed> crossing(Vec2 from, Vec2 motion, const Transform2D& place, Fixed halfSize) {
  const Vec2 away = place.Position - from;
  const Fixed reach = fixed::abs(motion.x) + fixed::abs(motion.y) + halfSize + 1;  // enough, however the wall is turned
  if (fixed::abs(away.x) > reach || fixed::abs(away.y) > reach) return std::nullopt;
  Vec2 side = place.Right() * halfSize, corner = place.Position + side, wall = side * -2;
  Fixed denominator = cross(motion, wall);
  // Motion along the wall, or none at all, has no single crossing and would divide by zero.
  if (denominator == 0) return std::nullopt;
  // Solves from + onWay * motion = corner + onWall * wall. From (0, 0) with motion (0, 10), a wall
  // at (0, 3) with Right() (1, 0) and halfSize 1 has its corner at (1, 3): onWall is 10 / 20 and
  // onWay 6 / 20, so it is met after 3 units.
  Fixed onWall = cross(corner - from, motion) / denominator, onWay = cross(corner - from, wall) / denominator;
  if (onWall < 0 || onWall > 1 || onWay < 0 || onWay > 1) return std::nullopt;
  return onWay;
}

static void findWall(Frame& f, const Flight& flight, Obstacle& nearest) {
  for (auto [entity, shield, transform, vertical] : f.each<BulletShield, Transform2D, TransformVertical>()) {
    if (f.Number >= shield.stopFrame || vertical.Position > flight.top || vertical.Top() < flight.bottom) continue;
    if (CompareHelpers::IsInSameTeam(f, shield.owner, flight.owner)) continue;
    auto onWay = crossing(flight.from, flight.direction * flight.step, transform, shield.halfSize);
    if (!onWay) continue;
    Fixed distance = flight.step * *onWay;
    if (distance * distance >= nearest.sqrDistance) continue;
    shield.hittedFrame = f.Number;
    nearest = {distance * distance, flight.from + flight.direction * (distance - 0.01_fp), entity, shield.owner,
               shield.reflect};
  }
}

static void findDome(Frame& f, const Flight& flight, Obstacle& nearest) {
  Fixed radius = f.Config().abilityShieldSphereRadius, sqrRadius = f.Config().abilityShieldSphereRadiusSqr();
  // The dome stops the front of a bullet, which is half the bullet's size ahead of its middle.
  Fixed reach = flight.step + flight.size / 2;
  for (auto [entity, sphere] : f.each<ShieldSphere>()) {
    if (CompareHelpers::IsInSameTeam(f, sphere.owner, flight.owner)) continue;
    Vec2 away = sphere.position - flight.from;
    Fixed up = sphere.hPos - flight.h, sqrAway = away.sqrLength() + up * up;
    if (sqrAway > (radius + reach) * (radius + reach)) continue;
    Fixed along = dot(away, flight.direction) + up * flight.rise;
    // The square of half the way through the dome. With radius 2 and a level flight straight at a
    // middle 3 units away, it is 4 - (9 - 9) = 4, so the bullet enters after 3 - 2 = 1 unit.
    Fixed inside = sqrRadius - (sqrAway - along * along);
    if (inside < 0) continue;
    // A near crossing behind the start means that the bullet starts inside; then the far one
    // counts.
    Fixed half = fixed::sqrt(inside), distance = along - half < 0 ? along + half : along - half;
    if (distance < 0 || distance > reach || distance * distance >= nearest.sqrDistance) continue;
    // Keeps nearest.reflect: a dome in front of a reflecting BulletShield reflects bullets with the same chance.
    nearest = {distance * distance, flight.from + flight.direction * (distance - 0.01_fp), entity, sphere.owner,
               nearest.reflect};
  }
}

void findNearerShield(Frame& f, const Flight& flight, Obstacle& nearest) {
  // Walls go first, because findDome keeps the reflect that a wall behind the dome has left in
  // nearest.
  findWall(f, flight, nearest);
  findDome(f, flight, nearest);
}

bool isBehindBulletShield(Frame& f, Vec2 from, Vec2 to, Fixed h, PlayerRef owner) {
  for (auto [entity, shield, transform, vertical] : f.each<BulletShield, Transform2D, TransformVertical>()) {
    if (f.Number >= shield.stopFrame || vertical.Position >= h || vertical.Top() <= h) continue;
    if (!CompareHelpers::IsInSameTeam(f, shield.owner, owner) || !crossing(from, to - from, transform, shield.halfSize))
      continue;
    shield.hittedFrame = f.Number;
    return true;
  }
  return false;
}
