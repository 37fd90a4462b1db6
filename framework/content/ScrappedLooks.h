#pragma once
#include <algorithm>

#include "framework/content/ConfigurationsModule.h"
#include "framework/content/tables/CosmeticTables.h"

// Shards that a player gets instead of a look that he has already. Kinds are HeroSkin, Trail and DropPod.
inline int32_t shardsFor(ConfigurationsModule& tables, std::string_view kind, int rarity) {
  const auto* row = tables.need<ScrappedCosmetics>().GetRow(kind);
  if (!row) return 0;
  const int32_t shards[] = {row->common, row->rare, row->epic, row->legendary};
  return shards[std::clamp(rarity, 0, 3)];
}
