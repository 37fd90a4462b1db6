#pragma once

#include "simulation/enums/EntityTypes.h"
#include "simulation/model/DamageData.h"

class Frame;

namespace ConvertingHelpers {
// Radians of a 9-bit angle of the input word: 0 to 256 turn left, by up to half a turn; 257 to 511 turn right, by less
// and less.
constexpr Fixed ConvertFromCodedAngle(uint32_t codedAngle) {
  Fixed angle = fixed::TWO_PI * int(codedAngle) / 512;
  return codedAngle > 256 ? angle - fixed::TWO_PI : angle;
}

// Damage after the reduction for new players: the less health they have left, the less they take. `live` is hp and
// kevlar together.
uint16_t RecomputeDamaUsedReduction(const Frame& f, uint16_t damage, int live, int maxHp);

// Returns `source` with the sourceTypeCode that the kill feed has a picture for. `entityTypeData` tells variants of
// `entityType` apart, such as a mine and an electric trap.
DamageData GetDeathSourceCode(const Frame& f, EntityTypes entityType, DamageData source, int entityTypeData);
}  // namespace ConvertingHelpers
