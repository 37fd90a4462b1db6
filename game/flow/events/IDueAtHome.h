#pragma once
// Windows that open by themselves on the main screen, one after the other. A feature that has such a window implements
// IDueAtHome; DueAtHome asks all these features.

#include "engine/core/Task.h"

namespace QV {

enum class DueOrder { Level, LastSeason, NewSeason, NewRank, Lesson, Letter, Rating, LiveEvent, Offers };

class IDueAtHome {
 public:
  virtual ~IDueAtHome() = default;
  virtual DueOrder order() const = 0;
  virtual bool isDue() const = 0;         // called again and again, so it must change nothing
  virtual engine::Task<bool> Show() = 0;  // false: it failed, and is tried again only at the next visit to the menu
};

}  // namespace QV
