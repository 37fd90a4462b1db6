#pragma once
// What wants to open at home by itself, one after the other. A feature that has such a thing implements IDueAtHome;
// DueAtHome asks all of them.

#include "engine/core/Task.h"

namespace QV {

enum class DueOrder { Level, LastSeason, NewSeason, NewRank, Lesson, Letter, Rating, LiveEvent, Offers };

class IDueAtHome {
 public:
  virtual ~IDueAtHome() = default;
  virtual DueOrder order() const = 0;
  virtual bool isDue() const = 0;         // asked again and again: changes nothing
  virtual engine::Task<bool> Show() = 0;  // false: it failed, and isn't tried again before the next visit
};

}  // namespace QV
