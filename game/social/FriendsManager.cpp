#include "game/social/FriendsManager.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Log.h"
#include "framework/content/Constants.h"
#include "framework/server/GameServerErrors.h"
#include "framework/tables/TablesModule.h"
#include "game/flow/events/ILiveEvent.h"
#include "game/flow/gameflow/GameFlowManager.h"
#include "game/requests/SocialRequests.h"
#include "game/social/clans/ClanManager.h"

namespace QV::Meta {
using enum Server::DatabaseErrorCodes;

COMPONENT(FriendsManager)

void FriendsManager::Construct(PlayerManager& playerManager, LocalizationModule& localization) {
  receive(playerManager, "");
  m_FontPreloadManager.emplace(localization);
}

engine::Task<> FriendsManager::InitAsync() {
  hear<Events::GameStatusChangedEvent>([this](auto& party) { forgetInvitations(party.connectedPlayers); });
  co_return;
}

int FriendsManager::number(const char* name) const { return generalNumber(m_Tables->tables(), name); }
int64_t FriendsManager::now() const { return int64_t(m_PlayerManager->serverTime.currentTimeStamp()); }

static auto isOf(const std::string& playerId) {
  return [&playerId](const FriendDataBase& card) { return card.playerId == playerId; };
}
template <class Cards> static const auto* find(const Cards& cards, const std::string& playerId) {
  const auto found = std::ranges::find_if(cards, isOf(playerId));
  return found == cards.end() ? nullptr : &*found;
}
template <class Cards> static void eraseFirst(Cards& cards, const std::string& playerId) {
  const auto found = std::ranges::find_if(cards, isOf(playerId));
  if (found != cards.end()) cards.erase(found);
}

// ---- What the server tells

void FriendsManager::OnLoaded() {
  const std::string& player = m_PlayerManager->data.playerId();
  if (std::exchange(m_PlayerId, player) != player) {  // it is another account now
    m_PartyInvites.clear();
    m_PartyInvitedPlayers.clear();
    m_EventAggregator->Publish(Events::PartyInvitesChanged{});
  }
  setFriends(std::move(m_RawData.friends));
  setRequests(std::move(m_RawData.friendRequest));
  m_EventAggregator->Publish(Events::FriendsChanged(true, true, true));
}

void FriendsManager::setFriends(std::vector<FriendData> friends) {
  m_RawData.friends = std::move(friends);
  showInvitingFriends();
  m_LastFriendsRefreshTime = now();
  for (const FriendData& one : m_RawData.friends) m_FontPreloadManager->AddText(one.playerName);
  m_FontPreloadManager->Commit();
}
void FriendsManager::setRequests(std::vector<FriendRequestData> requests) {
  m_RawData.friendRequest = std::move(requests);
  m_LastRequestRefreshTime = now();
  for (const FriendRequestData& one : m_RawData.friendRequest) m_FontPreloadManager->AddText(one.playerName);
  m_FontPreloadManager->Commit();
}

void FriendsManager::tell(bool friendsChanged, bool requestsChanged) {
  m_EventAggregator->Publish(Events::FriendsChanged(friendsChanged, requestsChanged, friendsChanged));
}

// Players who are friends now have accepted the player's requests: these requests are removed.
void FriendsManager::LoadFriends(const JsonPart& friends) {
  setFriends(friends.as<std::vector<FriendData>>());
  std::erase_if(m_RawData.friendAsked, [this](const IdExpirePair& asked) { return find(m_RawData.friends, asked.id); });
  tell(true, false);
}
void FriendsManager::LoadRequests(const JsonPart& requests) {
  setRequests(requests.as<std::vector<FriendRequestData>>());
  tell(false, true);
}

// One request at a time: windows ask again in each frame.
engine::Task<> FriendsManager::DoRefresh(bool friends, bool requests) {
  constexpr double PAUSE = 10;  // seconds, after a request that failed
  if ((!friends && !requests) || m_IsRefreshing) co_return;
  m_IsRefreshing = true;
  auto refresh = std::make_shared<Server::RefreshFriendsAction>(*this, friends, requests);
  co_await m_ServerModule->LoadRequest(refresh);
  if (!refresh->isSuccess()) co_await engine::unscaledSeconds(PAUSE);
  m_IsRefreshing = false;
  if (std::exchange(m_IsNewsWaiting, false)) (void)DoRefresh(true, true);
}
void FriendsManager::ForceRefreshFriends() {
  m_IsNewsWaiting = m_IsRefreshing;
  (void)DoRefresh(true, true);
}

bool FriendsManager::RefreshFriendsIfNeeded(bool canRequest) {
  const bool friends = needRefreshFriends(), requests = canRequest && needRefreshRequests();
  (void)DoRefresh(friends, requests);
  return friends || requests;
}

// ---- The friends

const std::vector<FriendData>* FriendsManager::GetFriends() {
  (void)DoRefresh(needRefreshFriends(), false);
  return now() > m_LastFriendsRefreshTime + DATA_VALID_TIME ? nullptr : &m_RawData.friends;
}

int FriendsManager::onlineFriendsCount() {
  const auto* friends = GetFriends();
  if (!friends) return -1;
  return int(std::ranges::count_if(*friends, [time = now()](const FriendData& one) { return one.IsOnline(time); }));
}

const std::vector<FriendRequestData>& FriendsManager::GetFriendRequests() {
  std::erase_if(m_RawData.friendRequest, [time = now()](const auto& request) { return request.isExpired(time); });
  return m_RawData.friendRequest;
}

FriendsManager::FriendState FriendsManager::GetFriendStatus(const std::string& playerId) {
  if (find(m_RawData.friends, playerId)) return FriendState::Friend;
  const FriendRequestData* request = find(m_RawData.friendRequest, playerId);
  if (request && now() < request->expire) return FriendState::Haverequest;
  const auto asked = std::ranges::find(m_RawData.friendAsked, playerId, &IdExpirePair::id);
  return asked != m_RawData.friendAsked.end() && now() < asked->expiration ? FriendState::Asked : FriendState::None;
}

// ---- To become friends, and to part

static int refusalOf(const ServerAction& request) {
  const auto* error = dynamic_cast<const Server::InfoServerError*>(request.error.get());
  return error ? error->code : 0;
}

engine::Task<bool> FriendsManager::SendFriendRequestAsync(std::string playerId) {
  auto request = std::make_shared<Server::RequestFriendAction>(playerId);
  co_await m_ServerModule->LoadRequest(request);
  if (request->isSuccess()) {
    std::erase_if(m_RawData.friendAsked, [&](const IdExpirePair& asked) { return asked.id == playerId; });
    m_RawData.friendAsked.push_back({playerId, now() + number("SocialFriendRequestDuration") * int64_t(60)});
    co_return true;
  }
  if (request->serverResult && request->serverResult->friends) LoadFriends(request->serverResult->friends);
  const int refusal = refusalOf(*request);
  if (refusal != int(friendlistCrossRequest)) co_return refusal == int(friendlistAlreadyFriend);
  const bool isAccepted = co_await SendAcceptFriendRequest(playerId);  // the other player had asked already
  co_return isAccepted;
}

engine::Task<bool> FriendsManager::SendAcceptFriendRequest(std::string playerId) {
  auto request = std::make_shared<Server::AcceptFriendAction>(playerId);
  co_await m_ServerModule->LoadRequest(request);
  const auto& reply = request->serverResult;
  const bool hasFriends = reply && reply->friends, hasRequests = reply && reply->friendRequest;
  if (hasFriends) setFriends(reply->friends.as<std::vector<FriendData>>());
  if (hasRequests) setRequests(reply->friendRequest.as<std::vector<FriendRequestData>>());
  if (hasFriends || hasRequests) tell(hasFriends, hasRequests);
  const int refusal = refusalOf(*request);
  co_return request->isSuccess() || refusal == int(friendlistFullMy) || refusal == int(friendlistNoRequest);
}

engine::Task<bool> FriendsManager::SendDenyFriendRequest(std::string playerId) {
  auto request = std::make_shared<Server::DenyFriendAction>(playerId);
  co_await m_ServerModule->LoadRequest(request);
  if (!request->isSuccess()) co_return false;
  eraseFirst(m_RawData.friendRequest, playerId);
  tell(false, true);
  co_return true;
}

engine::Task<bool> FriendsManager::SendCancelFriendship(std::string friendId) {
  auto request = std::make_shared<Server::CancelFriendshipAction>(friendId);
  co_await m_ServerModule->LoadRequest(request);
  if (!request->isSuccess()) co_return false;
  eraseFirst(m_RawData.friends, friendId);
  tell(true, false);
  co_return true;
}

// ---- Parties

bool FriendsManager::HaveSendInvite(const std::string& playerId) const {
  const auto sent = m_PartyInvitedPlayers.find(playerId);
  return sent != m_PartyInvitedPlayers.end() &&
         now() < sent->second + number("SocialFriendPartyInviteCooldown") * int64_t(60);
}

engine::Task<> FriendsManager::PartyInvite(std::string playerId) {
  if (HaveSendInvite(playerId)) co_return;
  m_PartyInvitedPlayers[playerId] = now();
  auto invite = std::make_shared<PartyInviteAction>(playerId);
  co_await m_ServerModule->LoadRequest(invite);
  if (invite->isSuccess()) co_return;
  m_PartyInvitedPlayers.erase(playerId);  // he can be invited again
  tell(true, false);
}

const std::vector<FriendPartyInviteData>& FriendsManager::GetPartyInvitingFriends() {
  std::erase_if(m_PartyInvites, [time = now()](const auto& invitation) { return invitation.isExpired(time); });
  return m_PartyInvites;
}

// Friends who have just invited the player are online, though the server may not have heard of them for minutes.
void FriendsManager::showInvitingFriends() {
  for (const FriendPartyInviteData& invitation : GetPartyInvitingFriends())
    for (FriendData& one : m_RawData.friends)
      if (one.playerId == invitation.playerId) one.lastOnline = now();
}

void FriendsManager::PartyInviteReceived(const std::string& text) {
  FriendPartyInviteData invitation;
  try {
    readJsonText(text, invitation);
  } catch (...) {
    return engine::logCaught("an invitation to a party");
  }
  m_FontPreloadManager->AddText(invitation.playerName);
  m_FontPreloadManager->Commit();
  std::erase_if(m_PartyInvites, isOf(invitation.playerId));
  m_PartyInvites.push_back(invitation);
  showInvitingFriends();
  tell(true, false);
  m_EventAggregator->Publish(Events::PartyInvitesChanged{});
  (void)tellOf(invitation);
}

engine::Task<> FriendsManager::tellOf(FriendPartyInviteData invitation) {
  constexpr double UNTIL_THEY_MEET = 5;  // seconds
  // If the player's party still waits for the sender, he has UNTIL_THEY_MEET to return. After that, he must be in
  // another party, and forgetAbsent() ends the wait.
  if (m_GameFlowManager && m_GameFlowManager->awaits(invitation.playerId)) {
    co_await engine::unscaledSeconds(UNTIL_THEY_MEET);
    m_GameFlowManager->forgetAbsent(invitation.playerId);
  }
  m_EventAggregator->Publish(Events::PartyInvited{invitation.playerName, invitation.partyCode});
}

// Whoever is in one party with the player has answered, and may be invited again.
void FriendsManager::forgetInvitations(const std::vector<DatabasePlayerInfo>& party) {
  const size_t before = m_PartyInvites.size();
  for (const DatabasePlayerInfo& mate : party) {
    if (!mate.isOnline) continue;
    m_PartyInvitedPlayers.erase(mate.playerId);
    std::erase_if(m_PartyInvites, isOf(mate.playerId));
  }
  if (m_PartyInvites.size() != before) m_EventAggregator->Publish(Events::PartyInvitesChanged{});
}

void FriendsManager::OnPlayerAcceptJoinCode(const std::string& playerId) {
  if (m_GameFlowManager) (void)m_GameFlowManager->OnPlayerAcceptJoinCode(playerId, HaveSendInvite(playerId));
}

// ---- What the social screen and its button show

bool FriendsManager::isSocialFeatureUnlocked() const {
  return m_GameFlowManager && m_GameFlowManager->inviteButtonEnabled();
}

std::vector<LiveEventCard> FriendsManager::GetCurrentEvents() const {
  // The place of each SocialEventType in the list: TugOfWar comes first, HeroOfTheWeek second.
  static constexpr int ORDER[] = {0, 2, 3, 4, 1};
  std::vector<LiveEventCard> all;
  for (const ILiveEvent* event : m_LiveEvents) std::ranges::copy(event->running(), std::back_inserter(all));
  std::ranges::stable_sort(
      all, {}, [](const LiveEventCard& card) { return std::pair(ORDER[size_t(card.type)], card.endTimestamp); });
  return all;
}
bool FriendsManager::showEventsRedBadge() const {
  return std::ranges::any_of(GetCurrentEvents(), [](const LiveEventCard& card) { return card.canClaim || card.isNew; });
}

int FriendsManager::socialNumberRedBadge() {
  return int(m_ClanManager->showRedBadge()) + (isSocialFeatureUnlocked() ? friendRequestsCount() : 0) +
         int(showEventsRedBadge());
}

}  // namespace QV::Meta
