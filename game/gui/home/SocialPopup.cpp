#include <map>

#include "game/flow/events/IBlockOfferDialog.h"
#include "game/flow/events/IGameFlow.h"
#include "game/flow/events/SocialEvents.h"
#include "game/flow/player/DatabasePlayerData.h"
#include "game/gui/widgets/PopupElementGui.h"
#include "game/social/FriendsManager.h"

namespace QV::Gui {

// Tells who invites the player to a party, and who joins or leaves the player's own. A leader who isn't on the main
// screen is also told which members are ready. No window opens by itself under the finger that accepts an invitation.
class SocialPopup : public PopupElementGui, public IBlockOfferDialog {
 public:
  NEEDS(m_GameFlowManager)
  void ShowFor(const Events::PartyInvited& invitation) {
    constexpr float SECONDS = 8;  // time to read the note, and to press its button
    const bool isBusy = m_GameFlowManager && (m_GameFlowManager->isInGameState() || !m_GameFlowManager->mayJoin());
    if (!isBusy) tell(invitation.playerName, "ID_InvitesYou", SECONDS, invitation.partyCode);
  }
  void ShowFor(const Events::GameStatusChangedEvent& party) {
    const bool isGuest = party.myInteamIndex != 0, isNewHere = isGuest && m_Members.empty();
    std::map<std::string, bool> members;
    std::string newcomer, ready;
    bool isBack = false;
    for (const auto& player : party.connectedPlayers) {
      if (player.name.empty()) continue;       // the player's data are still on their way
      m_Names[player.playerId] = player.name;  // also if he is offline: the popup names him when he leaves
      if (!player.isOnline) continue;
      const auto known = m_Members.find(player.playerId);
      if (known == m_Members.end()) {
        newcomer = player.name;
        isBack = player.isReturning;
      } else if (player.isReady && !known->second) ready = player.name;
      members[player.playerId] = player.isReady;
    }
    m_Members = std::move(members);
    // After a battle, the members are connected to their party again while they still see the result. The popup doesn't
    // announce that as joining.
    const bool isAtHome = !m_GameFlowManager || !m_GameFlowManager->isInGameState();
    if (!newcomer.empty() && !isNewHere && isAtHome) tell(newcomer, isBack ? "ID_IsBack" : "ID_JoinedYourParty");
    else if (!ready.empty() && !isGuest && !isOn("MainScreen")) tell(ready, "ID_IsReadyToPlay");
  }
  void ShowFor(const Events::TeamPlayerDisconenctedEvent& gone) {
    const auto name = m_Names.find(gone.playerId);
    if (!gone.wasSentAway && name != m_Names.end()) tell(name->second, "ID_LeftYourParty");
  }
  void Initialize() override {
    m_UpperText->setText(m_PlayerName);
    m_LowerText->setText(translated(m_What));
    m_Join->setActive(!m_PartyCode.empty());
    m_Icon->setSprite(m_PartyCode.empty() ? "account-multiple" : "account-plus");
  }
  void onFrame() override {
    // On the social screen, the popup stands over the title. At its usual place, it would hide the first friend.
    constexpr Vector2 OVER_TITLE{-380, 350};
    object().rect()->setAnchoredPosition(isOn("SocialScreen") ? OVER_TITLE : Vector2());
    PopupElementGui::onFrame();
  }
  void join() {
    HideOverlay();
    m_EventAggregator->Publish(Events::OpenJoinParty{m_PartyCode});
  }
  FIELDS(m_Icon, m_UpperText, m_LowerText, m_Join)

 protected:
  bool isOfScreen() const override { return false; }

 private:
  void tell(const std::string& playerName, const char* what, float seconds = 3, const std::string& partyCode = "") {
    m_PlayerName = playerName;
    m_What = what;
    m_PartyCode = partyCode;
    ShowPopup(seconds);
  }
  bool isOn(std::string_view screen) const {
    const GUIScreen* shown = m_GuiModule->newScreen;
    return shown && shown->object().name() == screen;
  }

  OptionalRef<IGameFlow> m_GameFlowManager;
  std::map<std::string, bool> m_Members;       // those who are online, by id, and whether they are ready
  std::map<std::string, std::string> m_Names;  // by id, also of members who have left
  std::string m_PlayerName, m_What;
  std::string m_PartyCode;  // of the party that invites the player; empty: the news is about his own party
  Ref<Image> m_Icon;
  Ref<Label> m_UpperText, m_LowerText;
  Ref<Object> m_Join;
};
COMPONENT(SocialPopup)
OPERATION(SocialPopup, join)
OPENED_BY(SocialPopup, Events::GameStatusChangedEvent)
OPENED_BY(SocialPopup, Events::PartyInvited)
OPENED_BY(SocialPopup, Events::TeamPlayerDisconenctedEvent)

}  // namespace QV::Gui
