#include <set>

#include "game/flow/events/IGameFlow.h"
#include "game/flow/events/SocialEvents.h"
#include "game/flow/player/DatabasePlayerData.h"
#include "game/gui/widgets/PopupElementGui.h"
#include "game/social/FriendsManager.h"

namespace QV::Gui {

// Tells who invites the player to his party, and who has joined the player's own.
class SocialPopup : public PopupElementGui {
 public:
  void Construct(IGameFlow* gameFlow) { m_GameFlowManager = gameFlow; }
  void ShowFor(const Events::PartyInvited& invitation) {
    constexpr float SECONDS = 8;  // to read it, and to press its button
    const bool isBusy = m_GameFlowManager && (m_GameFlowManager->isInGameState() || m_GameFlowManager->isInParty());
    if (!isBusy) showFor(invitation.playerName, invitation.partyCode, SECONDS);
  }
  void ShowFor(const Events::GameStatusChangedEvent& party) {
    constexpr float SECONDS = 3;
    const bool isGuest = party.myInteamIndex != 0 && m_Members.empty();  // he has just joined theirs
    std::set<std::string> members;
    std::string newcomer;
    for (const auto& player : party.connectedPlayers) {
      if (player.name.empty() || !player.isOnline) continue;  // his card is still on its way, or he himself
      members.insert(player.playerId);
      if (!m_Members.contains(player.playerId)) newcomer = player.name;
    }
    m_Members = std::move(members);
    if (!newcomer.empty() && !isGuest) showFor(newcomer, "", SECONDS);
  }
  void Initialize() override {
    m_UpperText->setText(m_PlayerName);
    m_LowerText->setText(Text(m_PartyCode.empty() ? "ID_JoinedYourParty" : "ID_InvitesYou"));
    m_Join->setActive(!m_PartyCode.empty());
  }
  void join() {
    HideOverlay();
    m_EventAggregator->Publish(Events::OpenJoinParty{m_PartyCode});
  }
  FIELDS(m_UpperText, m_LowerText, m_Join)

 protected:
  bool isOfScreen() const override { return false; }

 private:
  void showFor(const std::string& playerName, const std::string& partyCode, float seconds) {
    m_PlayerName = playerName;
    m_PartyCode = partyCode;
    ShowPopup(seconds);
  }

  IGameFlow* m_GameFlowManager = nullptr;
  std::set<std::string> m_Members;
  std::string m_PlayerName;
  std::string m_PartyCode;  // that he is invited with; none: somebody has joined
  Ref<Label> m_UpperText, m_LowerText;
  Ref<Object> m_Join;
};
COMPONENT(SocialPopup)
OPERATION(SocialPopup, join)
OPENED_BY(SocialPopup, Events::GameStatusChangedEvent)
OPENED_BY(SocialPopup, Events::PartyInvited)

}  // namespace QV::Gui
