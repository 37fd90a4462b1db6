#pragma once
#include <deque>

#include "framework/modules/BaseModule.h"

namespace engine {
class Button;
}

namespace Corvane::Core {

// Remembers which buttons the player has pressed. The log names each of them with its window; GetHistory() returns the
// latest.
class GUIEventTrackingModule : public BaseModule {
 public:
  void Init(ModuleManager& moduleManager) override;
  std::string GetHistory() const;  // one line for each press, the oldest first
  void ClearHistory() { m_Clicks.clear(); }

 private:
  struct ClickInfo {
    std::string buttonName, guiName;
  };
  void TrackButtonClick(const engine::Button& button);
  std::deque<ClickInfo> m_Clicks;
};

}  // namespace Corvane::Core
