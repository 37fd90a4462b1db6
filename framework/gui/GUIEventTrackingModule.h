#pragma once
#include <deque>

#include "framework/modules/BaseModule.h"

namespace engine {
class Button;
}

namespace Corvane::Core {

// What the player has pressed: the log names each button and its window, and the latest can be asked for.
class GUIEventTrackingModule : public BaseModule {
 public:
  void Init(ModuleManager& moduleManager) override;
  std::string GetHistory() const;  // a line for each, the oldest first
  void ClearHistory() { m_Clicks.clear(); }

 private:
  struct ClickInfo {
    std::string buttonName, guiName;
  };
  void TrackButtonClick(const engine::Button& button);
  std::deque<ClickInfo> m_Clicks;
};

}  // namespace Corvane::Core
