#include <sstream>

#include "engine/interface/TextField.h"
#include "framework/gui/WindowKit.h"
#include "game/flow/events/SocialEvents.h"
#include "game/flow/gameflow/GameFlowManager.h"
#include "game/flow/player/PlayerManager.h"

namespace QV::Gui {

// Joins a friend's party by its code, which the friend has told the player or sent with an invitation.
class JoinEnterCodeDialog : public GUIDialog {
 public:
  void Construct(GameFlowManager* gameFlow, Meta::PlayerManager& playerManager) {
    m_GameFlowManager = gameFlow;
    m_PlayerManager = playerManager;
  }
  void ShowFor(const Events::OpenJoinParty& party) {
    if (!party.code.empty()) m_Input->setText(m_Offered = party.code);
    m_IsInvited = !party.code.empty();
    if (isActive()) joinIfInvited();
    else ShowDialog();
  }
  void FirstInitialize() override {
    m_Input->changed.add(this, [this] { showJoin(); });
    m_Input->submitted.add(this, [this] { m_Join->click(); });
    m_Input->selected.add(this, [this] {
      if (m_Input->text() == m_Offered) m_Input->setText("");
    });
  }
  void Initialize() override {
    if (m_Input->text().empty() && m_GameFlowManager) m_Input->setText(m_GameFlowManager->lastUsedTeamCode());
    m_Offered = m_Input->text();
    const std::string& own = m_PlayerManager->data.teamCode();
    m_YourCode->setText(own.empty() ? "" : translated("ID_SendThemYourCodeX", "<uppercase>" + own + "</uppercase>"));
    showJoin();
  }
  void ConnectEvents() override {
    hear<Events::GameStatusChangedEvent>([this](auto& party) {
      // The player may join another party while his leader is away. He also counts as in a party if others have joined
      // his own.
      const bool mayJoin = m_GameFlowManager && m_GameFlowManager->mayJoin();
      const bool isIn = party.state != Events::TeamCreatingState::NoTeam && !mayJoin;
      if (isIn && !m_IsWaitingForServer) HideDialog();
      else showJoin();
    });
    joinIfInvited();
  }
  void OnBack() override {
    if (!m_IsWaitingForServer) HideDialog();
  }
  void close() override { HideDialog(); }
  Task<> DoJoin() {
    std::string wanted;
    for (std::istringstream words(m_Input->text()); words >> wanted;) continue;  // a copied message ends with the code
    for (char& letter : wanted)
      letter = char(std::tolower(static_cast<unsigned char>(letter)));  // codes are stored in small letters
    if (wanted == m_PlayerManager->data.teamCode())
      co_return m_EventAggregator->Publish(
          GenericDialogData::CreateDialog("ID_YourCode", "ID_YourCodeIsForFriends", "ID_Ok", nullptr));
    m_IsWaitingForServer = true;
    showJoin();
    const bool isIn = co_await m_GameFlowManager->JoinTeamAsync(wanted);
    m_IsWaitingForServer = false;
    if (!isActive()) co_return;  // the dialog was closed
    if (isIn) co_return HideDialog();
    showJoin();
    joinIfInvited();
  }
  FIELDS(m_Input, m_Join, m_YourCode)

 private:
  void joinIfInvited() {  // joins the party that invited the player, unless he is still joining another
    if (!m_IsInvited || !canJoin()) return;
    m_IsInvited = false;
    (void)DoJoin();
  }
  bool canJoin() const {
    return !m_IsWaitingForServer && m_GameFlowManager && m_GameFlowManager->mayJoin() && !m_Input->text().empty();
  }
  void showJoin() {
    m_Join->setInteractable(canJoin());
    m_Join->get<Label>()->setText(translated(m_IsWaitingForServer ? "ID_Loading" : "ID_Join"));
  }

  std::string m_Offered;  // the code that the field held before the player touched it: another one replaces it
  bool m_IsInvited = false;
  bool m_IsWaitingForServer = false;  // until the server has answered, even if the dialog closes before
  Ref<GameFlowManager> m_GameFlowManager;
  Ref<Meta::PlayerManager> m_PlayerManager;
  Ref<TextField> m_Input;
  Ref<Button> m_Join;
  Ref<Label> m_YourCode;
};
COMPONENT(JoinEnterCodeDialog)
OPERATION(JoinEnterCodeDialog, DoJoin)
OPENED_BY(JoinEnterCodeDialog, Events::OpenJoinParty)

}  // namespace QV::Gui
