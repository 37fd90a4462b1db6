#pragma once

#include <variant>

#include "lockstep/state/Record.h"
#include "simulation/enums/DamageTypes.h"
#include "simulation/enums/GadgetType.h"
#include "simulation/enums/HeroTypes.h"

// Where damage came from, in few bytes: for the kill feed and the statistics.
struct DamageData {
  static constexpr int32_t HASH_SEED = 293;

  DamageType damageCategory{};
  int8_t sourceDefinition = 0;  // a variant of the source, such as a zombie's skin
  int8_t sourceTypeCode = 0;
  uint16_t typeDefinition = 0;  // index of the weapon if a bullet did the damage; 1 if a zombie exploded
  PlayerRef origin;             // who is credited with it
  FIELDS(damageCategory, sourceDefinition, sourceTypeCode, typeDefinition, origin)
};

// The code of what hurt somebody. The kill feed has a picture for each.
namespace sourceCode {
inline constexpr int8_t WEAPON = 10, MASTER_DIED = -9, NOT_KILLED = -10,
                        UNMASKING = -95;  // NOT_KILLED: for a crate that was opened or a car that blew itself up
constexpr int8_t of(GadgetType gadget) { return int8_t(30 + int(gadget)); }
constexpr int8_t of(PlayerAbility ability) { return int8_t(60 + int(ability)); }
constexpr int8_t of(SpecialKills kill) { return int8_t(156 + int(kill)); }  // as int8_t, they are negative
constexpr int8_t of(PlayerSpecialKill effect) {
  return int8_t((effect == PlayerSpecialKill::ShrapnelStorm ? 156 : 100) + int(effect));
}
inline constexpr int8_t TRAIL = of(PlayerSpecialKill::Trail), BURNING_ROCKET = of(PlayerSpecialKill::BurningRocket),
                        POISONOUS_GADGET = of(PlayerSpecialKill::PoisonousGadget),
                        BURNING_PRESENT = of(PlayerSpecialKill::BurningPresents),
                        BURNING_GRENADE = of(PlayerSpecialKill::BurningGrenade),
                        BURNING_HAMMER_GROUND = of(PlayerSpecialKill::BurningHammerGround),
                        DASH_RAM = of(PlayerSpecialKill::DashRam), TRAPPED_ITEM = of(PlayerSpecialKill::TrappedItem);

// The two members of `Cause` that aren't enumerations.
struct Somebody {};  // only the killer is known, not the cause
struct Weapon {};
using Cause = std::variant<Somebody, Weapon, GadgetType, PlayerAbility, PlayerSpecialKill, SpecialKills>;
constexpr Cause causeOf(int8_t code) {
  if (code < 0 && code + 100 < memberCount<SpecialKills>()) return SpecialKills(code + 100);
  if (code < 0) return PlayerSpecialKill(code + 100);
  if (code >= 100) return PlayerSpecialKill(code - 100);
  if (code >= 60) return PlayerAbility(code - 60);
  if (code >= 30) return GadgetType(code - 30);
  return code == WEAPON ? Cause(Weapon()) : Somebody();
}
}  // namespace sourceCode
