#pragma once
// Notifications reach the player while he isn't in the game. The game plans them, or a server sends them by the
// device's token. Each platform has a notification service of its own; Project.template names the one that is used.

#include <map>
#include <optional>

#include "engine/core/Event.h"
#include "engine/core/Task.h"

namespace Corvane::Core {

struct INotificationService {
  using UserData = std::map<std::string, std::string>;
  struct Channel {  // a kind of notifications: a phone's settings list them, and the player can switch off each
    std::string id, name, description;
  };
  struct Notification {
    double time;  // seconds from now
    std::string title, text;
    std::string channel;  // id of its Channel
    UserData userData;    // what it is about: OnClickedNotification gives it back
  };
  struct DeviceToken {
    std::string ServiceProviderKey, Token;
  };
  enum class InitializationStatus { Idle, Success, Failed };

  virtual ~INotificationService() = default;
  virtual engine::Task<bool> InitializeAsync(std::vector<Channel> channels) = 0;
  virtual InitializationStatus initializationStatus() const = 0;
  virtual bool HasPermission() const = 0;
  virtual engine::Task<bool> RequestPermissionAsync() = 0;                     // true: the game may show notifications
  virtual engine::Task<std::optional<DeviceToken>> GetDeviceTokenAsync() = 0;  // none: the service isn't initialized

  virtual void ScheduleNotification(const Notification& notification) = 0;
  virtual void CancellAllNotifications() = 0;

  engine::Event<const DeviceToken&> OnDeviceTokenReceived;  // a platform may replace the token at any time
  engine::Event<const UserData&> OnClickedNotification;
};

}  // namespace Corvane::Core
