/*
 * Works out anew on each update which characters cannot be aimed at because a pole or a drone
 * hides them. Update first clears the two bits, then makes a short-lived Hiding for one source
 * after another. Its constructor does all the work and sets the bit of that source on the friends
 * in range, so nobody stays hidden after he has walked away or the source is gone.
 */
#include "simulation/combat/HeroConfigs.h"
#include "simulation/field/CompareHelpers.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/WorldComponents.h"
#include "simulation/rules/LiveObjectsSystem.h"

namespace {
// Something that hides everybody of its owner's side who stands near it, at about the same height.
class Hiding {
 public:
  Hiding(Frame& f, EntityRef source, const LiveData& live, Fixed radiusSqr, DenyAimIndicators reason)
      : f(f),
        owner(live.myOwner),
        transform(f.get<Transform2D>(source)),
        vertical(f.get<TransformVertical>(source)),
        radiusSqr(radiusSqr),
        reason(reason) {
    // A dead source, or one without a place on the field, hides nobody. hide relies on this check
    // and uses both pointers without another.
    if (live.hp && transform && vertical) hideFriends();
  }

 private:
  void hideFriends() {
    for (const PlayerHolder& holder : f.players())
      if (CompareHelpers::IsInSameTeam(f, owner, holder.player)) hide(holder.character);
    // Bosses are found by their component, not through the player holders.
    if (owner == owner::HERO_BOSS)
      for (auto [boss, data] : f.each<HeroBoss>()) hide(boss);
    for (auto [clone, data, live] : f.each<PlayerClone, LiveData>())
      if (live.hp && CompareHelpers::IsInSameTeam(f, owner, live.myOwner)) hide(clone);
  }

  void hide(EntityRef entity) {
    AimHelper* aimHelper = f.get<AimHelper>(entity);
    const Transform2D* place = f.get<Transform2D>(entity);
    const TransformVertical* height = f.get<TransformVertical>(entity);
    // Height is judged apart from the radius: a friend 3 above the source stays visible even when
    // he is right over it.
    if (!aimHelper || !place || !height || fixed::abs(height->Position - vertical->Position) > 2) return;
    // Both sides are squares, so no root is needed. The bit is added to the others, since a pole
    // and a drone may hide the same character.
    if (sqrDistance(place->Position, transform->Position) <= radiusSqr) aimHelper->denyAim |= reason;
  }

  Frame& f;
  PlayerRef owner;
  const Transform2D* transform;
  const TransformVertical* vertical;
  Fixed radiusSqr;
  DenyAimIndicators reason;
};
}  // namespace

void PrepareFrameSystem::Update(Frame& f) {
  for (auto [entity, aimHelper] : f.each<AimHelper>())
    aimHelper.denyAim &= ~(DenyAimIndicators::InvisibleByPole | DenyAimIndicators::InvisibleByDrone);
  // A pole hides nobody before its startWorkFrame.
  for (auto [pole, data, live] : f.each<InvisibilityPole, LiveData>())
    if (data.startWorkFrame <= f.Number)
      Hiding(f, pole, live, f.Config().invisibilityPoleRadiusSqr(), DenyAimIndicators::InvisibleByPole);
  for (auto [drone, data, live] : f.each<HideFriendly, LiveData>())
    Hiding(f, drone, live, data.radius * data.radius, DenyAimIndicators::InvisibleByDrone);
}
