#include <set>

#include "game/flow/events/PartyEvents.h"
#include "game/flow/player/DatabasePlayerData.h"
#include "game/gui/widgets/PopupElementGui.h"

namespace QV::Gui {

// Tells who has joined the player's party.
class SocialPopup : public PopupElementGui {
 public:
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
    if (newcomer.empty() || isGuest) return;
    m_PlayerName = newcomer;
    ShowPopup(SECONDS);
  }
  void Initialize() override {
    m_UpperText->setText(m_PlayerName);
    m_LowerText->setText(Text("ID_JoinedYourParty"));
  }
  FIELDS(m_UpperText, m_LowerText)

 private:
  std::set<std::string> m_Members;
  std::string m_PlayerName;
  Ref<Label> m_UpperText, m_LowerText;
};
COMPONENT(SocialPopup)
OPENED_BY(SocialPopup, Events::GameStatusChangedEvent)

}  // namespace QV::Gui
