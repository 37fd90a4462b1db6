#pragma once
#include "engine/core/Task.h"

namespace Corvane::Core {

// Lets the player rate the game in the platform's store.
struct StoreRating {
  static engine::Task<> ShowRateUsDialog(std::string storePage);

  // Shows the platform's own review over the game; a port sets it. False: the platform can't show a review now, so the
  // store's page opens instead.
  static std::function<engine::Task<bool>()>& review();
};

}  // namespace Corvane::Core
