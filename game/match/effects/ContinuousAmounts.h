#pragma once
// Health or armour that comes in small portions, many times a second: all that a player gets within a second is shown
// as one number.

#include <map>
#include <optional>
#include <vector>

#include "engine/core/Vector.h"
#include "lockstep/state/Refs.h"

namespace QV::Game {

class ContinuousAmounts {
 public:
  struct Sum {
    EntityRef hero;
    engine::Vector3 place;  // of the last portion
    int value = 0, max = 0;
    double firstAdd = 0, lastAdd = 0;  // seconds
  };
  // Adds a portion. Returns the sum, once it is old enough to be shown.
  std::optional<Sum> add(EntityRef hero, engine::Vector3 place, int value, int max, double now) {
    auto [entry, isNew] = m_Sums.try_emplace(hero.index, Sum{.hero = hero, .max = max, .firstAdd = now});
    Sum& sum = entry->second;
    sum.place = place;
    sum.value += value;
    sum.lastAdd = now;
    if (isNew || now < sum.firstAdd + 0.85) return std::nullopt;
    const Sum shown = sum;
    m_Sums.erase(entry);
    return shown;
  }
  // Takes out the sums that must be shown now: nothing was added to them lately, or they began nearly a second ago.
  std::vector<Sum> takeFinished(double now) {
    std::vector<Sum> finished;
    std::erase_if(m_Sums, [&](const auto& entry) {
      const Sum& sum = entry.second;
      const bool isFinished = now >= sum.lastAdd + 0.35 || now >= sum.firstAdd + 0.99;
      if (isFinished) finished.push_back(sum);
      return isFinished;
    });
    return finished;
  }
  void clear() { m_Sums.clear(); }

 private:
  std::map<int32_t, Sum> m_Sums;  // by hero
};

}  // namespace QV::Game
