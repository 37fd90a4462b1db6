#pragma once
// What the phone tells while the game isn't seen. Features offer it; NotificationsManager asks all of them when the
// player leaves.

#include <cstdint>
#include <string>
#include <vector>

#include "engine/core/Time.h"

namespace QV {

struct LocalNotificationDefinition {
  int64_t triggerTime = 0;            // by the device's clock, in seconds since 1970
  std::string tileId, descriptionId;  // texts

  // "NewMode" has the texts ID_NotificationTitleNewMode and ID_NotificationDescriptionNewMode.
  static LocalNotificationDefinition in(int64_t seconds, const std::string& name) {
    return {.triggerTime = int64_t(engine::Time::date()) + seconds,
            .tileId = "ID_NotificationTitle" + name,
            .descriptionId = "ID_NotificationDescription" + name};
  }
};

struct INotificationProvider {
  virtual ~INotificationProvider() = default;
  virtual std::vector<LocalNotificationDefinition> ScheduleNotifications(bool allowed) = 0;  // by the player
};

}  // namespace QV
