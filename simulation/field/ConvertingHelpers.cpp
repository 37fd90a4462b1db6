/*
 * Turns raw match values into the ones that rules and kill feed use. The damage reduction looks up
 * a share by the health left. The death code is found in stages: codeOf first sends owners without
 * a slot to codeOfWorld, except for mercenaries and hero bosses, then goes by the kind of entity,
 * with helpers for weapons and grenades.
 */
#include "simulation/field/ConvertingHelpers.h"

#include "simulation/enums/WeaponTypes.h"
#include "simulation/model/Frame.h"
#include "simulation/model/RuntimeConfig.h"

using sourceCode::of, sourceCode::TRAIL, sourceCode::WEAPON;

uint16_t ConvertingHelpers::RecomputeDamaUsedReduction(const Frame& f, uint16_t damage, int live, int maxHp) {
  // Percent of maxDamageReduction that applies while `live` is up to 10 % of `maxHp`, up to 15 %, and so on.
  static constexpr int SHARE[] = {100, 82, 70, 60, 52, 46, 40, 35, 30, 26, 22, 19, 15, 12, 10, 7, 5, 2};
  if (maxHp <= 0) return damage;
  // Health in twentieths of maxHp, rounded up; the first two share step 0. With maxHp 1000, 100
  // gives 2 twentieths and step 0 (100 %), 101 gives 3 and step 1 (82 %). The max catches live 0,
  // which would give -2.
  int step = std::max((live * 20 + maxHp - 1) / maxHp - 2, 0);
  if (step >= int(std::size(SHARE))) return damage;
  // Both factors are percentages, hence 10000. Dividing last keeps small damage from losing its
  // reduction to rounding early.
  return uint16_t(damage - damage * SHARE[step] * f.Config().maxDamageReduction / 10000);
}

static int8_t codeOfGrenade(const Frame& f, int killData) {
  // killData is the grenade type plus one. A 0 wraps to 255, matches no type and ends in the
  // default case.
  switch (auto type = GrenadeType(killData - 1)) {
    case GrenadeType::MultiGrenadeAbility: return of(PlayerAbility::Grenades);
    case GrenadeType::JumpAbility: return of(PlayerAbility::Jump);
    case GrenadeType::Gadget:
    case GrenadeType::NpcFakeGadget:
    case GrenadeType::MortarNpc: return of(GadgetType::Grenade);
    case GrenadeType::BreachRocket: return of(PlayerAbility::RocketBarrage);
    case GrenadeType::ShrapnelStorm: return of(PlayerSpecialKill::ShrapnelStorm);
    default:
      if (f.IsVerified) f.logError("KILL INFO - unimplemented grenade {0}", int(type));
      return of(GadgetType::Grenade);
  }
}

static int8_t codeOfWeapon(const DamageData& source, EntityTypes entityType) {
  switch (source.typeDefinition) {  // the weapons that abilities put into a hero's hands
    case 0: return of(PlayerAbility::Minigun);
    case 1: return of(PlayerAbility::MakeItRain);
    case 2: return of(PlayerAbility::Wunderwaffe);
    // Only bullets carry a weapon's own definition here; other entities get the general WEAPON
    // code.
    default: return entityType == EntityTypes::Bullet ? source.sourceDefinition : WEAPON;
  }
}

static int8_t codeOfWorld(const Frame& f, EntityTypes entityType, PlayerRef origin) {
  // Comes before the origins, so an ownerless vehicle is reported as such whichever of them it
  // has.
  if (entityType == EntityTypes::Vehicle) return of(SpecialKills::VehicleEmpty);
  if (origin == owner::OFF_AREA) return of(SpecialKills::DamageArea);
  if (origin == owner::ZOMBIES) return of(SpecialKills::ZombieHit);
  if (origin == owner::WORLD) return of(SpecialKills::BarrelExplosion);
  if (f.IsVerified) f.logError("KILL INFO - UNIMPLEMENTED SPECIAL PLAYER TYPE: {0}", origin.slot());
  return of(SpecialKills::DamageArea);
}

static int8_t codeOf(const Frame& f, EntityTypes entityType, const DamageData& source, int data) {
  // Mercenaries and hero bosses have no slot either, but their kills are told apart by entity,
  // like those of players.
  if (!source.origin.valid() && source.origin != owner::MERCENARIES && source.origin != owner::HERO_BOSS)
    return codeOfWorld(f, entityType, source.origin);
  switch (entityType) {
    case EntityTypes::PlayerCharacter:
    case EntityTypes::Bullet:
    case EntityTypes::SimpleNPC:
    case EntityTypes::HeroBoss: return codeOfWeapon(source, entityType);
    case EntityTypes::Spiderling: return data == 1 ? of(GadgetType::Spiderling) : of(PlayerAbility::Spiderlings);
    case EntityTypes::Trap: return data == 1 ? of(GadgetType::ElectricTrap) : of(GadgetType::Mine);
    case EntityTypes::BulletShield: return of(GadgetType::BulletShield);
    case EntityTypes::Grenade: return codeOfGrenade(f, data);
    case EntityTypes::PlayerClone: return of(PlayerAbility::Clones);
    case EntityTypes::Axe: return of(PlayerAbility::RotatingAxe);
    case EntityTypes::DamagePath: return TRAIL;
    case EntityTypes::Vehicle:
      return data == 1 ? of(PlayerSpecialKill::VehicleAutodestruction) : of(PlayerSpecialKill::Vehicle);
    case EntityTypes::TauntStationPole: return of(PlayerAbility::TauntStation);
    case EntityTypes::WraithDrone: return of(PlayerAbility::WraithDrone);
    case EntityTypes::FlyingRocket: return of(PlayerAbility::RocketBarrage);
    // Kinds of entity without a case keep the code that the caller has set.
    default: return source.sourceTypeCode;
  }
}

DamageData ConvertingHelpers::GetDeathSourceCode(const Frame& f, EntityTypes entityType, DamageData source,
                                                 int entityTypeData) {
  source.sourceTypeCode = codeOf(f, entityType, source, entityTypeData);
  return source;
}
