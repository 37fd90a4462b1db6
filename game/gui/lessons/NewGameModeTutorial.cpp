/*
 * Leads the player in two stages, which the ModeRevealed event divides: first from the main screen
 * to a new panel in the dialog, then, as a suggestion only, to the button of the mode he has
 * revealed.
 */
#include "game/gui/lessons/MenuTutorialBase.h"
#include "game/match/modes/ModeSlotsManager.h"

namespace QV::Gui {

// Shows where a new mode is revealed, and chosen.
class NewGameModeTutorial : public MenuTutorialBase {
 public:
  NEEDS(m_ModeSlotsManager)
  Meta::TutorialId tutorialId() const override { return Meta::TutorialId::NewGameMode; }
  void ConnectEvents() override {
    MenuTutorialBase::ConnectEvents();
    hear(Button::anyClicked(), [this](Button& pressed) { m_Pressed = pressed.object(); });
    hear(m_ModeSlotsManager->ModeRevealed, [this] {
      m_ModeRevealed = true;
      // The event doesn't say which mode it was, so the button pressed last is taken for it. Later
      // presses change m_Pressed, but not m_Mode.
      m_Mode = m_Pressed;
    });
  }

 protected:
  bool isLearned() const override { return m_ModeRevealed; }
  Way way() const override {
    // This way isn't empty even when its elements are, so the lesson ends in getLost(), after one
    // second without the button.
    if (m_ModeRevealed)
      return {{m_Mode && m_Mode->isActive() ? Elements{m_Mode} : Elements(), translated("ID_TutorialNewGameModeMsg3"),
               Leading::Suggest, "MODE_TOTORIAL_REVEALED"}};
    const Elements other = buttonAt("ModeSelectDialog/Panels/New/OtherThanChosen");
    return {{at("MainScreen/Mode"), translated("ID_TutorialNewGameModeMsg1")},
            {other.empty() ? buttonAt("ModeSelectDialog/Panels/New") : other, translated("ID_TutorialNewGameModeMsg2"),
             Leading::Frame, "MODE_TOTORIAL_DIALOG_SHOWN"}};
  }

 private:
  Ref<Meta::ModeSlotsManager> m_ModeSlotsManager;
  Ref<Object> m_Pressed, m_Mode;  // the button that was pressed last, and that of the new mode
  bool m_ModeRevealed = false;
};
COMPONENT(NewGameModeTutorial)

}  // namespace QV::Gui
