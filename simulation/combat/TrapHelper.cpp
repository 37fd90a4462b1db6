/*
 * Lays mines and electric traps and settles what a touch does. CreateTrap makes the master, which
 * holds the hits left, the damage and the start frame; CreateAdditionalTrap makes further parts
 * that point to it. A touch on a part is passed on to the master by EnterAdditionalTrap, so that
 * all parts use up the same hits. EnterTrap sorts out friends and lasting contacts, then shocks
 * the target or explodes, and takes the collider away with the last hit.
 */
#include "simulation/combat/TrapHelper.h"

#include "simulation/combat/DamageDealer.h"
#include "simulation/combat/HeroConfigs.h"
#include "simulation/field/CompareHelpers.h"
#include "simulation/field/GameMapData.h"
#include "simulation/field/Layers.h"
#include "simulation/model/AreaComponents.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/ItemComponents.h"
#include "simulation/model/MotionComponents.h"
#include "simulation/model/RuntimeConfig.h"

namespace {
constexpr int CONTACT_GAP = 3;  // a contact ends after so many frames without touch

// Shared by masters and parts. The collider is a trigger, so it reports touches without blocking
// anybody's way, and the trap lies on the ground if that is higher than the wanted height.
EntityRef createTrapBase(Frame& f, const Shape2D& shape, Fixed height, const NewTrap& trap) {
  EntityRef entity = f.create();
  f.add<Transform2D>(entity, {trap.position, trap.rotation});
  f.add<TransformVertical>(
      entity, {fixed::max(trap.h, mapData(f).GetHeightForPosition(trap.position, trap.h, shape.radius())), height});
  f.add<Collider2D>(entity,
                    {.shape = shape, .layer = Layers::TRAP, .isTrigger = true, .callbacks = Collider2D::TRIGGER});
  f.add<PooledAsset>(entity,
                     {trap.gadgetType == GadgetType::Mine ? PooledItem::IngameMine : PooledItem::IngameElectryTrap});
  return entity;
}

// An owner without player or bot data gets the default tuning.
GadgetTuning tuningOf(const Frame& f, PlayerRef owner, GadgetType gadget) {
  const RuntimePlayer* player = f.GetPlayerOrBotDataWithCheck(owner);
  return player ? assetOf<HeroConfigs>(f).GetHeroConfig(*player).tune(gadget, player->perks) : GadgetTuning();
}

// A mine is used up by its first explosion, whatever the tuning says. An electric trap takes its
// number of hits from the owner's hero and perks.
uint8_t hitsOf(const Frame& f, const NewTrap& trap) {
  if (trap.gadgetType == GadgetType::Mine) return 1;
  return uint8_t(tuningOf(f, trap.owner, trap.gadgetType).hits);
}

// The hero's tuning scales the radius first and the player's grenade boost comes on top: a radius
// of 3 with a reach of 1.5 goes into the boost as 4.5.
Fixed mineRadius(const Frame& f, PlayerRef owner) {
  const Fixed radius = f.Config().mineExplosionRadius * tuningOf(f, owner, GadgetType::Mine).reach;
  const RuntimePlayer* player = f.GetPlayerOrBotDataWithCheck(owner);
  return player ? player->ApplyGrenadeAreaBoost(radius) : radius;
}

void shock(Frame& f, EntityRef entity, const Trap& trap, EntityRef target) {
  auto* from = f.get<Transform2D>(entity);
  auto* to = f.get<Transform2D>(target);
  auto* low = f.get<TransformVertical>(entity);
  auto* high = f.get<TransformVertical>(target);
  if (!from || !to) return;
  // The hit is placed at the target, at the height of whichever stands higher, and its force
  // points away from the trap.
  DamageDealer::DealDamage(f, {.damage = trap.damage,
                               .position = to->Position,
                               .h = fixed::max(low ? low->Position : Fixed(), high ? high->Position : Fixed()),
                               .force = (to->Position - from->Position).normalized(),
                               .target = target,
                               .source = trap.myOwner,
                               .sourceEntity = entity,
                               .particle = ParticleType::electricTrap,
                               .type = DamageType::Electryc});
}

void explode(Frame& f, EntityRef entity, const Trap& trap) {
  auto* transform = f.get<Transform2D>(entity);
  auto* vertical = f.get<TransformVertical>(entity);
  if (!transform || !vertical) return;
  DamageDealer::Explode(f, {.position = transform->Position,
                            .h = vertical->Position,
                            .radius = mineRadius(f, trap.myOwner),
                            .damage = trap.damage,
                            .source = trap.myOwner,
                            .sourceEntity = entity,
                            .ownerEntity = entity});
}
}  // namespace

