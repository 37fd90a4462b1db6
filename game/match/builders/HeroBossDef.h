#pragma once
#include <array>
#include <cstdint>

#include "simulation/enums/HeroTypes.h"

// The hero boss of a match: two bytes on the wire.
struct HeroBossDef {
  PlayerAbility ability{};
  uint8_t skinIndex = 0;

  std::array<uint8_t, 2> toBytes() const { return {uint8_t(ability), skinIndex}; }
  static HeroBossDef fromBytes(std::array<uint8_t, 2> bytes) { return {PlayerAbility(bytes[0]), bytes[1]}; }
};
