#pragma once
#include "framework/presets/GamePresets.h"

inline constexpr int MAX_RANK = 13;
constexpr RankGroup rankGroupOf(int rank) {  // each group has three ranks, except the first and the last
  return rank <= 0 ? RankGroup::Rookie : rank >= MAX_RANK ? RankGroup::Champion : RankGroup((rank - 1) / 3 + 1);
}
