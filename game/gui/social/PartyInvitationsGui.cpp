#include "game/flow/events/PartyEvents.h"
#include "game/gui/social/FriendRecordGui.h"

namespace QV::Gui::Social {

// Friends who invite the player to their parties. A window's template adds the list by the following line, which makes
// an object named Invitations from party-invitations.template: `Invitations party-invitations`
class PartyInvitationsGui : public GUIElement {
 public:
  NEEDS(m_FriendsManager)
  void Initialize() override {
    const std::vector<Meta::FriendPartyInviteData> invitations = m_FriendsManager->GetPartyInvitingFriends();
    m_Invitations->show<FriendRecordGui>(invitations);
    m_None->setActive(invitations.empty());
  }
  void ConnectEvents() override { refreshOn<Events::PartyInvitesChanged, Events::GameStatusChangedEvent>(); }
  FIELDS(m_Invitations, m_None)

 private:
  Ref<Meta::FriendsManager> m_FriendsManager;
  Ref<RowList> m_Invitations;
  Ref<Object> m_None;
};
COMPONENT(PartyInvitationsGui)

}  // namespace QV::Gui::Social
