#pragma once
// Puts lists into a random order.

#include "engine/core/Random.h"

namespace Corvane::Core {

struct ListEx {
  template <class List> static void Shuffle(List& list, int rounds = 1) {
    int count = int(list.size());
    for (int round = 0; round < rounds; round++)
      for (int i = 0; i < count; i++) std::swap(list[size_t(i)], list[size_t(engine::Random::between(0, count))]);
  }
};

}  // namespace Corvane::Core
