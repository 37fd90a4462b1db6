// The ground around a dialog's window. A press on it does what the cross does, where there is one: a small thumb
// doesn't reach that.
#include "engine/core/ComponentClass.h"
#include "engine/interface/Button.h"
#include "framework/gui/GUIWindow.h"

namespace Corvane::Core {

class CloseBeside : public engine::Component, public engine::PressTarget {
 public:
  void onClick(const engine::Finger&) override {
    const auto* dialog = object().above<GUIWindow>();
    const engine::Object* cross = object().parent()->find("Window/Close", engine::Search::ActiveOnly);
    if (cross && dialog && !dialog->isBusy()) cross->get<engine::Button>()->click();
  }
};
COMPONENT(CloseBeside)

}  // namespace Corvane::Core
