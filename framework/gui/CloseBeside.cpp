// The ground around a dialog's window. A press on it does what the cross does, where there is one: a small thumb
// doesn't reach that.
#include "engine/core/ComponentClass.h"
#include "engine/core/Time.h"
#include "engine/interface/Button.h"
#include "framework/gui/GUIWindow.h"

namespace Corvane::Core {

class CloseBeside : public engine::Component, public engine::PressTarget {
 public:
  void onEnabled() override { m_SeenSince = engine::Time::unscaledNow(); }
  void onClick(const engine::Finger&) override {
    constexpr double PRESSED_TWICE = 0.5;  // seconds: the second press was meant for what opened the dialog
    if (engine::Time::unscaledNow() < m_SeenSince + PRESSED_TWICE) return;
    const auto* dialog = object().above<GUIWindow>();
    const engine::Object* cross = object().parent()->find("Window/Close", engine::Search::ActiveOnly);
    if (cross && dialog && !dialog->isBusy()) cross->get<engine::Button>()->click();
  }

 private:
  double m_SeenSince = 0;
};
COMPONENT(CloseBeside)

}  // namespace Corvane::Core
