#pragma once
// Lily splits into clones and appears in the place of one of them.

#include "simulation/combat/HeroConfig.h"

class LilyConfig final : public HeroConfigWithDuration {
 public:
  static constexpr auto ABILITY = PlayerAbility::Clones;

  uint16_t cloneHp = 0;
  int32_t clonesCount = 0;
};
