#include "game/gui/widgets/PopupElementGui.h"
#include "game/gui/widgets/SpecialElementsOverlay.h"
#include "game/progression/SeasonPassManager.h"

namespace QV::Gui {

// Shows how far experience that was just earned leads in the season's pass.
class PassPopup : public PopupElementGui {
 public:
  NEEDS(m_SeasonPassManager, m_Elements)
  void ShowFor(const Events::SeasonPassXpSeen& seen) {
    if (!m_SeasonPassManager->isSeasonPassButtonUnlocked()) return;
    ShowPopup();
    if (seen.xp > 0) m_Elements->ShowFlyingIcon(*this, seen.from, *m_Level, seen.xp, FlyingIcon::Xp);
  }
  FIELDS(m_Level)

 private:
  Ref<Meta::SeasonPassManager> m_SeasonPassManager;
  GUIReference<SpecialElementsOverlay> m_Elements;
  Ref<Object> m_Level;
};
COMPONENT(PassPopup)
OPENED_BY(PassPopup, Events::SeasonPassXpSeen)

}  // namespace QV::Gui
