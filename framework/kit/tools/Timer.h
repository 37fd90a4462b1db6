#pragma once
#include "engine/core/Object.h"

namespace Corvane::Core {

// Calls something after so many seconds of game time, unless the scene of the object is unloaded before.
class Timer : public engine::Component {
 public:
  static void In(float inTime, std::function<void()> toInvoke, const engine::Object* parentObject);
  static void In(float inTime, std::function<void()> toInvoke);  // even if scenes are unloaded

  void onFrame() override;

 private:
  struct ScheduledItem {
    double invokeIn;  // the game time at which the callback is due
    engine::Ref<engine::Scene> scene;
    std::function<void()> callback;
  };
  std::vector<ScheduledItem> m_Scheduled;  // in the order of their time, then of their scheduling
};

}  // namespace Corvane::Core
