#include "framework/device/DesktopNotificationService.h"

#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include "engine/core/ComponentClass.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "framework/basics/Cipher.h"
#include "framework/content/config/JsonRecord.h"

namespace Corvane::Core {

namespace {
struct DesktopDevice {
  std::string token;
  FIELDS(token)
};
}  // namespace

COMPONENT(DesktopNotificationService)
JSON_RECORD(DesktopDevice)

engine::Task<bool> DesktopNotificationService::InitializeAsync(std::vector<Channel>) {
  if (m_Status != InitializationStatus::Idle) co_return true;
  m_Status = InitializationStatus::Success;
  const auto token = co_await GetDeviceTokenAsync();
  OnDeviceTokenReceived(*token);
  co_return true;
}

engine::Task<std::optional<INotificationService::DeviceToken>> DesktopNotificationService::GetDeviceTokenAsync() {
  if (m_Status != InitializationStatus::Success) co_return std::nullopt;
  auto device = m_PersistenceModule->Load<DesktopDevice>();
  if (device.token.empty()) {
    device.token = randomText();
    m_PersistenceModule->Save(device);
  }
  co_return DeviceToken{"desktop", device.token};
}

void DesktopNotificationService::ScheduleNotification(const Notification& notification) {
  m_Planned.push_back(notification);
  m_Planned.back().time += engine::Time::unscaledNow();
}

void DesktopNotificationService::DoUpdate() {
  std::vector<UserData> clicked;
  std::erase_if(m_Messengers, [&](const Messenger& messenger) {
    if (waitpid(messenger.process, nullptr, WNOHANG) == 0) return false;
    char first = 0;
    if (read(messenger.answer, &first, 1) == 1) clicked.push_back(messenger.userData);
    close(messenger.answer);
    return true;
  });
  for (const UserData& userData : clicked) OnClickedNotification(userData);
  std::erase_if(m_Planned, [this](const Notification& notification) {
    if (notification.time > engine::Time::unscaledNow()) return false;
    if (show) show(notification);
    else showByDesktop(notification);
    return true;
  });
}

void DesktopNotificationService::showByDesktop(const Notification& notification) {
  engine::logInfo("#NOTIFICATIONS# " + notification.title + ": " + notification.text);
  int answer[2];
  if (pipe2(answer, O_CLOEXEC) != 0) return engine::logWarning("#NOTIFICATIONS# No desktop hears of it.");
  posix_spawn_file_actions_t output;
  posix_spawn_file_actions_init(&output);
  posix_spawn_file_actions_adddup2(&output, answer[1], STDOUT_FILENO);
  std::string words[] = {"notify-send", "--action=default=Open", "--", notification.title, notification.text};
  char* arguments[] = {words[0].data(), words[1].data(), words[2].data(), words[3].data(), words[4].data(), nullptr};
  pid_t process = 0;
  const bool isShown = posix_spawnp(&process, arguments[0], &output, nullptr, arguments, environ) == 0;
  posix_spawn_file_actions_destroy(&output);
  close(answer[1]);
  if (isShown) return m_Messengers.push_back({process, answer[0], notification.userData});
  close(answer[0]);
  engine::logWarning("#NOTIFICATIONS# No desktop hears of it: notify-send can't be started.");
}

}  // namespace Corvane::Core
