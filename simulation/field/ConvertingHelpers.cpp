#include "simulation/field/ConvertingHelpers.h"

#include "simulation/enums/WeaponTypes.h"
#include "simulation/model/Frame.h"
#include "simulation/model/RuntimeConfig.h"

uint16_t ConvertingHelpers::RecomputeDamaUsedReduction(const Frame& f, uint16_t damage, int live, int maxHp) {
  // Percent of the full reduction, from a tenth of the health upwards in twentieths.
  static constexpr int SHARE[] = {100, 82, 70, 60, 52, 46, 40, 35, 30, 26, 22, 19, 15, 12, 10, 7, 5, 2};
  if (maxHp <= 0) return damage;
  int step = std::max((live * 20 + maxHp - 1) / maxHp - 2, 0);
  if (step >= int(std::size(SHARE))) return damage;
  return uint16_t(damage - damage * SHARE[step] * f.Config().maxDamageReduction / 10000);
}

static int codeOfGrenade(const Frame& f, int killData) {
  switch (auto type = GrenadeType(killData - 1)) {
    case GrenadeType::MultiGrenadeAbility: return 60;
    case GrenadeType::JumpAbility: return 68;
    case GrenadeType::Gadget:
    case GrenadeType::NpcFakeGadget:
    case GrenadeType::MortarNpc: return 30;
    case GrenadeType::BreachRocket: return 79;
    case GrenadeType::ShrapnelStorm: return 167;
    default:
      if (f.IsVerified) f.logError("KILL INFO - unimplemented grenade {0}", int(type));
      return 30;
  }
}

static int codeOfWeapon(const DamageData& source, EntityTypes entityType) {
  switch (source.typeDefinition) {  // the weapons that abilities put into a hero's hands
    case 0: return 70;
    case 1: return 74;
    case 2: return 76;
    default: return entityType == EntityTypes::Bullet ? source.sourceDefinition : 10;
  }
}

static int codeOfWorld(const Frame& f, EntityTypes entityType, PlayerRef origin) {
  if (entityType == EntityTypes::Vehicle) return 159;
  if (origin == owner::OFF_AREA) return 158;
  if (origin == owner::ZOMBIES) return 156;
  if (origin == owner::WORLD) return 157;
  if (f.IsVerified) f.logError("KILL INFO - UNIMPLEMENTED SPECIAL PLAYER TYPE: {0}", origin.slot());
  return 158;
}

static int codeOf(const Frame& f, EntityTypes entityType, const DamageData& source, int data) {
  if (!source.origin.valid() && source.origin != owner::MERCENARIES && source.origin != owner::HERO_BOSS)
    return codeOfWorld(f, entityType, source.origin);
  switch (entityType) {
    case EntityTypes::PlayerCharacter:
    case EntityTypes::Bullet:
    case EntityTypes::SimpleNPC:
    case EntityTypes::HeroBoss: return codeOfWeapon(source, entityType);
    case EntityTypes::Spiderling: return data == 1 ? 31 : 62;
    case EntityTypes::Trap: return data == 1 ? 33 : 34;
    case EntityTypes::BulletShield: return 36;
    case EntityTypes::Grenade: return codeOfGrenade(f, data);
    case EntityTypes::PlayerClone: return 63;
    case EntityTypes::Axe: return 67;
    case EntityTypes::DamagePath: return 100;
    case EntityTypes::Vehicle: return data == 1 ? 110 : 109;
    case EntityTypes::TauntStationPole: return 75;
    case EntityTypes::WraithDrone: return 77;
    case EntityTypes::FlyingRocket: return 79;
    default: return source.sourceTypeCode;
  }
}

DamageData ConvertingHelpers::GetDeathSourceCode(const Frame& f, EntityTypes entityType, DamageData source,
                                                 int entityTypeData) {
  source.sourceTypeCode = int8_t(codeOf(f, entityType, source, entityTypeData));
  return source;
}
