#include "framework/gui/Window.h"
#include "game/flow/gameflow/GameFlowManager.h"

namespace QV::Gui {

// Play.
class MainScreenPlayButtonGui : public GUIElement {
 public:
  void Construct(GameFlowManager* gameFlow) { m_GameFlow = gameFlow; }
  void play() {
    if (m_GameFlow) m_GameFlow->StartSelectedGameMode();
  }

 private:
  Ref<GameFlowManager> m_GameFlow;
};
COMPONENT(MainScreenPlayButtonGui)
OPERATION(MainScreenPlayButtonGui, play)

}  // namespace QV::Gui
