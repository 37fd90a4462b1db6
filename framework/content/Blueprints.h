#pragma once
#include <algorithm>

#include "framework/content/ConfigurationsModule.h"
#include "framework/content/tables/GearTables.h"

// All that a slot for gear can still use on that level; 0 on the last one.
inline int32_t blueprintsToTheTop(ConfigurationsModule& tables, int level) {
  const auto& levels = tables.need<waSlotLevels>().rows;
  int32_t blueprints = 0;
  for (size_t next = size_t(std::max(level, 0)); next < levels.size(); next++) blueprints += levels[next].Blueprints;
  return blueprints;
}
