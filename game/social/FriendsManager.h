#pragma once
// The player's friends, who wants to be one, and who invites him to a party.

#include "framework/core/Scene.h"
#include "game/requests/SocialServices.h"
#include "game/social/PlayerCards.h"

namespace Corvane::Core {
class ServerModule;
}
namespace QV {
class GameFlowManager;
}

namespace QV::Events {
struct FriendsChanged {
  bool friendListChanged = false, requestsChanged = false, friendStatusChanged = false;
};
struct PartyInvitesChanged {};
}  // namespace QV::Events

namespace QV::Meta {
using namespace Corvane::Core;

class PlayerManager;

class FriendsManager : public GameManager, public IFriends {
 public:
  enum class FriendState { None, Haverequest, Asked, Friend };  // he asked the player; the player asked him
  void Construct(PlayerManager& playerManager, ServerModule& server, GameFlowManager* gameFlow);

  // ---- Who they are
  int totalFriendsCount() const { return int(m_Friends.size()); }
  int onlineFriendsCount() const { return -1; }                          // -1: what is known is too old
  const std::vector<FriendData>* GetFriends() const { return nullptr; }  // none: it is too old
  const std::vector<FriendRequestData>& GetFriendRequests() const { return m_Requests; }
  const std::vector<FriendPartyInviteData>& GetPartyInvitingFriends() const { return m_PartyInvites; }
  int friendRequestsCount() const { return int(m_Requests.size()); }
  FriendState GetFriendStatus(const std::string& /*playerId*/) const { return FriendState::None; }
  bool RefreshFriendsIfNeeded(bool /*canRequest*/) { return false; }  // whether it asked the server

  // ---- To become friends, and to part. False: it failed.
  engine::Task<bool> SendFriendRequestAsync(std::string) { co_return false; }
  engine::Task<bool> SendAcceptFriendRequest(std::string) { co_return false; }
  engine::Task<bool> SendDenyFriendRequest(std::string) { co_return false; }
  engine::Task<bool> SendCancelFriendship(std::string) { co_return false; }

  // ---- Parties
  void PartyInvite(const std::string& /*playerId*/) {}
  bool HaveSendInvite(const std::string& /*playerId*/) const { return false; }  // a short while ago

  // ---- What the social screen's button says
  bool isSocialFeatureUnlocked() const;
  int socialNumberRedBadge() const { return 0; }
  int socialFriendListSize() const { return 0; }  // so many friends one may have

  // ---- What the server tells
  void ForceRefreshFriends() override {}
  void LoadFriends(const JsonPart&) override {}
  void LoadRequests(const JsonPart&) override {}
  void PartyInviteReceived(const std::string&) override {}
  void OnPlayerAcceptJoinCode(const std::string& playerId) override;

 private:
  engine::Ref<PlayerManager> m_PlayerManager;
  engine::Ref<ServerModule> m_ServerModule;
  engine::Ref<GameFlowManager> m_GameFlowManager;
  std::vector<FriendData> m_Friends;
  std::vector<FriendRequestData> m_Requests;
  std::vector<FriendPartyInviteData> m_PartyInvites;
};

}  // namespace QV::Meta
