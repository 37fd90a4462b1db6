/*
 * Works out who or what a hit is to be blamed on, as a type, flags and some data, from the
 * credited owner and the components of the source entity. Owners that don't fight like players go
 * to ofWorld. For the others the first match decides: chain bullet, then pooled item, then
 * ordinary bullet. Whatever matches nothing keeps the defaults, with the source entity as the
 * acting one.
 */
#include "simulation/combat/Strike.h"
#include "simulation/model/AiComponents.h"
#include "simulation/model/BulletComponents.h"
#include "simulation/model/Frame.h"
#include "simulation/model/GrenadeComponents.h"
#include "simulation/model/ItemComponents.h"
#include "simulation/model/WorldComponents.h"

namespace {
using enum SourceTypeFlag;

DamageSource ofPooled(Frame& f, const Hit& hit, PooledItem kind) {
  EntityRef entity = hit.sourceEntity;
  // For pooled items the item itself is the acting entity, not the one who placed or threw it.
  auto is = [entity](EntityTypes type, SourceTypeFlag flags, int data = 0) {
    return DamageSource{.type = type, .flags = flags, .entityTypeData = data, .acting = entity};
  };
  switch (kind) {
    case PooledItem::IngameMine: return is(EntityTypes::Trap, gadget, 2);
    case PooledItem::IngameElectryTrap: return is(EntityTypes::Trap, gadget, 1);
    case PooledItem::IngameGrenade:
    case PooledItem::ExplodingPresent:
    case PooledItem::IngameMortarGrenade: {
      auto* grenade = f.get<Grenade>(entity);
      if (!grenade) return is(EntityTypes::Grenade, gadget);
      bool byAbility = grenade->type == GrenadeType::MultiGrenadeAbility || grenade->type == GrenadeType::JumpAbility;
      // Adding 1 keeps 0 for a grenade entity without a Grenade component, as returned above.
      DamageSource source = is(EntityTypes::Grenade, byAbility ? playerAbility : gadget, int(grenade->type) + 1);
      source.definition = grenade->sourceData;
      return source;
    }
    case PooledItem::Spiderling:
      // Gadget and ability share one pooled kind. The GadgetIngameItem component tells them apart,
      // as 1 and 2.
      return f.has<GadgetIngameItem>(entity) ? is(EntityTypes::Spiderling, gadget, 1)
                                             : is(EntityTypes::Spiderling, playerAbility, 2);
    case PooledItem::RotatingAxe: return is(EntityTypes::Axe, playerAbility);
    // Here a vehicle gives 0, or 1 when it explodes. In ofWorld it gives 2 or 3, so the data also
    // shows whether somebody who fights like a player is credited.
    case PooledItem::VehicleFirst: return is(EntityTypes::Vehicle, others, hit.type == DamageType::Explosion ? 1 : 0);
    case PooledItem::TauntStationPole: return is(EntityTypes::TauntStationPole, playerAbility);
    case PooledItem::WraithDrone: return is(EntityTypes::WraithDrone, playerAbility);
    case PooledItem::BreachMissile: return is(EntityTypes::FlyingRocket, playerAbility);
    case PooledItem::Zombie:                                           // the claws of a zombie that serves a player
    case PooledItem::SimpleNPC: return is(EntityTypes::None, others);  // the explosion of a dying mortar mercenary
    default:
      // A hit with its own forceSource needs no classification, so an unknown kind is worth a
      // message only without one, and only in a verified frame.
      if (hit.forceSource == 0 && f.IsVerified) f.logError("#DAMAGE# unimplemented pooled entity {0}", int(kind));
      return is(EntityTypes::None, others);
  }
}

DamageSource ofBullet(const Hit& hit, const Bullet& bullet) {
  // Starts with the shooter as the acting entity. The cases below change only what differs for
  // their kind of shooter.
  DamageSource source{.type = bullet.sourceEntityType,
                      .flags = others | anyBullet,
                      .definition = bullet.sourceSpecific,
                      .typeDefinition = bullet.weaponSpecific,
                      .entityTypeData = int(bullet.fromWeapon),
                      .acting = bullet.source};
  switch (bullet.sourceEntityType) {
    case EntityTypes::PlayerCharacter:
    case EntityTypes::HeroBoss:
      // This depends on the order of WeaponType: everything before ChainGun counts as a weapon,
      // ChainGun and what follows as an ability.
      source.flags = (bullet.fromWeapon < WeaponType::ChainGun ? playerWeapon : playerAbility) | anyBullet;
      break;
    case EntityTypes::PlayerClone: source.flags = playerAbility | anyBullet; break;
    case EntityTypes::SimpleNPC:
      source.flags = nonPlayerWeapon | anyBullet;
      source.acting = hit.sourceEntity;
      break;
    case EntityTypes::BulletShield: source.acting = hit.sourceEntity; break;
    // The type becomes Bullet, but the turret or drone stays the acting entity. In the default
    // case the bullet itself takes that place.
    case EntityTypes::Turret:
    case EntityTypes::Drone: source.type = EntityTypes::Bullet; break;
    default:
      source.type = EntityTypes::Bullet;
      source.acting = hit.sourceEntity;
      break;
  }
  return source;
}

// The source of damage by zombies and by the world. Not for mercenaries and hero bosses, who fight like players.
DamageSource ofWorld(Frame& f, const Hit& hit) {
  DamageSource source{.acting = hit.sourceEntity};
  bool explodes = hit.type == DamageType::Explosion;
  // A zombie that serves a player has that player as the hit's source and never gets here. The
  // type keeps its default; the skin and whether it exploded go into the definitions.
  if (auto* zombie = f.get<Zombie>(hit.sourceEntity); zombie && hit.source == owner::ZOMBIES) {
    source.flags = hit.type == DamageType::Meelee ? nonPlayerWeapon : others;
    source.definition = int8_t(zombie->skin);
    source.typeDefinition = explodes;
  } else if (f.has<Vehicle>(hit.sourceEntity) && hit.source != owner::ZOMBIES) {
    source.type = EntityTypes::Vehicle;
    source.entityTypeData = explodes ? 3 : 2;
  }
  return source;
}
}  // namespace

DamageSource classifySource(Frame& f, const Hit& hit) {
  // Mercenaries and hero bosses are owners without a player's slot, so valid() alone would leave
  // them out.
  bool fightsLikePlayer = hit.source.valid() || hit.source == owner::MERCENARIES || hit.source == owner::HERO_BOSS;
  if (!fightsLikePlayer) return ofWorld(f, hit);
  // Asked first, so an entity that is also pooled or a Bullet is still classed as a chain bullet.
  // Types up to Punch count as weapons.
  if (auto* chain = f.get<ChainBullet>(hit.sourceEntity))
    return {.type = EntityTypes::Bullet,
            .flags = (chain->fromWeapon <= WeaponType::Punch ? playerWeapon : playerAbility) | anyBullet,
            .typeDefinition = chain->weaponSpecific,
            .entityTypeData = int(chain->fromWeapon),
            .acting = hit.sourceEntity};
  if (auto* pooled = f.get<PooledAsset>(hit.sourceEntity)) return ofPooled(f, hit, pooled->poolIndex);
  if (auto* bullet = f.get<Bullet>(hit.sourceEntity)) return ofBullet(hit, *bullet);
  if (hit.sourceEntity && hit.forceSource == 0 && f.IsVerified) f.logError("#DAMAGE# UNKNOWN entity type");
  return {.acting = hit.sourceEntity};
}
