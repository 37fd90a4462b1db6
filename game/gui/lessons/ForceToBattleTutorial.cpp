/*
 * Points at the main screen's Play button until a battle starts to load. The event sets a flag,
 * which both marks the lesson as learned and empties its way.
 */
#include "game/flow/events/FlowEvents.h"
#include "game/gui/lessons/MenuTutorialBase.h"
#include "game/match/builders/GameModeSetting.h"
#include "game/match/modes/ModeSlotsManager.h"

namespace QV::Gui {

// Leads a newcomer on into his next battle. Unlike other lessons it comes several times: the tables say when.
class ForceToBattleTutorial : public MenuTutorialBase {
 public:
  NEEDS(m_ModeSlotsManager)
  Meta::TutorialId tutorialId() const override { return Meta::TutorialId::ForceToBattle; }
  void ConnectEvents() override {
    MenuTutorialBase::ConnectEvents();
    hear<Events::StartLoading>([this](auto&) { m_StartedLoading = true; });
  }

 protected:
  // The flag belongs to this object and starts as false, so a newly made lesson is unlearned
  // again, whatever happened in earlier ones.
  bool isLearned() const override { return m_StartedLoading; }
  Way way() const override {
    if (m_StartedLoading) return {};
    const bool isPvp = m_ModeSlotsManager->GetSelectedGameMode()->isPvp();
    // The player's data is asked first: while forceIntoBattle() is false, the text is about the
    // first battle, whichever mode is selected.
    return {{at("MainScreen/Play"), translated(!m_PlayerManager->data.forceIntoBattle() ? "ID_TimeForFirstBattle"
                                               : isPvp ? "ID_TutorialForceToBattleWipeout"
                                                       : "ID_TutorialForceToBattleRaid")}};
  }

 private:
  Ref<Meta::ModeSlotsManager> m_ModeSlotsManager;
  bool m_StartedLoading = false;
};
COMPONENT(ForceToBattleTutorial)

}  // namespace QV::Gui
