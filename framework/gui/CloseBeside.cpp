// The area around a dialog's window. A press on it does what the window's close button does, if there is one, because
// that button is hard to reach with a thumb.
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
    // The most seconds that one frame adds to m_Seen. The first frame may be long, because it builds the window, and
    // the player sees nothing until its end.
    constexpr float LONGEST = 0.1f;
    m_Seen += std::min(engine::Time::unscaledDelta(), LONGEST);
  }
  void onClick(const engine::Finger&) override {
    // Seconds. A press that comes sooner belongs to a double press on the button that opened the dialog, and is
    // ignored.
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
