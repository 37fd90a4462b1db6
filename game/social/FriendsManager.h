#pragma once
// The player's friends, whoever wants to be one, and whoever invites him to a party. All of it comes from the server,
// and each reply replaces what was known:
//
//   if (const auto* friends = m_FriendsManager->GetFriends()) show(*friends);
//   // else FriendsChanged tells when they are there

#include "framework/texts/FontPreloadManager.h"
#include "game/flow/events/HomeEvents.h"
#include "game/flow/player/PlayerPart.h"
#include "game/requests/PlayerCards.h"
#include "game/requests/SocialServices.h"

namespace QV {
class GameFlowManager;
class ILiveEvent;
struct LiveEventCard;
}  // namespace QV

namespace QV::Events {
struct FriendsChanged : MainScreenButtonsChanged {
  FriendsChanged(bool friendList, bool requests, bool friendStatus)
      : friendListChanged(friendList), requestsChanged(requests), friendStatusChanged(friendStatus) {}
  bool friendListChanged, requestsChanged, friendStatusChanged;
};
struct PartyInvitesChanged {};
struct PartyInvited {  // an invitation has just come
  std::string playerName, partyCode;
};
}  // namespace QV::Events

namespace QV::Meta {

class ClanManager;

class FriendsManager : public GameManager, public PlayerPart<FriendsManager, FriendsRaw>, public IFriends {
 public:
  // In seconds. REFRESH_INTERVAL: when the server is asked for the friends again. DATA_VALID_TIME: how long its answer
  // can be shown.
  static constexpr int64_t REFRESH_INTERVAL = 120, DATA_VALID_TIME = 300;
  // Haverequest: the other one has asked the player. Asked: the player has asked him.
  enum class FriendState { None, Haverequest, Asked, Friend };
  using GameManager::disposables;
  NEEDS(m_ServerModule, m_Tables, m_ClanManager, m_GameFlowManager, m_LiveEvents)
  void Construct(PlayerManager& playerManager, LocalizationModule& localization);
  engine::Task<> InitAsync() override;

  // ---- The friends. The first two functions also ask the server for newer data when these are due.
  const std::vector<FriendData>* GetFriends();  // none: what is known is too old
  int onlineFriendsCount();                     // -1: what is known is too old
  int totalFriendsCount() const { return int(m_RawData.friends.size()); }
  const std::vector<FriendRequestData>& GetFriendRequests();
  int friendRequestsCount() { return int(GetFriendRequests().size()); }
  FriendState GetFriendStatus(const std::string& playerId);
  bool needRefreshFriends() const { return now() > m_LastFriendsRefreshTime + REFRESH_INTERVAL; }
  bool needRefreshRequests() const { return now() > m_LastRequestRefreshTime + REFRESH_INTERVAL; }
  // Asks the server now. `friends`: for the friends; `requests`: for players who want to be friends.
  engine::Task<> DoRefresh(bool friends, bool requests);
  bool RefreshFriendsIfNeeded(bool canRequest);  // DoRefresh, if it is due; returns whether it was
  int64_t now() const;                           // the server's time, in seconds

  // ---- To become friends, and to part. False: it failed.
  engine::Task<bool> SendFriendRequestAsync(std::string playerId);
  engine::Task<bool> SendAcceptFriendRequest(std::string playerId);
  engine::Task<bool> SendDenyFriendRequest(std::string playerId);
  engine::Task<bool> SendCancelFriendship(std::string friendId);

  // ---- Parties
  engine::Task<> PartyInvite(std::string playerId);
  bool HaveSendInvite(const std::string& playerId) const;  // a short while ago
  const std::vector<FriendPartyInviteData>& GetPartyInvitingFriends();

  // ---- What the social screen's button says
  bool isSocialFeatureUnlocked() const;
  std::vector<LiveEventCard> GetCurrentEvents() const;  // all live events that run now
  bool showEventsRedBadge() const;
  int socialNumberRedBadge();
  int socialFriendListSize() const { return number("SocialFriendListSize"); }  // how many friends a player can have

  // ---- What the server tells
  void ForceRefreshFriends() override;
  void LoadFriends(const JsonPart& friends) override;
  void LoadRequests(const JsonPart& requests) override;
  void PartyInviteReceived(const std::string& invitation) override;
  void OnPlayerAcceptJoinCode(const std::string& playerId) override;

 protected:
  void OnLoaded() override;

 private:
  int number(const char* name) const;
  void setFriends(std::vector<FriendData> friends);
  void setRequests(std::vector<FriendRequestData> requests);
  void tell(bool friendsChanged, bool requestsChanged);
  engine::Task<> tellOf(FriendPartyInviteData invitation);
  void showInvitingFriends();
  void forgetInvitations(const std::vector<DatabasePlayerInfo>& party);

  engine::Ref<ServerModule> m_ServerModule;
  engine::Ref<TablesModule> m_Tables;
  std::optional<FontPreloadManager> m_FontPreloadManager;
  engine::Ref<ClanManager> m_ClanManager;
  engine::OptionalRef<GameFlowManager> m_GameFlowManager;
  std::vector<ILiveEvent*> m_LiveEvents;

  int64_t m_LastFriendsRefreshTime = 0, m_LastRequestRefreshTime = 0;
  bool m_IsRefreshing = false, m_IsNewsWaiting = false;  // news: something changed during the request
  std::string m_PlayerId;                                // whose friends these are
  std::vector<FriendPartyInviteData> m_PartyInvites;
  std::map<std::string, int64_t> m_PartyInvitedPlayers;  // when each player was invited
};

}  // namespace QV::Meta
