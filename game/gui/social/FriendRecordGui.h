#pragma once
// A player in a list of the social windows: a friend, somebody who wants to be one, or somebody who invites the player
// to a party. Buttons at the right end of the row offer what can be done with him. To add it, write in a .template
// file: `Row friend-row`

#include "framework/gui/WindowKit.h"
#include "game/gui/widgets/PlayerRowGui.h"
#include "game/gui/widgets/RanksGui.h"
#include "game/social/FriendsManager.h"

namespace QV {
class IGameFlow;
class IParty;
}  // namespace QV

namespace QV::Gui::Social {

enum class FriendVariant { Main, FriendRequest, JoinParty };

class FriendRecordGui : public GUIElement {
 public:
  NEEDS(m_FriendsManager, m_GameFlowManager, m_Party)

  void show(const Meta::FriendData& player, int64_t now);  // `now` decides whether the friend counts as online
  void show(const Meta::FriendRequestData& player);
  void show(const Meta::FriendPartyInviteData& player);

  void invite();
  Task<> answer(bool isFriend);
  void join();
  FIELDS(m_Look, m_Rank, m_Trophies, m_Status, m_Invite, m_Sent, m_Accept, m_Decline, m_Join, m_InParty)

 private:
  void UpdateLook(const Meta::FriendDataBase& player, FriendVariant variant);
  void showTrophies(const Meta::FriendDataBase& player);  // shown instead of his status
  void setAnswerable(bool isAnswerable);
  const Meta::DatabasePlayerInfo* mate(const std::string& playerId) const;  // none: he isn't in the player's party

  Ref<Meta::FriendsManager> m_FriendsManager;
  OptionalRef<IGameFlow> m_GameFlowManager;
  OptionalRef<IParty> m_Party;
  Meta::FriendData m_Friend;
  int64_t m_SortTime = 0;
  std::string m_PartyCode;
  Ref<Group> m_Look;
  Ref<RankGui> m_Rank;
  Ref<Label> m_Trophies, m_Status;
  Ref<Button> m_Accept, m_Decline, m_Join;
  Ref<Object> m_Invite, m_Sent, m_InParty;
};

}  // namespace QV::Gui::Social
