// What the player does in his clan.
#include "framework/server/ServerModule.h"
#include "game/flow/player/PlayerManager.h"
#include "game/requests/SocialRequests.h"
#include "game/social/clans/ClanManager.h"

namespace QV::Meta {
using Server::Currency;

// ---- In and out

void ClanManager::enter(const JsonPart& alliance, const JsonPart& clanData) {
  // All the state is replaced before the event, so that listeners find the clan's record, its id
  // and the player's new rank in place. Member ids and join requests may be those of a former clan
  // and are dropped.
  apply(alliance);
  m_MemberIds.reset();
  m_JoinRequests.clear();
  m_PlayerManager->data.setClanId(m_ClanData->id);
  m_Player.Load(clanData.as<ClanPlayerRaw>());
  m_EventAggregator->Publish(ClanStateChanged{true, m_ClanData->id});
}
// Publishes nothing, so the caller has to announce the change. m_Player is kept, as it also holds
// whether clans are unlocked and which clans the player has asked.
void ClanManager::forget() {
  m_PlayerManager->data.setClanId("");
  m_ClanData.reset();
  m_MemberIds.reset();
  m_JoinRequests.clear();
  m_NextDataRefresh = 0;
}

engine::Task<bool> ClanManager::CreateClan(std::string clanName, std::string ico, int flag) {
  if (!isUnlocked()) co_return false;
  const int cost = createPriceGold();
  auto create = std::make_shared<Server::CreateClanServerAction>(cost, ico, flag, clanName);
  const bool isFounded = co_await m_PlayerManager->buy(cost, Currency::Gold, create);
  if (!isFounded) co_return false;
  enter(create->serverResult->alliance, create->serverResult->clanData);
  co_return true;
}

// A failed search gives an empty list, just like one that finds nothing. The name is taken by
// value, since a reference could dangle once the coroutine is suspended.
engine::Task<std::vector<ClanDataRaw>> ClanManager::Search(std::string searchName, int joinType, int flag) {
  auto search = std::make_shared<SearchAllianceServerAction>(searchName, flag >= 0 ? std::optional(flag) : std::nullopt,
                                                             joinType, m_PlayerManager->data.playerLevel());
  co_await m_ServerModule->LoadRequest(search);
  std::vector<ClanDataRaw> found;
  if (!search->isSuccess()) co_return found;
  for (const JsonPart& clan : search->serverResult->alliances) {
    found.push_back(clan.as<ClanDataRaw>());
    preload(found.back());
  }
  co_return found;
}

engine::Task<bool> ClanManager::JoinClan(std::string clanId) {
  auto join = std::make_shared<Server::JoinClanServerAction>(clanId);
  co_await m_ServerModule->LoadRequest(join);
  if (join->isSuccess()) enter(join->serverResult->alliance, join->serverResult->clanData);
  co_return join->isSuccess();
}

bool ClanManager::isRequestLocked(const std::string& clanId) const {
  const auto asked = playerClanData().requestPlayerData.find(clanId);
  // The lock includes its last second: with lockedUntil at 500 the clan is locked at 500 and free
  // at 501.
  return asked != playerClanData().requestPlayerData.end() && now() <= asked->second.lockedUntil;
}
bool ClanManager::hasRequestsLeft() const {
  return playerClanData().requestCount < price(ClanConstantsIds::JoinRequestsPerDay);
}
engine::Task<bool> ClanManager::AskForJoin(std::string clanId) {
  if (isInClan() || !hasRequestsLeft() || isRequestLocked(clanId)) co_return false;
  auto ask = std::make_shared<Server::JoinClanRequestAction>(clanId);
  co_await m_ServerModule->LoadRequest(ask);
  // hasRequestsLeft and isRequestLocked read this record, so the reply must be stored for the next
  // call to see the server's new count and lock.
  if (ask->isSuccess()) m_Player.Load(ask->serverResult->clanData.as<ClanPlayerRaw>());
  co_return ask->isSuccess();
}

// The player is out of the clan at once, and comes back if the server refuses.
engine::Task<> ClanManager::part(std::shared_ptr<ServerAction> request) {
  // A copy, as localClanId() refers to the id that forget() clears.
  const std::string former = localClanId();
  forget();
  co_await m_ServerModule->LoadRequest(request);
  // The argument has to be true: forget() has made isInClan() false, and a refresh with false
  // would then do nothing.
  if (!request->isSuccess()) co_return co_await ForceRefreshClanDataAsync(true);
  forget();  // again, as a refresh may have put the player back into the clan
  m_EventAggregator->Publish(ClanStateChanged{false, former});
}
engine::Task<> ClanManager::LeaveClan() {
  // Outside a clan rank() is -1, which isn't RANK_LEADER, so isInClan() must be asked too.
  if (isInClan() && rank() != RANK_LEADER) co_await part(std::make_shared<LeaveAllianceServerAction>());
}
engine::Task<> ClanManager::DeleteClan() {
  // The request is built before part() runs forget(), so it still gets the clan's id.
  if (rank() == RANK_LEADER) co_await part(std::make_shared<DissoluteAllianceServerAction>(localClanId()));
}

// ---- Its members

engine::Task<std::optional<ClanDetail>> ClanManager::GetFullClanData(std::string clanId) {
  const bool isOwn = clanId.empty() || clanId == localClanId();
  if (isOwn && !isInClan()) co_return std::nullopt;
  if (isOwn && m_ClanData) {
    // The only member of a clan of one is the player himself, so his id needs no request.
    if (m_ClanData->memberCount == 1 && !m_MemberIds) m_MemberIds = {m_PlayerManager->data.playerId()};
    // The server is spared only if the ids are known, their number agrees with the record and all
    // their profiles are cached. If a refresh has brought a count of 13 while 12 ids are stored,
    // the members are loaded again.
    const bool areAllHere = m_MemberIds && int(m_MemberIds->size()) == m_ClanData->memberCount &&
                            std::ranges::all_of(*m_MemberIds, [this](auto& id) { return m_Profiles->IsCached(id); });
    if (areAllHere) co_return ClanDetail{*m_ClanData, *m_MemberIds};
  }

  auto load = std::make_shared<Server::GetFullClanDataAction>(isOwn ? localClanId() : clanId, isOwn);
  co_await m_ServerModule->LoadRequest(load);
  if (!load->isSuccess() || !load->serverResult->alliance) co_return std::nullopt;
  ClanDetail detail{load->serverResult->alliance.as<ClanDataRaw>(), {}};
  for (const JsonPart& member : load->serverResult->members) {
    auto profile = member.as<PlayerProfileData>();
    if (profile.playerId.empty()) continue;
    profile.clan = load->serverResult->alliance;
    detail.memberIds.push_back(profile.playerId);
    m_FontPreloadManager->AddText(profile.playerName);
    m_Profiles->UpdatePlayerProfile(std::move(profile));
  }
  // The server's count may include members who were left out above. If the count differed from memberIds,
  // GetFullClanData would ask the server again at each call.
  detail.clanData.memberCount = int(detail.memberIds.size());
  // The Commit in preload also covers the names added in the loop.
  preload(detail.clanData);
  // Compared with the clan id of this moment, as the player may have left or changed his clan
  // while the request ran. Another clan's record must not become his own.
  if (detail.clanData.id == localClanId()) {
    m_ClanData = detail.clanData;
    m_NextDataRefresh = m_ClanData->refresh;
    m_MemberIds = detail.memberIds;
    m_EventAggregator->Publish(Events::ClanUpdated{*m_ClanData});
  }
  co_return detail;
}

// Counts in the profiles that GetFullClanData has put into the cache. A failed request gives 0,
// just like a rank that nobody has.
engine::Task<int> ClanManager::GetRoleCount(int role) {
  const auto clan = co_await GetFullClanData();
  if (!clan) co_return 0;
  co_return int(std::ranges::count_if(clan->memberIds, [&](const std::string& id) {
    return m_Profiles->IsCached(id) && m_Profiles->GetPlayerProfile(id)->clanRole == role;
  }));
}

engine::Task<bool> ClanManager::KickFromClan(std::string playerId) {
  if (!isInClan()) co_return false;
  auto kick = std::make_shared<Server::KickClanAction>(playerId);
  co_await m_ServerModule->LoadRequest(kick);
  if (!kick->isSuccess()) co_return false;
  // Ids and count go down together, say from 12 to 11, so that GetFullClanData still finds them
  // equal. Each is checked first, as the player may have left the clan while the request ran.
  if (m_MemberIds) std::erase(*m_MemberIds, playerId);
  if (m_ClanData) {
    m_ClanData->memberCount--;
    m_EventAggregator->Publish(Events::ClanUpdated{*m_ClanData});
  }
  co_return true;
}

// The members' new ranks come with the server's message in the clan's channel.
engine::Task<> ClanManager::ChangeRank(std::string playerId, int targetRank) {
  if (!isInClan()) co_return;
  auto change = std::make_shared<UpdateAlliancePlayerRankServerAction>(playerId, targetRank);
  m_EventAggregator->Publish(Events::ClanChangeRoleStarted{});
  co_await m_ServerModule->LoadRequest(change);
  // Handing over the lead ends the player's own. With the old rank still stored, LeaveClan would
  // do nothing and DeleteClan would still send its request.
  if (change->isSuccess() && targetRank == RANK_LEADER) m_Player.data().rank = RANK_DEPUTY;
}

// ---- Who wants to join

engine::Task<> ClanManager::GetJoinRequestsAsync() {
  if (!hasAnyManagementRights()) co_return;
  auto load = std::make_shared<Server::GetClanJoinRequestsAction>();
  co_await m_ServerModule->LoadRequest(load);
  if (load->isSuccess()) LoadJoinRequests(load->serverResult->requests);
}

engine::Task<> ClanManager::answerRequest(std::shared_ptr<ServerAction> answer, std::string playerId) {
  if (!hasAnyManagementRights()) co_return;
  co_await m_ServerModule->LoadRequest(answer);
  // Searched only after the request, as LoadJoinRequests may have replaced the list meanwhile,
  // which would make an earlier iterator invalid. If the entry is already gone, nothing changes
  // and no event is published.
  const auto known = std::ranges::find(m_JoinRequests, playerId, &FriendRequestData::playerId);
  if (!answer->isSuccess() || known == m_JoinRequests.end()) co_return;
  m_JoinRequests.erase(known);
  m_EventAggregator->Publish(Events::ClanRequestsChanged{});
}
engine::Task<> ClanManager::AcceptRequest(std::string playerId) {
  co_await answerRequest(std::make_shared<Server::AcceptJoinRequestAction>(playerId), playerId);
}
engine::Task<> ClanManager::DeclineRequest(std::string playerId) {
  co_await answerRequest(std::make_shared<DeclineJoinAllianceRequestServerAction>(playerId, localClanId()), playerId);
}

// ---- How it looks

engine::Task<bool> ClanManager::ProcessChange(std::shared_ptr<ServerActionOf<UpdateAllianceResult>> action, int cost,
                                              Currency currency) {
  // Free changes go through buy as well, with a cost of 0. After a success the whole record from
  // the reply is taken over, not just the changed field.
  const bool isChanged = co_await m_PlayerManager->buy(cost, currency, action);
  if (!isChanged) co_return false;
  if (!isInClan()) co_return true;  // the player has left meanwhile
  apply(action->serverResult->alliance);
  m_EventAggregator->Publish(Events::ClanUpdated{*m_ClanData});
  co_return true;
}

engine::Task<bool> ClanManager::ChangeName(std::string newName) {
  // canChange() must come first, as it makes sure that m_ClanData is there before it is read; the
  // methods below rely on the same order. An unchanged name ends here, before anything is paid.
  if (!canChange() || newName == m_ClanData->name) co_return false;
  const int cost = changeNamePriceGold();
  co_return co_await ProcessChange(std::make_shared<UpdateAllianceNameServerAction>(cost, newName, m_ClanData->name),
                                   cost, Currency::Gold);
}
engine::Task<bool> ClanManager::ChangeRecruitMessage(std::string newMessage) {
  if (!canChange() || newMessage == m_ClanData->recruitMessage) co_return false;
  // Worked out before the request, because the reply replaces recruitMessageChanges, on which the
  // price depends.
  const int cost = recruitmentChangeCost();
  co_return co_await ProcessChange(
      std::make_shared<AllianceRecruitmentMessageChangeServerAction>(newMessage, m_ClanData->recruitMessage, cost),
      cost);
}
engine::Task<bool> ClanManager::ChangeTopic(std::string newTopic) {
  if (!canChange() || newTopic == m_ClanData->topic) co_return false;
  const int cost = topicChangeCost();
  co_return co_await ProcessChange(Server::UpdateClanBaseAction::ChangeTopic(newTopic, cost), cost);
}
engine::Task<> ClanManager::ChangeFlag(int flag) {
  // Costs nothing and returns no result; a success shows in the ClanUpdated that ProcessChange
  // publishes.
  if (canChange() && flag != m_ClanData->flag)
    (void)co_await ProcessChange(Server::UpdateClanBaseAction::ChangeFlag(flag));
}
engine::Task<> ClanManager::ChangeIcon(std::string newIcon) {
  if (canChange() && newIcon != m_ClanData->ico)
    (void)co_await ProcessChange(Server::UpdateClanBaseAction::ChangeIcon(newIcon));
}
engine::Task<> ClanManager::ChangeAutojoin(bool autojoin, int threshold) {
  // One differing value is enough, and both are sent together: a threshold going from 500 to 600
  // is passed on even if autojoin stays the same.
  if (canChange() && (autojoin != m_ClanData->autoJoin || threshold != m_ClanData->autoJoinThreshold))
    (void)co_await ProcessChange(Server::UpdateClanBaseAction::ChangeAutojoin(autojoin, threshold));
}

}  // namespace QV::Meta
