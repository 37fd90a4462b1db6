#pragma once
#include <algorithm>

#include "framework/content/ConfigurationsModule.h"
#include "framework/content/tables/HeroTables.h"

// The number of cards that raise a hero of this rarity to this level.
inline int32_t cardsFor(const HeroLevelsRow& level, int rarity) {
  const int32_t cards[] = {level.CardsCommon, level.CardsRare, level.CardsEpic, level.CardsLegendary};
  return cards[std::clamp(rarity, 0, 3)];
}

// The number of cards that raise a hero of this rarity from this level to the last one.
inline int32_t cardsToTheTop(ConfigurationsModule& tables, int rarity, int level) {
  const auto& levels = tables.need<HeroLevels>().rows;
  int32_t cards = 0;
  for (size_t next = size_t(std::max(level, 0)); next < levels.size(); next++) cards += cardsFor(levels[next], rarity);
  return cards;
}
