#include "framework/gui/WindowKit.h"
#include "game/match/modes/ModeSlotsManager.h"

namespace QV::Gui {

// Asks a new player what he likes better: hunting monsters, or beating other players. His first battles are of that
// kind.
class StyleChoiceScreen : public GUIScreen {
 public:
  NEEDS(m_ModeSlotsManager)
  void Initialize() override { start(menu().untilSeen()); }
  void choosePvE() { (void)choose(false); }
  void choosePvP() { (void)choose(true); }

 private:
  Task<> choose(bool pvp) {
    auto wait = Wait();
    co_await m_ModeSlotsManager->SetStartStyle(pvp);
  }
  Ref<Meta::ModeSlotsManager> m_ModeSlotsManager;
};
COMPONENT(StyleChoiceScreen)
OPERATION(StyleChoiceScreen, choosePvE)
OPERATION(StyleChoiceScreen, choosePvP)

}  // namespace QV::Gui
