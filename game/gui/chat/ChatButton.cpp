#include "game/flow/events/IGameFlow.h"
#include "game/gui/widgets/NumberBadgeGui.h"
#include "game/social/InboxManager.h"
#include "game/social/chat/ConnectionManager.h"

namespace QV::Gui {

// The main screen's button for the chat. Its number counts the new messages of the party's channel or, without a party,
// of the global one. In a party the button is golden.
class ChatButton : public GUIElement {
 public:
  NEEDS(m_InboxManager, m_ConnectionManager, m_GameFlowManager)
  void Initialize() override {
    const bool isInParty = m_GameFlowManager && m_GameFlowManager->isInParty(),
               isOpen = m_ConnectionManager && (isInParty || m_InboxManager->isInboxUnlocked());
    m_Chat->object().setActive(isOpen);
    if (!isOpen) return;
    m_Chat->setColor(isInParty ? *paletteColor("action") : m_Color);
    m_Icon->setColor(*paletteColor(isInParty ? "ink" : "white"));
    m_News->Set(isInParty ? m_ConnectionManager->partyChat->unseenMessages()
                          : m_ConnectionManager->globalChat->unseenMessages());
  }
  void FirstInitialize() override { m_Color = m_Chat->color(); }
  void ConnectEvents() override {
    if (m_ConnectionManager) hear(m_ConnectionManager->OnSeenChanged, [this] { Initialize(); });
    refreshOn<Events::MainScreenButtonsChanged>();
  }
  FIELDS(m_Chat, m_Icon, m_News)

 private:
  Ref<Meta::InboxManager> m_InboxManager;
  OptionalRef<ConnectionManager> m_ConnectionManager;
  OptionalRef<IGameFlow> m_GameFlowManager;
  Color m_Color;  // the button's colour outside a party
  Ref<Image> m_Chat, m_Icon;
  Ref<NumberBadgeGui> m_News;
};
COMPONENT(ChatButton)

}  // namespace QV::Gui
