#pragma once
#include <string>
#include <string_view>

namespace Corvane::Core {

// Tells the analytics service something about the player.
struct IAnalyticsUser {
  virtual ~IAnalyticsUser() = default;
  virtual void setUserProperty(std::string_view name, const std::string& value) = 0;
};

}  // namespace Corvane::Core
