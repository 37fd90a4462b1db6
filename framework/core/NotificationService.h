#pragma once
// Tells the player something while he doesn't look at the game. A phone keeps what is planned even when the program has
// ended; on a desktop it is told while the program runs.

#include <sys/types.h>

#include "framework/core/BaseModule.h"

namespace Corvane::Core {

class NotificationService : public BaseModule {
 public:
  struct Notification {
    double time;  // seconds from now
    std::string title, text;
  };
  void Schedule(const Notification& notification);
  void CancelAll() { m_Planned.clear(); }
  void DoUpdate() override;

  std::function<void(const Notification& notification)> show;  // by the system, unless somebody sets another way

 private:
  void showByDesktop(const Notification& notification);
  std::vector<Notification> m_Planned;  // their times count from the program's start
  std::vector<pid_t> m_Messengers;
};

}  // namespace Corvane::Core
