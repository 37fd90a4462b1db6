#include "engine/core/Device.h"
#include "framework/gui/WindowKit.h"
#include "game/flow/events/SocialEvents.h"
#include "game/flow/gameflow/GameFlowManager.h"
#include "game/flow/player/PlayerManager.h"
#include "game/gui/widgets/MainScreenButtonBase.h"
#include "game/gui/widgets/NumberBadgeGui.h"
#include "game/gui/widgets/SpecialElementsOverlay.h"
#include "game/match/modes/ModeSlotsManager.h"
#include "game/social/FriendsManager.h"
#include "game/social/InboxManager.h"
#include "game/social/chat/ConnectionManager.h"

namespace QV::Gui {

// The ways into a party: friends use the player's code, he invites them, or he uses their code. The dialog closes as
// soon as he is in a party.
class InviteDialog : public GUIDialog {
 public:
  NEEDS(m_GameFlowManager, m_PlayerManager, m_FriendsManager, m_InboxManager, m_ConnectionManager, m_Elements)
  void Initialize() override {
    m_Code->setText(code().empty() ? "…" : code());
    m_Share->setInteractable(!code().empty());
    m_ShareInChat->object().setActive(m_ConnectionManager && m_InboxManager->isInboxUnlocked());
    m_ShareInChat->setInteractable(canChatShare());
    const bool mayJoin = m_GameFlowManager && m_GameFlowManager->mayJoin();
    m_EnterCode->setInteractable(mayJoin);
    const bool isGuest = m_GameFlowManager && m_GameFlowManager->inTeamIndex() != 0;
    // A guest can invite friends only to a new party, so he must be free to leave the present one: mayJoin.
    m_Friends->setInteractable(!isGuest || mayJoin);
    showOnline();
  }
  void ConnectEvents() override {
    hear<Events::GameStatusChangedEvent>([this](auto& party) {
      // If the leader is away, the player may join another party, so the dialog stays open.
      const bool mayJoin = m_GameFlowManager && m_GameFlowManager->mayJoin();
      if (party.state != Events::TeamCreatingState::NoTeam && !mayJoin) HideDialog();
      else Initialize();
    });
    hear<Events::FriendsChanged>([this](auto&) { showOnline(); });
    (void)getCode();  // asked for even if the player has a code, as it tells the server that he is in the menu
    (void)m_FriendsManager->DoRefresh(true, false);
  }
  void share() {  // Device::share() returns true if it has copied the text to the clipboard
    if (Device::get().share(translated("ID_Share_Title"), translated("ID_InviteMyCode", shownCode())))
      m_Elements->ShowTooltip(m_Share->object(), translated("ID_Copied"));
  }
  void shareInChat() {
    if (m_GameFlowManager && m_GameFlowManager->tellIfFull()) return;
    const bool isSent = m_ConnectionManager->globalChat->SendMessageWithCustomData(
        translated("ID_InviteMyCode", shownCode()), {{"partycode", code()}});
    if (isSent) m_LastShareTime = Time::now();
    HideDialog();
    m_EventAggregator->Publish(Events::OpenChat{.isGlobal = true});
  }
  void inviteFriends() {
    HideDialog();
    m_EventAggregator->Publish(Events::OpenSocial{Events::SocialTab::Friends});
  }
  void enterCode() { m_EventAggregator->Publish(Events::OpenJoinParty{}); }
  FIELDS(m_Code, m_Share, m_ShareInChat, m_Friends, m_EnterCode, m_Online)

