#pragma once
#include <string>
#include <string_view>

namespace Corvane::Core {

// Tells the service that analyses players something about this one.
struct IAnalyticsUser {
  virtual ~IAnalyticsUser() = default;
  virtual void setUserProperty(std::string_view name, const std::string& value) = 0;
};

}  // namespace Corvane::Core
