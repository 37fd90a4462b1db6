#pragma once
#include <sys/types.h>

#include "framework/device/INotificationService.h"
#include "framework/modules/PersistenceModule.h"

namespace Corvane::Core {

// On a phone, planned notifications are shown even when the program has ended; on a desktop, only while it runs. No
// server pushes anything to a desktop: its token is only a name that no other device has.
class DesktopNotificationService : public BaseModule, public INotificationService {
 public:
  NEEDS(m_PersistenceModule)
  void DoUpdate() override;

  engine::Task<bool> InitializeAsync(std::vector<Channel> channels) override;
  InitializationStatus initializationStatus() const override { return m_Status; }
  bool HasPermission() const override { return true; }
  engine::Task<bool> RequestPermissionAsync() override { co_return true; }
  engine::Task<std::optional<DeviceToken>> GetDeviceTokenAsync() override;
  void ScheduleNotification(const Notification& notification) override;
  void CancellAllNotifications() override { m_Planned.clear(); }

  std::function<void(const Notification& notification)> show;  // if it isn't set, the desktop shows the notification

 private:
  struct Messenger {  // a program that shows a notification, and ends when the player has clicked or closed it
    pid_t process;
    int answer;  // pipe to which the program writes what was clicked
    UserData userData;
  };
  void showByDesktop(const Notification& notification);

  engine::Ref<PersistenceModule> m_PersistenceModule;
  InitializationStatus m_Status = InitializationStatus::Idle;
  std::vector<Notification> m_Planned;  // their `time` counts from the program's start, not from now
  std::vector<Messenger> m_Messengers;
};

}  // namespace Corvane::Core
