#pragma once
// What the phone tells while the game isn't seen. Features offer it; whoever schedules asks all of them when the player
// leaves.

#include <cstdint>
#include <map>
#include <string>
#include <vector>

namespace QV {

struct LocalNotificationDefinition {
  int64_t triggerTime = 0;            // by the device's clock, in seconds since 1970
  std::string tileId, descriptionId;  // texts
  int channel = 0;
  std::map<std::string, std::string> customData = {};
};

struct INotificationProvider {
  virtual ~INotificationProvider() = default;
  virtual std::vector<LocalNotificationDefinition> ScheduleNotifications(bool allowed) const = 0;  // by the player
};

}  // namespace QV
