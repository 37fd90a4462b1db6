/*
 * Sends the requests for messages and friends and hands their replies to the inbox, friends and
 * clans services. A reply's messages come first: those that only tell the game something are
 * deleted and passed to the service they concern. The lists of friends and requests follow,
 * through a helper that both actions share.
 */
#include "game/requests/SocialRequests.h"

#include "engine/core/Log.h"
#include "game/requests/RewardRecord.h"

namespace QV::Server {

JSON_RECORD(GetAllMessagesResult)
JSON_RECORD(PlayerProfileResult)
JSON_RECORD(CreateClanResultObject)
JSON_RECORD(ClanPlayerDataResult)
JSON_RECORD(FullClanResult)
JSON_RECORD(JoinRequestResult)
JSON_RECORD(LeaderboardServerResult)

static void loadFriends(IFriends& friends, const FriendsServerResponce& reply) {
  // The two lists are asked for separately, so a missing one leaves what the service already has.
  if (reply.friends) friends.LoadFriends(reply.friends);
  if (reply.friendRequest) friends.LoadRequests(reply.friendRequest);
}

GetAllMessagesAction::GetAllMessagesAction(IInbox& inbox, IFriends& friends, IClans& clans, bool wantsFriends,
                                           bool wantsRequests)
    : ServerActionOf("getallmessages"), m_Inbox(inbox), m_Friends(friends), m_Clans(clans) {
  postData.setIf(wantsFriends, "friendList", 1).setIf(wantsRequests, "friendRequests", 1);
}

void GetAllMessagesAction::OnSuccess() {
  engine::logInfo("#Server# the inbox has come");
  if (serverResult->inbox)
    for (const DatabaseMessage& message : serverResult->inbox->messages) consume(message);
  loadFriends(*m_Friends, *serverResult);
  if (serverResult->clanRequests) m_Clans->LoadJoinRequests(serverResult->clanRequests);
  // Without a time in the reply this passes on the field's default, 0.
  m_Clans->setNextWarCheck(serverResult->nextClanWarCheck);
}

void GetAllMessagesAction::consume(const DatabaseMessage& message) {
  using enum DatabaseMessageType;
  // This comparison needs ClanAccepted to stay the last kind handled here. A new kind placed
  // before it, unless it is for the inbox, would end in the last branch below and refresh the
  // clan.
  if (message.isForInbox() || message.messageType > ClanAccepted) return;  // unknown kinds stay for a later version
  m_Inbox->DeleteMessage(message.messageId);
  if (message.messageType == JoinTeam) m_Friends->OnPlayerAcceptJoinCode(message.data);
  else if (message.messageType == InviteTeam) m_Friends->PartyInviteReceived(message.data);
  else m_Clans->ForceRefreshClanData(message.messageType == ClanAccepted);
}

RefreshFriendsAction::RefreshFriendsAction(IFriends& friends, bool wantsFriends, bool wantsRequests)
    : ServerActionOf("refreshfrienddata"), m_Friends(friends) {
  postData.setIf(wantsFriends, "friendList", 1).setIf(wantsRequests, "friendRequests", 1);
}
void RefreshFriendsAction::OnSuccess() { loadFriends(*m_Friends, *serverResult); }

}  // namespace QV::Server
