#include "framework/gui/Window.h"
#include "game/progression/SeasonPassManager.h"

namespace QV::Gui {

// How far the player has come in the season's pass: `Pass pass-head`
class PassHead : public GUIElement {
 public:
  void Construct(Meta::SeasonPassManager& pass) { m_SeasonPassManager = pass; }
  void Initialize() override {
    m_Level->setText(NumberFormatting::Format(m_SeasonPassManager->currentTierClamped()));
    m_Way->setAmount(m_SeasonPassManager->xpProgressToNextTier());
    m_Counted->setText(m_SeasonPassManager->xpProgressText() + " XP");
  }
  void ConnectEvents() override { RefreshOn<Events::SeasonPassXpUpdated>(); }
  FIELDS(m_Level, m_Way, m_Counted)

 private:
  Ref<Meta::SeasonPassManager> m_SeasonPassManager;
  Ref<Label> m_Level, m_Counted;
  Ref<Bar> m_Way;
};
COMPONENT(PassHead)

}  // namespace QV::Gui
