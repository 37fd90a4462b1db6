/*
 * Shrinks the circle in which players are safe, and answers who is in it and where one can go. A
 * PlayZone only refers to the frame and the map: the circle, its timer and its random session are
 * kept in the global state, so a new object continues where the last one stopped. InitMap() has to
 * come first, then UpdateMap() as frames pass. It waits, shrinks, rests and has SetNextCenter()
 * choose the next goal. Without shrinking settings there is no circle, and the questions about
 * safety are answered with yes.
 */
#include "simulation/field/PlayZone.h"

#include "simulation/enums/BattleEffect.h"
#include "simulation/field/GameMapData.h"
#include "simulation/model/Events.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/SimulationConfig.h"

// IsInNextSafeArea() and IsInMapCircle() count a smaller circle as having this radius.
static constexpr Fixed SMALLEST_CIRCLE = 0.1_fp;

PlayZone::PlayZone(Frame& f) : f(f), m_Map(mapData(f)), m_Zone(f.Global().mapData) {
  const MapSettings& settings = f.Config().mapSettings;
  if (auto* single = settings.as<MapReducing>()) {
    m_Settings = &single->reducingData;
    m_MinRadius = single->minMapCircleSize;
  } else if (auto* rounds = settings.as<MapReducingMultiround>(); rounds && !rounds->roundData.empty()) {
    const RedicingDataWithLimit& data = rounds->roundData[round(f)];
    m_Settings = &data.reducing;
    m_MinRadius = rounds->minMapCircleSize;
    m_AreaSize = data.mapAreaSize;
  }
  // m_Circle stays null if the map doesn't shrink or has no rounds listed. The methods below rely
  // on that to tell the two cases apart.
  if (m_Settings) m_Circle = &m_Zone.data.reducing();
}

// --- Rounds

size_t PlayZone::round(const Frame& f) {
  auto* rounds = f.Config().mapSettings.as<MapReducingMultiround>();
  auto* tournament = f.Global().modeSpecific.get<TournamentSpecificData>();
  // Tournament rounds count from 1, the index from 0, and rounds past the end use the last entry.
  // With 3 entries, round 5 gives index 2.
  size_t round = tournament && tournament->round ? tournament->round - 1u : 0;
  return rounds && !rounds->roundData.empty() ? std::min(round, rounds->roundData.size() - 1) : 0;
}

int PlayZone::GetTotalRounds(const Frame& f) {
  auto* rounds = f.Config().mapSettings.as<MapReducingMultiround>();
  return rounds ? int(rounds->roundData.size()) : 1;
}

int PlayZone::GetRoundPlayers(const Frame& f) {
  auto* rounds = f.Config().mapSettings.as<MapReducingMultiround>();
  // Those who were left at the end of the previous round start this one, so its limit is the
  // number of players here. An index above 0 also proves that the list isn't empty.
  return rounds && round(f) > 0 ? rounds->roundData[round(f) - 1].playerLimit : f.PlayerCount();
}

int PlayZone::GetRoundEndPlayers(const Frame& f) {
  auto* rounds = f.Config().mapSettings.as<MapReducingMultiround>();
  return rounds && !rounds->roundData.empty() ? rounds->roundData[round(f)].playerLimit : 0;
}

bool PlayZone::IsRoundEnd(const Frame& f, int alivePlayers) {
  return f.Config().mapSettings.as<MapReducingMultiround>() && alivePlayers == GetRoundEndPlayers(f);
}

// --- How the circle moves

// With the battle effect SuperDangerZone, whatever the zone does takes less time.
Fixed PlayZone::hurry(Fixed seconds) const {
  if (!f.Config().IsBattleEffectActive(BattleEffect::SuperDangerZone)) return seconds;
  Fixed divisor = assetOf<BattleEffectsConfig>(f).value(BattleEffect::SuperDangerZone, 1);
  // A divisor of zero or less leaves the duration as it is.
  return divisor > 0 ? seconds / divisor : seconds;
}

void PlayZone::InitMap() {
  // Set before the early return, so it also holds on maps that never shrink.
  f.Global().spawnerInfos.set(TakeableSpawnerInfos::CAN_FULL_SPAWN, true);
  if (!m_Settings) return;
  Fixed far;
  Vec2 center = m_Map.mapAreaDefinition.GetRandomPointInsideWithMaxDistance(f.RNG(), far);
  *m_Circle = {};
  m_Circle->lastCenter = m_Circle->usedCenter = center;
  m_Circle->radius = m_Circle->maxRadius = m_AreaSize * far;
  // A radius of 40 in 4 steps gives 10 a step, and 30 as the next radius unless the minimum is
  // larger.
  m_Circle->radisuStep = m_Circle->radius / m_Settings->mapScaledownSteps;
  m_Circle->nextSafeRadius = fixed::max(m_MinRadius, m_Circle->radius - m_Circle->radisuStep);
  m_Zone.startChageFrame = f.In(hurry(m_Settings->mapFirstChangeAfter));
  m_Circle->moveAngle = m_Zone.RNG.nextFixed(Fixed(0), fixed::TWO_PI);
  // Needs the centre, step, next radius, start frame and angle set above.
  SetNextCenter();
  // Announces the present circle, which fits already. The event for the next one was raised by
  // SetNextCenter().
  f.raise(EventCircleSet{.center = m_Circle->usedCenter, .radius = m_Circle->radius, .fitTime = f.Number});
}

