/*
 * Keeps planned notifications and, whenever DoUpdate runs, tells those that are due, through show
 * if it is set and otherwise through the program notify-send.
 */
#include "framework/core/NotificationService.h"

#include <spawn.h>
#include <sys/wait.h>

#include "engine/core/ComponentClass.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"

namespace Corvane::Core {

COMPONENT(NotificationService)

void NotificationService::Schedule(const Notification& notification) {
  m_Planned.push_back(notification);
  // From here on the time is a moment, not a delay: 30 planned at 100 is due at 130.
  m_Planned.back().time += engine::Time::unscaledNow();
}

void NotificationService::DoUpdate() {
  // waitpid gives 0 while the process runs. Asking also clears away ended processes, which would
  // otherwise stay in the system's process table.
  std::erase_if(m_Messengers, [](pid_t messenger) { return waitpid(messenger, nullptr, WNOHANG) != 0; });
  std::erase_if(m_Planned, [this](const Notification& notification) {
    if (notification.time > engine::Time::unscaledNow()) return false;
    if (show) show(notification);
    else showByDesktop(notification);
    return true;
  });
}

void NotificationService::showByDesktop(const Notification& notification) {
  engine::logInfo("#NOTIFICATIONS# " + notification.title + ": " + notification.text);
  // After "--" a title that begins with a dash isn't taken for an option.
  std::string words[] = {"notify-send", "--", notification.title, notification.text};
  char* arguments[] = {words[0].data(), words[1].data(), words[2].data(), words[3].data(), nullptr};
  pid_t messenger = 0;
  if (posix_spawnp(&messenger, arguments[0], nullptr, nullptr, arguments, environ) == 0)
    m_Messengers.push_back(messenger);
}

}  // namespace Corvane::Core
