/*
 * Each entry's chance is taken off a drawn number until it falls below zero, so an entry with
 * chance 0 isn't picked: with chances 0 and 3, a draw of 2 stays 2, then becomes -1.
 */
#include "framework/kit/tools/Lists.h"

#include "engine/core/Random.h"

namespace QV {

int ChanceIndex::pick(const std::vector<ChanceIndex>& from) {
  int sum = 0;
  for (const ChanceIndex& one : from) sum += one.chance;
  int drawn = engine::Random::between(0, sum);
  for (const ChanceIndex& one : from)
    if ((drawn -= one.chance) < 0) return one.index;
  return -1;
}

}  // namespace QV