 private:
  // While the player is a guest in a party, his friends join by the leader's code, as long as the leader is there.
  const std::string& code() const {
    const bool isGuest = m_GameFlowManager && m_GameFlowManager->inTeamIndex() != 0 && !m_GameFlowManager->isFree();
    return isGuest ? m_GameFlowManager->lastUsedTeamCode() : m_PlayerManager->data.teamCode();
  }
  // The code in capitals, as the window shows it.
  std::string shownCode() const {
    std::string shown = code();
    for (char& letter : shown) letter = char(std::toupper(static_cast<unsigned char>(letter)));
    return shown;
  }
  // Whether the code can be sent to the global chat. Only the player's own code can, not that of his party's leader,
  // and only once in a while, as everybody reads that chat.
  bool canChatShare() const {
    constexpr double PAUSE = 600;  // seconds
    return !code().empty() && code() == m_PlayerManager->data.teamCode() && Time::now() > m_LastShareTime + PAUSE;
  }
  void showOnline() {
    const int online = m_FriendsManager->onlineFriendsCount();
    m_Online->setText(translated("ID_XOnline", online < 0 ? "–" : NumberFormatting::Format(online)));
  }
  Task<> getCode() {
    co_await m_PlayerManager->GenerateTeamCodeAction();
    Initialize();
  }

  OptionalRef<GameFlowManager> m_GameFlowManager;
  Ref<Meta::PlayerManager> m_PlayerManager;
  Ref<Meta::FriendsManager> m_FriendsManager;
  Ref<Meta::InboxManager> m_InboxManager;
  OptionalRef<ConnectionManager> m_ConnectionManager;
  GUIReference<SpecialElementsOverlay> m_Elements;
  double m_LastShareTime = -1e9;
  Ref<Label> m_Code, m_Online;
  Ref<Button> m_Share, m_ShareInChat, m_Friends, m_EnterCode;
};
COMPONENT(InviteDialog)
OPERATION(InviteDialog, share)
OPERATION(InviteDialog, shareInChat)
OPERATION(InviteDialog, inviteFriends)
OPERATION(InviteDialog, enterCode)

// The button that opens the dialog. It is shown while the party has a free seat and there is a mode for parties. Its
// number counts friends who invite the player.
class PartyUpButtonGui : public MainScreenButtonBase {
 public:
  NEEDS(m_Party, m_PlayerManager, m_ModeSlotsManager, m_FriendsManager, m_Elements)
  void Initialize() override {
    const bool hasFriends = IParty::hasTeamMates(m_Party.get());
    m_Invitations->Set(hasFriends ? 0 : int(m_FriendsManager->GetPartyInvitingFriends().size()));
    if (hasFriends) m_Elements->TryHideTooltip(HINT);
  }
  void ConnectEvents() override {
    refreshOn<Events::PartyInvitesChanged, Events::GameStatusChangedEvent>();
    (void)CheckForHint();
  }
  bool isUnlocked() const override {
    constexpr int LAST_SEAT = 2;  // the index of the last team mate for whom a party has room
    return m_Party && m_Party->inviteButtonEnabled() && !m_Party->GetTeamMate(LAST_SEAT);
  }
  FIELDS(m_Invitations)

 private:
  static constexpr const char* HINT = "PlayWithFriends";
  // Shows a hint once, as soon as the player has chosen a mode that friends can play with him.
  Task<> CheckForHint() {
    constexpr auto KNOWN = Meta::TutorialId::TooltipInvitePlayWithFriends;
    if (IParty::hasTeamMates(m_Party.get()) || m_PlayerManager->data.IsTutorialCompleted(KNOWN) ||
        !m_ModeSlotsManager->GetSelectedGameMode()->isForFriends())
      co_return;
    co_await unscaledSeconds(0.3);  // until new buttons have moved to their places
    co_await until([this] { return m_GuiModule->visibleDialogs.empty(); });
    if (!isActive() || m_PlayerManager->data.IsTutorialCompleted(KNOWN)) co_return;
    m_Elements->ShowTooltip(object(), translated("ID_PlayWithFriendsTooltip"), {.isImportant = true, .id = HINT});
    m_PlayerManager->data.completeTutorial(KNOWN);
  }

  OptionalRef<IParty> m_Party;
  Ref<Meta::PlayerManager> m_PlayerManager;
  Ref<Meta::ModeSlotsManager> m_ModeSlotsManager;
  Ref<Meta::FriendsManager> m_FriendsManager;
  GUIReference<SpecialElementsOverlay> m_Elements;
  Ref<NumberBadgeGui> m_Invitations;
};
COMPONENT(PartyUpButtonGui)

}  // namespace QV::Gui
