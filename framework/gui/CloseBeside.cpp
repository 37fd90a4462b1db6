// The area around a dialog's window. A press on it does what the window's close button does, if there is one, because
// that button is hard to reach with a thumb.
#include <limits>

#include "engine/core/ComponentClass.h"
#include "engine/core/Device.h"
#include "engine/core/Time.h"
#include "engine/interface/Button.h"
#include "framework/gui/GUIMenu.h"

namespace Corvane::Core {

class CloseBeside : public engine::Component, public engine::PressTarget {
 public:
  void onEnabled() override { start(see()); }
  void onClick(const engine::Finger& finger) override {
    // Seconds. A press that comes sooner belongs to a double press on the button that opened the dialog, and is
    // ignored. So is one of many quick ones that began before the player could notice the dialog.
    constexpr double PRESSED_TWICE = 0.75;
    if (engine::Time::unscaledNow() < m_Shown + PRESSED_TWICE) return;
    if (finger.tapsSince < m_Shown + GUIMenu::TO_NOTICE) return;
    constexpr float SCROLLS = 0.25f;  // inches; a finger that moves farther wants to scroll what fills the window
    if ((finger.position - finger.start).length() > SCROLLS * engine::Screen::get().dpi) return;
    const auto* dialog = object().above<GUIDialog>();
    const engine::Object* cross = object().parent()->find("Window/Close", engine::Search::ActiveOnly);
    if (cross && dialog && dialog->closesBeside() && !dialog->isBusy()) cross->get<engine::Button>()->click();
  }

 private:
  engine::Routine see() {
    m_Shown = std::numeric_limits<double>::infinity();
    co_await engine::endOfFrame();  // the first picture may take long, because it builds the window
    co_await engine::nextFrame();
    m_Shown = engine::Time::unscaledNow();
  }
  double m_Shown = 0;  // when the first picture was there, in real time
};
COMPONENT(CloseBeside)

}  // namespace Corvane::Core
