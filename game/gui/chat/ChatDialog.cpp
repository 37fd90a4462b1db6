#include "framework/presets/ColorPreset.h"
#include "game/flow/events/IGameFlow.h"
#include "game/flow/events/SocialEvents.h"
#include "game/flow/player/PlayerManager.h"
#include "game/gui/chat/ChatCoreGui.h"
#include "game/social/ChatSession.h"
#include "game/social/chat/ConnectionManager.h"
#include "game/social/clans/ClanManager.h"

namespace QV::Gui {

// A tab of the chat, for one channel. It is locked while the player has no such channel.
class ChatTabButton : public Component {
 public:
  void SetState(bool isSelected, bool isLocked) {
    constexpr float LOCKED_ALPHA = 0.35f, OTHER_ALPHA = 0.6f;
    m_Button->setInteractable(!isSelected && !isLocked);
    m_Lock->setActive(isLocked);
    m_Chosen->setActive(isSelected);
    m_Text->setAlpha(isSelected ? 1 : isLocked ? LOCKED_ALPHA : OTHER_ALPHA);
  }
  FIELDS(m_Button, m_Text, m_Chosen, m_Lock)

 private:
  Ref<Button> m_Button;
  Ref<Label> m_Text;
  Ref<Object> m_Chosen, m_Lock;
};
COMPONENT(ChatTabButton)

// The chat's window, with a tab each for the global channel, the party's and the clan's.
class ChatDialog : public GUIDialog {
 public:
  NEEDS(m_ClanManager, m_PlayerManager, m_GameFlowManager, m_ConnectionManager)
  void ShowFor(const Events::OpenChat& wish) {
    m_IsGlobalWanted = wish.isGlobal;
    ShowDialog();
  }
  void ConnectEvents() override {
    m_IsAlone = !isInParty() || m_GameFlowManager->isJoining();
    hear<Events::GameStatusChangedEvent>([this](auto&) { onPartyChanged(); });
    hear<ClanStateChanged>([this](const ClanStateChanged& clan) { follow(ShownChannel::Clan, clan.isInClan); });
    select(std::exchange(m_IsGlobalWanted, false) ? ShownChannel::Global : firstChannel());
    m_EventAggregator->Publish(ChatOpenStateChanged{true});
  }
  void DisconnectEvents() override { m_EventAggregator->Publish(ChatOpenStateChanged{false}); }
  void select(ShownChannel channel) {
    m_Selected = channel;
    showTabs();
    const bool isBanned = channel == ShownChannel::Global && m_PlayerManager->isChatBanned();
    m_ChatBannedPart->setActive(isBanned);
    m_ChatBannedText->setText(translated("ID_BANNEDFROMCHAT_DESC", translated("ID_Temporarily")));
    tint();
    m_ChatCoreGui->object().setActive(!isBanned);
    m_ChatCoreGui->SelectChannel(isBanned ? ShownChannel::None : channel);
  }
  FIELDS(m_ChatColoredOverlay, m_ChatCoreGui, m_GlobalChat, m_PartyChat, m_ClanChat, m_ChatBannedPart, m_ChatBannedText)

 private:
  bool isInParty() const { return m_GameFlowManager && m_GameFlowManager->isInParty(); }
  // The chat opens on the clan's channel if the player left it there, unless his party has news. Else it opens on the
  // party's channel, or without a party on the global one.
  ShownChannel firstChannel() const {
    const bool hasNews = isInParty() && m_ConnectionManager && m_ConnectionManager->partyChat->unseenMessages() > 0;
    if (m_Selected == ShownChannel::Clan && m_ClanManager->isInClan() && !hasNews) return ShownChannel::Clan;
    return isInParty() ? ShownChannel::Party : ShownChannel::Global;
  }
  // A player who has just been let into somebody else's party finds it at home. A host whose friend comes chats on.
  void onPartyChanged() {
    follow(ShownChannel::Party, isInParty());
    if (!isInParty()) m_IsAlone = true;
    else if (!m_GameFlowManager->isJoining() && std::exchange(m_IsAlone, false) &&
             m_GameFlowManager->inTeamIndex() != 0)
      HideDialog();
  }
  void follow(ShownChannel channel, bool isOpen) {
    if (m_Selected == channel && !isOpen) select(ShownChannel::Global);
    else showTabs();
  }
  void tint() {
    constexpr float ALPHA = 0.2f;
    const auto& colors = Graphic::ColorPreset::get();
    Color color = m_Selected == ShownChannel::Party ? colors.orangeBrown : colors.greenDarkClan;
    color.a = m_Selected == ShownChannel::Global ? 0 : ALPHA;
    m_ChatColoredOverlay->setColor(color);
  }
  void showTabs() {
    m_GlobalChat->SetState(m_Selected == ShownChannel::Global, false);
    m_PartyChat->SetState(m_Selected == ShownChannel::Party, !isInParty());
    m_ClanChat->SetState(m_Selected == ShownChannel::Clan, !m_ClanManager->isInClan());
  }

  Ref<Meta::ClanManager> m_ClanManager;
  Ref<Meta::PlayerManager> m_PlayerManager;
  OptionalRef<IGameFlow> m_GameFlowManager;
  OptionalRef<ConnectionManager> m_ConnectionManager;
  ShownChannel m_Selected = ShownChannel::Global;
  bool m_IsGlobalWanted = false;
  bool m_IsAlone = true;  // in no party, or not let in yet
  Ref<Image> m_ChatColoredOverlay;
  Ref<ChatCoreGui> m_ChatCoreGui;
  Ref<ChatTabButton> m_GlobalChat, m_PartyChat, m_ClanChat;
  Ref<Object> m_ChatBannedPart;
  Ref<Label> m_ChatBannedText;
};
COMPONENT(ChatDialog)
OPERATION(ChatDialog, select)
OPENED_BY(ChatDialog, Events::OpenChat)

}  // namespace QV::Gui
