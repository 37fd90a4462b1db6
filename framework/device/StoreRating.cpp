/*
 * Tries the platform's review first, and the store's page second.
 */
#include "framework/device/StoreRating.h"

#include "engine/core/Log.h"
#include "framework/device/URLOpener.h"

namespace Corvane::Core {

std::function<engine::Task<bool>()>& StoreRating::review() {
  static std::function<engine::Task<bool>()> review;
  return review;
}

engine::Task<> StoreRating::ShowRateUsDialog(std::string storePage) {
  bool isShown = false;
  try {
    if (review()) isShown = co_await review()();
  } catch (const std::exception& error) {
    engine::logWarning(std::string("#StoreRating# ") + error.what());
  }
  // An unset review, a false result and a caught exception all leave isShown false and lead here.
  if (!isShown) URLOpener::OpenUrl(storePage);
}

}  // namespace Corvane::Core