// Chooses the circle's next centre. It tends to go on in the direction of the last move, and never leaves the map.
void PlayZone::SetNextCenter() {
  ReducingData& circle = *m_Circle;
  if (m_MinRadius >= circle.nextSafeRadius) f.Global().spawnerInfos.set(TakeableSpawnerInfos::CAN_FULL_SPAWN, false);
  // The zone has closed. With the next radius equal to the present one, UpdateMap() computes a
  // step of 0 and does nothing from then on.
  if (circle.radius <= 0) {
    circle.nextCenter = circle.lastCenter;
    circle.nextSafeRadius = circle.radius;
    return;
  }
  // Below the minimum there is no smaller circle to rest at, so the next step closes the zone. It
  // starts later by one more rest.
  if (circle.nextSafeRadius < m_MinRadius) {
    circle.nextSafeRadius = -1;
    m_Zone.startChageFrame += f.frames(hurry(m_Settings->mapNoscaleTime));
  }

  bool found = false;
  for (int attempt = 0; attempt < 5 && !found; attempt++) {
    Fixed way = m_Zone.RNG.nextFixed(Fixed(0), circle.radisuStep);
    // The first attempt takes the longest of three draws, the second of two and later ones a
    // single draw, so long moves are preferred while shorter ones get their chance if those don't
    // fit. No move exceeds radisuStep, so a circle smaller by that step stays within the present
    // one.
    for (int more = attempt; more < 2; more++) way = fixed::max(way, m_Zone.RNG.nextFixed(Fixed(0), circle.radisuStep));
    Fixed angle = m_Zone.RNG.nextFixed(Fixed(0), fixed::TWO_PI), other = m_Zone.RNG.nextFixed(Fixed(0), fixed::TWO_PI);
    // Of two random angles, the one closer to the last direction wins, which is what makes the
    // circle tend to go on.
    if (fixed::abs(fixed::turn(circle.moveAngle, other)) < fixed::abs(fixed::turn(circle.moveAngle, angle)))
      angle = other;
    // Keeps the distance and turns on until the centre is a valid place.
    for (int turn = 0; turn < 12 && !found; turn++, angle += Fixed::fromRaw(34314)) {
      circle.nextCenter = circle.lastCenter + rotate(Vec2::up(), angle) * way;
      circle.moveAngle = angle;
      found = m_Map.IsValidPointInside(circle.nextCenter);
    }
  }
  if (!found) {
    // The circle then shrinks where it is.
    circle.nextCenter = circle.lastCenter;
    f.logVerified("#MAP# keep same center because dont find place outside dead zones");
  }
  f.raise(EventCircleSet{.center = circle.nextCenter,
                         .radius = circle.nextSafeRadius,
                         .fitTime = m_Zone.startChageFrame + f.frames(m_Settings->mapScaleStepDuration)});
}

void PlayZone::UpdateMap() {
  // A step of 0 means that the zone has closed.
  if (!m_Settings || f.Number <= m_Zone.startChageFrame || m_Circle->radisuStep <= 0) return;
  ReducingData& circle = *m_Circle;
  Fixed length =
      hurry(circle.nextSafeRadius <= 0 ? m_Settings->mapLastScaleStepDuration : m_Settings->mapScaleStepDuration) *
      f.updateRate();
  Fixed passed = f.Number - m_Zone.startChageFrame;
  if (passed < length) {
    // Radius and centre are computed anew from the ends of the step, so rounding doesn't add up
    // over the frames. From 40 to 30, a quarter of the time gives 30 + 7.5 = 37.5.
    Fixed part = passed / length;
    circle.radius = circle.nextSafeRadius + fixed::lerp(circle.radisuStep, 0, part);
    circle.usedCenter = lerp(circle.lastCenter, circle.nextCenter, part);
    return;
  }
  // Must precede SetNextCenter(), which may postpone this frame further.
  m_Zone.startChageFrame = f.In(hurry(m_Settings->mapNoscaleTime));
  circle.radius = circle.nextSafeRadius;
  circle.lastCenter = circle.usedCenter = circle.nextCenter;
  circle.nextSafeRadius = circle.radius - circle.radisuStep;
  // Rounded steps may miss the minimum by a little. Without this, a next radius just below it
  // would count as too small and close the zone one step early.
  if (fixed::abs(circle.nextSafeRadius - m_MinRadius) < Fixed::fromRaw(3275)) circle.nextSafeRadius = m_MinRadius;
  SetNextCenter();
  // Only now, because SetNextCenter() limits its move by the old step and may change the next
  // radius. Going from 10 to -1 makes the step 11, so the next shrink begins exactly at the
  // present radius.
  circle.radisuStep = circle.radius - circle.nextSafeRadius;
}

// --- Who is safe

