#include "framework/gui/Window.h"
#include "game/gui/hud/screens/Hud.h"

namespace QV::Gui {

// The whole map. The match goes on meanwhile, and takes it away when it has something to tell.
class MinimapScreen : public GUIScreen {
 public:
  void OnBack() override {
    if (!isBusy()) menu().Get<Hud>()->ShowScreen();
  }
};
COMPONENT(MinimapScreen)

}  // namespace QV::Gui
