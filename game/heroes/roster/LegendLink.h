#pragma once
#include <cstdint>

#include "simulation/enums/HeroTypes.h"

namespace QV::Meta {

// A hero and his looks: enough to draw him.
struct LegendLink {
  PlayerAbility ability{};
  uint8_t skinVariant = 0;
  int weaponIndex = 0;
  bool operator==(const LegendLink&) const = default;
};

}  // namespace QV::Meta