EntityRef TrapHelper::CreateTrap(Frame& f, const Shape2D& shape, Fixed height, const NewTrap& trap) {
  EntityRef entity = createTrapBase(f, shape, height, trap);
  f.add<GadgetIngameItem>(entity, {.gadgetType = trap.gadgetType, .quality = trap.quality});
  f.add<FallData>(entity);
  // The delay becomes whole frames, rounded down: 1500 ms at 30 updates a second are 45 frames.
  f.add<Trap>(entity, {.remainingHits = hitsOf(f, trap),
                       .damage = trap.damage,
                       .startFrame = f.Number + f.updateRate() * trap.startDelayms / 1000,
                       .myOwner = trap.owner});
  return entity;
}

EntityRef TrapHelper::CreateAdditionalTrap(Frame& f, const Shape2D& shape, Fixed height, const NewTrap& trap,
                                           EntityRef masterTrap) {
  EntityRef entity = createTrapBase(f, shape, height, trap);
  // A part gets no Trap component and no FallData. Its damage, owner and start frame are those of
  // the master.
  f.add<AdditionalTrap>(entity, {.masterTrap = masterTrap});
  return entity;
}

void TrapHelper::EnterTrap(Frame& f, EntityRef entity, EntityRef target, bool updateHitTarget) {
  auto* trap = f.get<Trap>(entity);
  auto* live = f.get<LiveData>(target);
  auto* pooled = f.get<PooledAsset>(entity);
  // Whoever is flying passes over the trap without starting a contact or using up a hit.
  if (!trap || !live || f.has<Flying>(target)) return;
  bool isElectric = pooled && pooled->poolIndex == PooledItem::IngameElectryTrap;
  // A friend costs the trap no hit. If he is a player's character on an electric trap, his own
  // hero config is told in each call, because this comes before the check for lasting contacts.
  if (!CompareHelpers::IsShootableEnemy(f, trap->myOwner, live->myOwner)) {
    const RuntimePlayer* friendly = f.GetPlayerOrBotDataWithCheck(live->myOwner);
    if (friendly && isElectric && f.has<PlayerCharacter>(target))
      assetOf<HeroConfigs>(f).GetHeroConfig(*friendly).onSafeTrap(f, target, friendly->perks);
    return;
  }

  // Called in each frame of a touch, this lets one hit through per contact. Without it, a target
  // standing still would use up an electric trap within a few frames.
  if (trap->contacts.goesOn(f.Number, target, CONTACT_GAP)) return;
  trap->onFrame = f.Number;
  // The contact is noted before the start frame is checked. Somebody who already stands on the
  // trap when it becomes active is therefore not hit until he has stepped off for longer than
  // CONTACT_GAP and comes back.
  if (updateHitTarget) trap->contacts.begin(f.Number, target);
  if (f.Number < trap->startFrame) return;
  if (isElectric) shock(f, entity, *trap, target);
  else explode(f, entity, *trap);
  // The entity and its Trap component stay, with zero hits left, which is how EnterAdditionalTrap
  // knows that the parts are spent too.
  if (trap->remainingHits > 0 && --trap->remainingHits == 0) f.remove<Collider2D>(entity);
}

void TrapHelper::EnterAdditionalTrap(Frame& f, EntityRef entity, EntityRef target) {
  auto* part = f.get<AdditionalTrap>(entity);
  auto* master = part ? f.get<Trap>(part->masterTrap) : nullptr;
  if (!master || master->remainingHits == 0) return;
  if (part->contacts.goesOn(f.Number, target, CONTACT_GAP)) return;
  part->contacts.begin(f.Number, target);
  // With false, the contact is kept by the part and not by the master. A contact that the master
  // itself has with this target still holds the hit back.
  if (f.Number >= master->startFrame) EnterTrap(f, part->masterTrap, target, false);
}
