#pragma once
#include <optional>

#include "framework/content/ConfigurationsModule.h"
#include "framework/content/tables/ModeTables.h"

// The number of atoms that raise a booster from this tier to the next. None: the player lacks the booster, or this is
// its last tier.
inline std::optional<int32_t> atomsForNextTier(ConfigurationsModule& tables, int rarity, int64_t tier) {
  const auto& atoms = tables.need<BoosterRarityConstants>().rows.at(size_t(rarity)).AtomsToConvert;
  return tier < 1 || size_t(tier) > atoms.size() ? std::nullopt : std::optional(atoms[size_t(tier - 1)]);
}
