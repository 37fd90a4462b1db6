#pragma once
#include <algorithm>

#include "framework/content/ConfigurationsModule.h"
#include "framework/content/tables/GearTables.h"

// The number of blueprints that raise a gear slot from this level to the last one.
inline int32_t blueprintsToTheTop(ConfigurationsModule& tables, int level) {
  const auto& levels = tables.need<waSlotLevels>().rows;
  int32_t blueprints = 0;
  for (size_t next = size_t(std::max(level, 0)); next < levels.size(); next++) blueprints += levels[next].Blueprints;
  return blueprints;
}
