/*
 * Answers whether somebody can be aimed at: IsTargetable asks for health and for CanAim, which
 * weighs the frames of the last move and shot, while IsInHideCloud asks the same about a place.
 */
#include "simulation/field/CompareHelpers.h"
#include "simulation/model/AreaComponents.h"
#include "simulation/model/Frame.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/WeaponComponents.h"

static Fixed secondsSince(const Frame& f, int32_t frame) { return f.DeltaTime() * (f.Number - frame); }

// Compares squares, 9 against the squared distance, so pacing about within 3 units of the noted
// place does not restart stayFrame.
void AimHelper::NoteStay(const Frame& f, Vec2 position) {
  constexpr Fixed SOME_STEPS = 3;
  if (sqrDistance(position, stay) <= SOME_STEPS * SOME_STEPS) return;
  stay = position;
  stayFrame = f.Number;
}

Fixed AimHelper::TimeFromHideAgain(const Frame& f) const {
  return secondsSince(f, lastShootFrame) - f.Config().invisibleDenyAfterShootTime;
}

Fixed AimHelper::GetRangeMultiplier(const Frame& f) const {
  return IsInvisibilityActive() ? f.Config().invisibleRangeMult : Fixed(1);
}

// The Hidden flag does not work at once: until toHideTime seconds have passed since the later of
// the last move and the last shot, its bearer can still be aimed at.
bool AimHelper::CanAim(const Frame& f) const {
  if (IsInvisible(f) || IsTransformed()) return false;
  if (!has(denyAim, DenyAimIndicators::Hidden)) return true;
  return secondsSince(f, std::max(lastMoveFrame, lastShootFrame)) <= f.Config().toHideTime;
}

bool AimHelper::IsTargetable(const Frame& f, const AimHelper* aimHelper, const LiveData& liveData) {
  return liveData.hp > 0 && (!aimHelper || aimHelper->CanAim(f));
}

// A cloud hides nothing from the team of its owner.
bool AimHelper::IsInHideCloud(const Frame& f, Vec2 pos, Fixed h, PlayerRef attackingPlayer) {
  for (auto [entity, cloud] : f.each<HideingCloud>())
    if (fixed::abs(cloud.hPos - h) <= 2 && sqrDistance(pos, cloud.position) < cloud.radius * cloud.radius &&
        !CompareHelpers::IsInSameTeam(f, cloud.owner, attackingPlayer))
      return true;
  return false;
}
