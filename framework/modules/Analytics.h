#pragma once
#include <string>
#include <string_view>

namespace Corvane::Core {

// What the service that counts players should know of this one.
struct IAnalyticsUser {
  virtual ~IAnalyticsUser() = default;
  virtual void setUserProperty(std::string_view name, const std::string& value) = 0;
};

}  // namespace Corvane::Core