static bool within(Vec2 position, Vec2 center, Fixed radius) { return sqrDistance(position, center) < radius * radius; }

bool PlayZone::IsInSafeGround(Vec2 position) const {
  if (!m_Circle) return true;
  // The check for a positive radius is needed because squaring hides the sign: a closed zone at -1
  // would otherwise keep a safe spot.
  return m_Circle->radius > 0 && sqrDistance(position, m_Circle->usedCenter) <= m_Circle->radius * m_Circle->radius;
}

bool PlayZone::IsInNextSafeArea(Vec2 position, Fixed moreInsize) const {
  // The lower limit also keeps a large moreInsize from producing a negative radius, whose square
  // would count as a big circle.
  return !m_Circle ||
         within(position, m_Circle->nextCenter, fixed::max(m_Circle->nextSafeRadius - moreInsize, SMALLEST_CIRCLE));
}

bool PlayZone::IsInValidSafeArea(Vec2 position) const {
  if (!m_Circle) return true;
  if (m_Circle->nextSafeRadius > 0) return within(position, m_Circle->nextCenter, m_Circle->nextSafeRadius);
  // When the zone is about to close, the present circle counts, drawn in by 1 but never below 0.5.
  return within(position, m_Circle->usedCenter, fixed::max(m_Circle->radius - 1, 0.5_fp));
}

bool PlayZone::IsInMapCircle(Vec2 position, Fixed moreInsize, bool tolerate) const {
  // `tolerate` replaces moreInsize and widens the circle by 8, so a radius of 20 counts as 28.
  return !m_Circle || within(position, m_Circle->usedCenter,
                             fixed::max(m_Circle->radius - (tolerate ? Fixed(-8) : moreInsize), SMALLEST_CIRCLE));
}

Fixed PlayZone::GetMapTotalProgress() const {
  // From 40 with a minimum of 10, a radius of 25 gives 15 / 30 = 0.5. The value passes 1 while the
  // zone closes below its minimum.
  return m_Circle ? (m_Circle->maxRadius - m_Circle->radius) / (m_Circle->maxRadius - m_MinRadius) : Fixed(1);
}

// --- Places

bool PlayZone::SafeSpawnPoint(Vec2& position) const {
  if (!m_Circle) {
    position = m_Map.mapAreaDefinition.GetRandomPointInside(f.RNG());
    return true;
  }
  for (int attempt = 0; attempt < 3; attempt++) {
    Fixed angle = f.RNG().nextFixed(Fixed(0), fixed::TWO_PI);
    position = m_Circle->nextCenter + rotate(Vec2::up(), angle) * f.RNG().nextFixed(Fixed(0), m_Circle->nextSafeRadius);
    if (m_Map.IsValidPointInside(position)) return true;
  }
  // `position` now holds the last rejected point, so callers must look at the result before using
  // it.
  return false;
}

Vec2 PlayZone::ToSafeDirectionNormalized(Vec2 position) const {
  return ((m_Circle ? m_Circle->nextCenter : m_Map.mapAreaDefinition.GetMiddlePoint()) - position).normalized();
}

Vec2 PlayZone::randomPointAround(Vec2 center, Fixed radius, RandomSession& rng) const {
  for (int attempt = 0; attempt < 3; attempt++) {
    // The lower limit keeps the range from being empty or reversed when the caller's margin
    // exceeds the circle.
    Fixed way = rng.nextFixed(Fixed(0), fixed::max(Fixed::fromRaw(3275), radius)),
          start = rng.nextFixed(Fixed(0), fixed::TWO_PI);
    // Goes once round at the same distance, 13 angles for each attempt, before another distance is
    // drawn.
    for (Fixed angle = start; angle > start - fixed::TWO_PI; angle -= 0.5_fp) {
      Vec2 point = center + rotate(Vec2::up(), angle) * way;
      if (m_Map.IsValidPointInside(point)) return point;
    }
  }
  // The centre is returned without a check of its own.
  return center;
}

Vec2 PlayZone::GetRandomPointInPlayArea(Fixed safeRadius, RandomSession& rng) const {
  if (!m_Circle) return m_Map.mapAreaDefinition.GetRandomPointInside(f.RNG());
  return randomPointAround(m_Circle->usedCenter, m_Circle->radius - safeRadius, rng);
}

Vec2 PlayZone::GetRandomPointInNextPlayArea(Fixed safeRadius, RandomSession& rng) const {
  // A closing zone has no next circle to draw from, so the present one is used.
  if (!m_Circle || m_Circle->nextSafeRadius <= 0) return GetRandomPointInPlayArea(safeRadius, rng);
  return randomPointAround(m_Circle->nextCenter, m_Circle->nextSafeRadius - safeRadius, rng);
}

Vec2 PlayZone::GetFarthestPointInPlayArea(Vec2 self, Vec2 danger) const {
  // The zone can be passed even without a circle, since GetFarthestPointInside() looks for the
  // reducing data itself.
  return m_Map.mapAreaDefinition.GetFarthestPointInside(f.RNG(), &m_Zone, self, danger);
}
