/*
 * Carries thrown axes around their throwers on widening circles and hurts the enemies they touch.
 * For each axe, updateAxes runs move and then hitTouched on the same transform, so hits are looked
 * for where the axe is now, and bleed follows a hit that left its victim alive. RotatingAxe holds
 * what lasts between frames: the radius, the hits left and the contacts that keep one long touch
 * from hurting twice.
 */
#include "simulation/combat/DamageDealer.h"
#include "simulation/combat/HeroConfigs.h"
#include "simulation/combat/ShootingSystem.h"
#include "simulation/combat/heroes/Goro.h"
#include "simulation/field/CompareHelpers.h"
#include "simulation/field/Layers.h"
#include "simulation/model/FixedAsset.h"

namespace {
// The axe circles around its thrower. If he is gone, it circles around where he stood last.
void move(Frame& f, const GoroConfig& goro, RotatingAxe& axe, Transform2D& transform, TransformVertical& vertical) {
  // Must be worked out before radius and Rotation change: an axe at (3, 0) with Right() (1, 0) and
  // radius 1 circles around (2, 0).
  Vec2 center = transform.Position - transform.Right() * axe.radius;
  auto* thrower = f.get<Transform2D>(axe.character);
  auto* throwersHeight = f.get<TransformVertical>(axe.character);
  if (thrower && throwersHeight) {
    center = thrower->Position;
    vertical.Position = throwersHeight->Middle();
  }
  axe.radius += goro.axeRadiusSpeed * f.DeltaTime();
  transform.Rotation += goro.axeRotateSpeed * f.DeltaTime();
  transform.Position = center + transform.Right() * axe.radius;
}

void bleed(Frame& f, const GoroConfig& goro, const RotatingAxe& axe, EntityRef target) {
  auto* live = f.get<LiveData>(target);
  if (!live || live->hp == 0 || axe.bleedingLevel == 0) return;
  // Rolled after the checks, so a dead victim or an axe without bleeding draws no number and
  // leaves the shared random sequence as it is.
  if (f.RNG().nextInt(0, 100) >= goro.GetPerkBoostForLevel(GoroPerks::DeepWounds, axe.bleedingLevel)) return;
  int32_t duration = f.frames(forLevel(goro.axeBleedingTime, axe.bleedingLevel));
  Bleeding::AddBleeding(f, target, axe.bleedingDamage, duration, axe.owner, sourceCode::of(PlayerAbility::RotatingAxe));
}

void hitTouched(Frame& f, const GoroConfig& goro, EntityRef entity, RotatingAxe& axe, const Transform2D& transform,
                const TransformVertical& vertical) {
  for (const Hit2D& hit : f.Physics().overlap(Shape2D::circle(axe.axeRadius), transform.Position, 0,
                                              EngineLayers::DestroyableMask, HIT_MOVING, Band::of(vertical))) {
    auto* live = f.get<LiveData>(hit.entity);
    if (!live || live->hp == 0 || !CompareHelpers::IsShootableEnemy(f, live->myOwner, axe.owner)) continue;
    if (axe.contacts.goesOn(f.Number, hit.entity, 1)) continue;
    axe.contacts.begin(f.Number, hit.entity);
    DamageDealer::DealDamage(f, {.damage = axe.damage,
                                 .position = transform.Position,
                                 .h = vertical.Position,
                                 .force = transform.Right(),
                                 .target = hit.entity,
                                 .source = axe.owner,
                                 .sourceEntity = entity,
                                 .particle = ParticleType::hitDamage,
                                 .type = DamageType::Meelee,
                                 .sound = DamageSound::Other});
    bleed(f, goro, axe, hit.entity);
    if (axe.hits > 0) axe.hits--;
    // An axe with 2 hits left has 1 after the first victim and goes with the second. The return
    // keeps a spent axe from hurting the others it overlaps.
    if (axe.hits == 0) return f.destroy(entity);
  }
}
}  // namespace

void ShootingSystem::updateAxes(Frame& f) {
  for (auto [entity, axe, transform, vertical] : f.each<RotatingAxe, Transform2D, TransformVertical>()) {
    const auto& goro = assetOf<HeroConfigs>(f).of<GoroConfig>(!axe.owner.valid());
    move(f, goro, axe, transform, vertical);
    hitTouched(f, goro, entity, axe, transform, vertical);
    // Checked after the hits, so the axe still hurts in the frame in which it gets beyond the end
    // radius.
    if (axe.radius > goro.axeEndRadius) f.destroy(entity);
  }
}
