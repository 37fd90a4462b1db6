#include "game/flow/events/OpenLiveEvents.h"
#include "game/gui/events/EventHeadGui.h"
#include "game/gui/events/EventLadderGui.h"
#include "game/gui/events/ToWRulesDialog.h"
#include "game/liveevents/TugOfWarManager.h"

namespace QV::Gui {

// The window of the tug of war: the player's points, and the rewards that more points bring.
class ToWProgressDialog : public GUIDialog {
 public:
  NEEDS(m_TugOfWarManager, m_Rules)
  void ShowFor(const Events::OpenTugOfWar&) { ShowDialog(); }
  void Initialize() override {
    m_Head->show(*m_TugOfWarManager);
    m_Left->Initialize([this] { return m_TugOfWarManager->secondsToEnd(); });
    m_Points->setText(NumberFormatting::Format(m_TugOfWarManager->currentPoints()));
    m_Ladder->show(*m_TugOfWarManager);
    m_TugOfWarManager->SetTowSeen();
  }
  void ConnectEvents() override {
    refreshOn<Events::LiveEventsChanged>();
    hear<Events::TowExpired>([this](auto&) { HideDialog(); });
  }
  void showRules() { m_Rules->ShowFor(*m_TugOfWarManager); }
  FIELDS(m_Head, m_Left, m_Points, m_Ladder)

 private:
  Ref<Meta::TugOfWarManager> m_TugOfWarManager;
  GUIReference<ToWRulesDialog> m_Rules;
  Ref<EventHeadGui> m_Head;
  Ref<TimeUpdater> m_Left;
  Ref<Label> m_Points;
  Ref<EventLadderGui> m_Ladder;
};
COMPONENT(ToWProgressDialog)
OPERATION(ToWProgressDialog, showRules)
OPENED_BY(ToWProgressDialog, Events::OpenTugOfWar)

}  // namespace QV::Gui
