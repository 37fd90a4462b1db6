#include "engine/interface/TextField.h"
#include "framework/gui/Window.h"
#include "game/flow/gameflow/GameFlowManager.h"
#include "game/flow/player/PlayerManager.h"
#include "game/gui/widgets/MainScreenButtonBase.h"
#include "game/gui/widgets/SpecialElementsOverlay.h"
#include "game/match/modes/ModeSlotsManager.h"

namespace QV::Gui {

// Two ways into a party: a friend uses the player's code, or he a friend's. It goes when the party is there.
class InviteDialog : public GUIDialog {
 public:
  void Construct(GameFlowManager* gameFlow, Meta::PlayerManager& playerManager) {
    m_GameFlowManager = gameFlow;
    m_PlayerManager = playerManager;
  }
  void FirstInitialize() override {
    m_Input->changed.add(this, [this] { m_Join->setInteractable(canJoin()); });
  }
  void Initialize() override {
    m_Code->setText(code().empty() ? "…" : code());
    m_Share->setInteractable(!code().empty());
    if (m_Input->text().empty() && m_GameFlowManager) m_Input->setText(m_GameFlowManager->lastUsedTeamCode());
    m_Join->setInteractable(canJoin());
  }
  void ConnectEvents() override {
    Hear<Events::GameStatusChangedEvent>([this](auto& party) {
      if (party.state != Events::TeamCreatingState::NoTeam) HideDialog();
      else m_Join->setInteractable(canJoin());
    });
    if (m_PlayerManager->data.teamCode().empty()) (void)getCode();
  }
  void share() { Device::get().share(Text("ID_Share_Title"), Text("ID_InviteMyCode", code())); }
  Task<> DoJoin() {
    if (!canJoin()) co_return;
    std::string wanted = m_Input->text();
    std::erase_if(wanted, [](char c) { return std::isspace(uint8_t(c)); });  // as it was copied
    if (wanted == m_PlayerManager->data.teamCode())
      co_return m_EventAggregator->Publish(
          GenericDialogData::CreateDialog("ID_YourCode", "ID_YourCodeIsForFriends", "ID_Ok", nullptr));
    auto wait = Wait();
    bool isIn = co_await m_GameFlowManager->JoinTeamAsync(wanted);
    if (isIn) HideDialog();
  }
  FIELDS(m_Code, m_Share, m_Input, m_Join)

 private:
  // A friend's friend comes by the code of the party's leader.
  const std::string& code() const {
    using enum Events::TeamCreatingState;
    const auto state = m_GameFlowManager ? m_GameFlowManager->teamState() : NoTeam;
    const bool isGuest = state == MatchedWithLeader || state == IsReady;
    return isGuest ? m_GameFlowManager->lastUsedTeamCode() : m_PlayerManager->data.teamCode();
  }
  bool canJoin() const { return m_GameFlowManager && !m_GameFlowManager->isInParty() && !m_Input->text().empty(); }
  Task<> getCode() {
    co_await m_PlayerManager->GenerateTeamCodeAction();
    Initialize();
  }

  Ref<GameFlowManager> m_GameFlowManager;
  Ref<Meta::PlayerManager> m_PlayerManager;
  Ref<Label> m_Code;
  Ref<Button> m_Share, m_Join;
  Ref<TextField> m_Input;
};
COMPONENT(InviteDialog)
OPERATION(InviteDialog, share)
OPERATION(InviteDialog, DoJoin)

// Opens it, as long as there is room in the party and a mode for it.
class PartyUpButtonGui : public MainScreenButtonBase {
 public:
  void Construct(IParty* party, Meta::PlayerManager& playerManager, Meta::ModeSlotsManager& modes,
                 GUIReference<SpecialElementsOverlay> elements) {
    m_Party = party;
    m_PlayerManager = playerManager;
    m_ModeSlotsManager = modes;
    m_Elements = elements;
  }
  void ConnectEvents() override { (void)CheckForHint(); }
  bool isUnlocked() const override {
    constexpr int LAST_SEAT = 2;  // of the others'
    return m_Party && m_Party->inviteButtonEnabled() && !m_Party->GetTeamMate(LAST_SEAT);
  }

 private:
  // Once, as soon as friends can play what he has chosen.
  Task<> CheckForHint() {
    constexpr auto HINT = Meta::TutorialId::TooltipInvitePlayWithFriends;
    if (m_PlayerManager->data.IsTutorialCompleted(HINT) || !m_ModeSlotsManager->GetSelectedGameMode()->isPartyMode())
      co_return;
    co_await unscaledSeconds(0.3);  // by then all that is new has its place
    co_await until([this] { return m_GuiModule->visibleDialogs.empty(); });
    if (!isActive() || m_PlayerManager->data.IsTutorialCompleted(HINT)) co_return;
    m_Elements->ShowTooltip(object(), Text("ID_PlayWithFriendsTooltip"), {.isImportant = true});
    m_PlayerManager->data.CompleteTutorial(HINT);
  }

  Ref<IParty> m_Party;
  Ref<Meta::PlayerManager> m_PlayerManager;
  Ref<Meta::ModeSlotsManager> m_ModeSlotsManager;
  GUIReference<SpecialElementsOverlay> m_Elements;
};
COMPONENT(PartyUpButtonGui)

}  // namespace QV::Gui
