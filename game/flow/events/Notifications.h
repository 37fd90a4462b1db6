#pragma once
// Notifications that the phone shows while the player is away from the game. Features provide them;
// NotificationsManager asks all these features when the player leaves.

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "engine/core/Time.h"

namespace QV {

struct LocalNotificationDefinition {
  int64_t triggerTime = 0;            // by the device's clock, in seconds since 1970
  std::string tileId, descriptionId;  // ids of texts
  int channel = 0;                    // index in the list of NotificationsManager.cpp
  std::map<std::string, std::string> customData;

  static constexpr char TARGET_SCREEN[] = "screen", SHOW_SHOP[] = "shop";
  // The screen that opens when the player taps the notification.
  LocalNotificationDefinition& addScreen(const std::string& screenName) {
    customData[TARGET_SCREEN] = screenName;
    return *this;
  }

  // A notification that comes in so many seconds. Its texts follow from `name`: "NewMode" has
  // ID_NotificationTitleNewMode and ID_NotificationDescriptionNewMode.
  static LocalNotificationDefinition in(int64_t seconds, const std::string& name) {
    return {.triggerTime = int64_t(engine::Time::date()) + seconds,
            .tileId = "ID_NotificationTitle" + name,
            .descriptionId = "ID_NotificationDescription" + name};
  }
};

struct INotificationProvider {
  virtual ~INotificationProvider() = default;
  // Returns nothing if `allowed` is false: the player's settings forbid such notifications.
  virtual std::vector<LocalNotificationDefinition> ScheduleNotifications(bool allowed) = 0;
};

}  // namespace QV
