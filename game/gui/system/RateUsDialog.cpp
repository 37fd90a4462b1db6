#include "framework/gui/WindowKit.h"
#include "game/gui/widgets/HeroBustGui.h"
#include "game/heroes/LegendsManager.h"
#include "game/rating/RateUsManager.h"

namespace QV::Gui {

// The player's hero asks him whether he likes the game. If he does, he is led to the store.
class RateUsDialog : public GUIDialog {
 public:
  using RateRestult = Meta::RateUsManager::RateRestult;
  NEEDS(m_RateUsManager, m_LegendsManager)
  void ShowFor(const Events::OpenRateUs&) { ShowDialog(); }
  void Initialize() override { m_Who->show(m_LegendsManager->selected->skinName()); }
  void OnBack() override { answer(0); }

  void answer(int result) {
    if (!std::exchange(m_IsAsking, false)) return;
    m_RateUsManager->DoRateUsDialogResult(RateRestult(result));
    HideDialog();
  }
  void ConnectEvents() override { m_IsAsking = true; }
  FIELDS(m_Who)

 private:
  Ref<Meta::RateUsManager> m_RateUsManager;
  Ref<Meta::LegendsManager> m_LegendsManager;
  Ref<HeroBustGui> m_Who;
  bool m_IsAsking = false;  // false after the first press, so that a second one has no effect
};
COMPONENT(RateUsDialog)
OPERATION(RateUsDialog, answer)
OPENED_BY(RateUsDialog, Events::OpenRateUs)

}  // namespace QV::Gui
