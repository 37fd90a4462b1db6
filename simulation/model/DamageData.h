#pragma once

#include "lockstep/state/Record.h"
#include "simulation/enums/DamageTypes.h"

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
