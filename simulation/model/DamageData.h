#pragma once

#include "lockstep/state/Record.h"
#include "simulation/enums/DamageTypes.h"
#include "simulation/enums/HeroTypes.h"

// Where damage came from, in few bytes: for the kill feed and the statistics.
struct DamageData {
  static constexpr int32_t HASH_SEED = 293;

  DamageType damageCategory{};
  int8_t sourceDefinition = 0;  // a variant of the source, such as a zombie's skin
  int8_t sourceTypeCode = 0;
  uint16_t typeDefinition = 0;  // a variant of the type, such as the weapon of a bullet
  PlayerRef origin;             // who is credited with it
  FIELDS(damageCategory, sourceDefinition, sourceTypeCode, typeDefinition, origin)
};

// Source codes of what only its owner can name. The kill feed has a picture for each.
namespace sourceCode {
inline constexpr int8_t TRAIL = 100, BURNING_ROCKET = 101, POISONOUS_GADGET = 102, BURNING_PRESENT = 103,
                        BURNING_GRENADE = 104, BURNING_HAMMER_GROUND = 106, DASH_RAM = 107, TRAPPED_ITEM = 108,
                        MASTER_DIED = -9, NOT_KILLED = -10,
                        UNMASKING = -95;  // NOT_KILLED: a crate was opened, a car blew itself up
constexpr int8_t of(PlayerAbility ability) { return int8_t(60 + int(ability)); }
}  // namespace sourceCode
