// The ground around a dialog's window. A press on it does what the window's close button does, if there is one, because
// a small thumb doesn't reach that button.
#include <algorithm>

#include "engine/core/ComponentClass.h"
#include "engine/core/Time.h"
#include "engine/interface/Button.h"
#include "framework/gui/GUIWindow.h"

namespace Corvane::Core {

class CloseBeside : public engine::Component, public engine::PressTarget {
 public:
  void onEnabled() override { m_Seen = 0; }
  void onFrame() override {
    constexpr float LONGEST = 0.1f;  // seconds; a window's first frame may take longer, and nobody has seen it yet
    m_Seen += std::min(engine::Time::unscaledDelta(), LONGEST);
  }
  void onClick(const engine::Finger&) override {
    // Seconds. An earlier press was the second half of a double press on what opened the dialog.
    constexpr float PRESSED_TWICE = 0.75f;
    if (m_Seen < PRESSED_TWICE) return;
    const auto* dialog = object().above<GUIWindow>();
    const engine::Object* cross = object().parent()->find("Window/Close", engine::Search::ActiveOnly);
    if (cross && dialog && !dialog->isBusy()) cross->get<engine::Button>()->click();
  }

 private:
  float m_Seen = 0;  // seconds
};
COMPONENT(CloseBeside)

}  // namespace Corvane::Core
