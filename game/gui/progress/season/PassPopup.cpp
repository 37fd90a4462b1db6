#include "game/gui/widgets/PopupElementGui.h"
#include "game/progression/SeasonPassManager.h"

namespace QV::Gui {

// What was just earned leads on in the season's pass.
class PassPopup : public PopupElementGui {
 public:
  NEEDS(m_SeasonPassManager)
  void ShowFor(const Events::SeasonPassXpSeen&) {
    if (m_SeasonPassManager->isSeasonPassButtonUnlocked()) ShowPopup();
  }
  FIELDS()

 private:
  Ref<Meta::SeasonPassManager> m_SeasonPassManager;
};
COMPONENT(PassPopup)
OPENED_BY(PassPopup, Events::SeasonPassXpSeen)

}  // namespace QV::Gui
