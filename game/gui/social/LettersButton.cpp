#include "game/flow/events/HomeEvents.h"
#include "game/gui/widgets/NumberBadgeGui.h"
#include "game/social/InboxManager.h"

namespace QV::Gui {

// The main screen's button that opens the letters. It counts those that are unread or hold a reward.
class LettersButton : public GUIElement {
 public:
  NEEDS(m_InboxManager)
  void Initialize() override {
    m_Letters->setActive(m_InboxManager->isInboxUnlocked());
    m_News->Set(m_InboxManager->unreadMessagesOrRewardsAmountSlow());
  }
  void ConnectEvents() override { refreshOn<Events::InboxChangedEvent, Events::MainScreenButtonsChanged>(); }
  FIELDS(m_Letters, m_News)

 private:
  Ref<Meta::InboxManager> m_InboxManager;
  Ref<Object> m_Letters;
  Ref<NumberBadgeGui> m_News;
};
COMPONENT(LettersButton)

}  // namespace QV::Gui
