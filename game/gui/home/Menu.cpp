// The menu's scene: what happens when the player comes home.
#include "framework/gui/Window.h"
#include "game/flow/events/FlowEvents.h"

namespace QV::Gui {

class Menu : public GUIMenu {
 public:
  void onStarted() override {
    GUIMenu::onStarted();
    m_EventAggregator->Publish(Events::LoadingFinished{});
    Open("MainScreen");
    m_EventAggregator->Publish(Events::GameFlowEnterMenu{});
  }
  void onDestroyed() override { m_EventAggregator->Publish(Events::GameFlowLeaveMenu{}); }
};
COMPONENT(Menu)

}  // namespace QV::Gui
