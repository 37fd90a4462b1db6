/*
 * Holds a local copy of the player's clan and answers questions about it from that copy and from
 * the tables. New records come with the player's data, a battle's result or the reply to a
 * refresh; they replace the copy, and then an event tells the listeners. Membership is held twice,
 * as the clan id in the player's data and as m_ClanData, so a change of one has to be matched in
 * the other before the event goes out. A routine in the background asks for a new record at the
 * time the last one named, while the player is in the menu.
 */
#include "game/social/clans/ClanManager.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Log.h"
#include "framework/content/Constants.h"
#include "framework/server/GameServerErrors.h"
#include "framework/tables/TablesModule.h"
#include "game/flow/events/FlowEvents.h"
#include "game/flow/player/PlayerManager.h"
#include "game/requests/BattleRequests.h"
#include "game/requests/SocialRequests.h"
#include "game/social/clans/ClanWarManager.h"

namespace QV::Meta {

COMPONENT(ClanManager)

void ClanManager::Construct(LocalizationModule& localization) {
  m_FontPreloadManager.emplace(localization);
  m_PlayerManager->AddDataObject<ClanPlayerRaw>(m_Player, "playerData/alliancePlayerData");
  m_PlayerManager->AddDataObject<ClanWarPlayerData>(m_Wars, "playerData/clanWar");
  m_PlayerManager->AddDataObject<ClanDataRaw>(*this, "clan");  // last, as its listeners read the other two
  m_PlayerManager->data.onReward(
      RewardType::ClanFeature, this,
      [this](const RewardDataRaw&) {
        m_Player.data().isUnlockded = true;
        m_EventAggregator->Publish(Events::ClanFeatureUnlocked{});
      },
      [this](const RewardDataRaw&) { return isUnlocked(); });
}

engine::Task<> ClanManager::InitAsync() {
  hear<ServerError>([this](const ServerError& error) { OnClanServerError(error); });
  hear<Events::BattleRewarded>([this](const Events::BattleRewarded& battle) { applyBattle(battle); });
  hear<Events::GameFlowEnterMenu>([this](auto&) { m_IsInMenu = true; });
  hear<Events::GameFlowLeaveMenu>([this](auto&) { m_IsInMenu = false; });
  (void)ClanDataRefreshRoutine();
  // The refresh routine loops forever, so it is started without co_await; awaiting it would keep
  // InitAsync from finishing.
  co_return;
}

// ---- What is known

const std::string& ClanManager::localClanId() const { return m_PlayerManager->data.clanId(); }
int64_t ClanManager::now() const { return int64_t(m_PlayerManager->serverTime.currentTimeStamp()); }
int ClanManager::diamonds() const { return m_PlayerManager->data.wallet.Get(Wallet::Currency::ClanCredits); }

// Returns a reference, so the empty answer needs a static vector that outlives the call. A list
// loaded earlier is hidden as soon as the player has lost his rank.
const std::vector<FriendRequestData>& ClanManager::joinRequests() const {
  static const std::vector<FriendRequestData> NONE;
  return hasAnyManagementRights() ? m_JoinRequests : NONE;
}

ClanManager::MatesOnline ClanManager::GetLocalClanMatesOnlineCountInstant() {
  MatesOnline mates{.online = 1, .total = m_ClanData ? m_ClanData->memberCount : 1, .isKnown = false};
  if (!isInClan() || !m_MemberIds) return mates;
  mates.isKnown = std::ranges::all_of(*m_MemberIds, [this](auto& id) { return m_Profiles->IsCached(id); });
  if (!mates.isKnown) {  // all at once: one profile after the other would be 40 requests
    if (!m_ServerModule->isAsked("getclandata")) (void)GetFullClanData();
    return mates;
  }
  // The player is in `online` from the start and is skipped here, or he would count twice. With
  // two other members, one of them active within ONLINE_WITHIN, the result is 2.
  for (const std::string& id : *m_MemberIds)
    if (id != m_PlayerManager->data.playerId())
      mates.online += now() - m_Profiles->GetPlayerProfile(id)->lastActiveTime < FriendDataBase::ONLINE_WITHIN;
  return mates;
}

JsonPart ClanManager::ownClan() const {
  return isInClan() && m_ClanData ? JsonPart{jsonText(*m_ClanData)} : JsonPart();
}
int64_t ClanManager::ownClanPoints() const {
  return isInClan() && m_ClanData ? warData().GetClanPoints(m_ClanData->id, m_ClanData->clanWarId) : 0;
}

// ---- What the tables say

const ClanConstants& ClanManager::clanConfig() const { return m_Tables->tables().need<ClanConstants>(); }
const ClanLevels& ClanManager::clanLevelsCfg() const { return m_Tables->tables().need<ClanLevels>(); }
const EmblemBG& ClanManager::emblemBG() const { return m_Tables->tables().need<EmblemBG>(); }
const EmblemIco& ClanManager::emblemIco() const { return m_Tables->tables().need<EmblemIco>(); }

int ClanManager::price(ClanConstantsIds id) const {
  // A missing row gives 0, which reads as free for a cost, as no limit in mostOfRank and as no
  // requests at all in hasRequestsLeft.
  const ClanConstantsRow* row = clanConfig().GetRow(id);
  return row ? row->Value : 0;
}
int ClanManager::mostOfRank(int rank) const {
  return rank == RANK_OFFICER  ? price(ClanConstantsIds::OfficerCount)
         : rank == RANK_DEPUTY ? price(ClanConstantsIds::DeputyCount)
                               : 0;
}
int ClanManager::recruitmentChangeCost() const {
  const bool isFirst = m_ClanData && m_ClanData->recruitMessageChanges == 0;
  return isFirst ? 0 : price(ClanConstantsIds::ChangeRecruitMessage);
}
int ClanManager::topicChangeCost() const {
  constexpr int64_t DAY = 86400;
  // The day runs from the last change, not from midnight. After a change at 1000 the next one
  // costs until 87399 and is free from 87400 on.
  const bool wasToday = m_ClanData && now() < m_ClanData->lastTopicChange + DAY;
  return wasToday ? price(ClanConstantsIds::ChangeTopicMessage) : 0;
}

// Built at the first call and kept until LoadObject clears it. Room for members is summed up: rows
// that bring 5 and then 3 slots get the values 5 and 8, while other rows keep their RewardValue.
// Rows of unknown type stay in the list as Error, since GetNextSlotsUnlockLevel uses the clan's
// level as an index.
const std::vector<ClanLevelReward>& ClanManager::levelRewards() const {
  if (!m_LevelRewardsCache.empty()) return m_LevelRewardsCache;
  int slots = 0;
  for (const ClanLevelsRow& row : clanLevelsCfg().rows) {
    using enum ClanLevelRewardType;
    const auto type = row.RewardType == "members"      ? Members
                      : row.RewardType == "emblem-bg"  ? EmblemFrame
                      : row.RewardType == "emblem-ico" ? EmblemIcon
                                                       : Error;
    if (type == Members) slots += row.RewardValue;
    m_LevelRewardsCache.push_back({row.Level, row.Xp, type, type == Members ? slots : row.RewardValue});
  }
  return m_LevelRewardsCache;
}

int ClanManager::GetMaxClanPossibleMemberSlots() const {
  const auto& rewards = levelRewards();
  for (size_t i = rewards.size(); i-- > 1;)
    if (rewards[i].type == ClanLevelRewardType::Members) return rewards[i].value;
  return 0;
}
int ClanManager::GetNextSlotsUnlockLevel() const {
  const auto& rewards = levelRewards();
  // Row i is taken to belong to level i + 1, so the clan's level is the index of the first row
  // above it: at level 3 the search starts at index 3, which is level 4. A negative level is
  // raised to 0, as the cast would make it a huge index.
  for (size_t i = size_t(m_ClanData ? std::max(m_ClanData->level, 0) : 0); i < rewards.size(); i++)
    if (rewards[i].type == ClanLevelRewardType::Members) return rewards[i].level;
  return -1;
}

ClanManager::EmblemLock ClanManager::IsEmblemUnlocked(EmblemPart part, int id) const {
  const std::vector<EmblemPartRow>& parts = part == EmblemPart::Icon ? emblemIco().rows : emblemBG().rows;
  const auto known = std::ranges::find(parts, id, &EmblemPartRow::ID);
  if (known != parts.end() && known->Owned) return {true, -1};
  const auto type = part == EmblemPart::Icon ? ClanLevelRewardType::EmblemIcon : ClanLevelRewardType::EmblemFrame;
  const auto reward = std::ranges::find_if(
      levelRewards(), [&](const ClanLevelReward& each) { return each.type == type && each.value == id; });
  // INT_MAX stands for an emblem that no level brings. With a reward at level 5, a clan of level 4
  // gets {false, 5} and one of level 5 gets {true, 5}.
  const int lockLevel = reward == levelRewards().end() ? INT_MAX : reward->level;
  return {m_ClanData && m_ClanData->level >= lockLevel, lockLevel};
}

int ClanManager::GetMaxCpFromBattleInfoBox(int trophyRank) const {
  const std::vector<int32_t> points = numberList(m_Tables->tables(), "TrophyRoadCPForBattle");
  return trophyRank >= 0 && trophyRank < int(points.size()) ? points[size_t(trophyRank)] : 1;
}

// ---- What the server tells

void ClanManager::preload(const ClanDataRaw& clan) {
  for (const std::string* text : {&clan.name, &clan.topic, &clan.recruitMessage}) m_FontPreloadManager->AddText(*text);
  m_FontPreloadManager->Commit();
}

void ClanManager::apply(const JsonPart& alliance) {
  m_ClanData = alliance.as<ClanDataRaw>();
  m_NextDataRefresh = m_ClanData->refresh;
  preload(*m_ClanData);
}

void ClanManager::LoadObject(const AnyRecord& data) {
  m_LevelRewardsCache.clear();
  // Kept for the event, which names the clan the player has left, and to see whether the join
  // requests still belong to the loaded clan.
  const std::string former = m_ClanData ? m_ClanData->id : "";
  m_ClanData.reset();
  m_MemberIds.reset();
  m_NextDataRefresh = 0;
  if (const auto* clan = data ? data.as<ClanDataRaw>() : nullptr) {
    m_ClanData = *clan;
    m_NextDataRefresh = clan->refresh;
    preload(*clan);
  }
  if (!m_ClanData || m_ClanData->id != former) m_JoinRequests.clear();
  m_EventAggregator->Publish(ClanStateChanged{m_ClanData.has_value(), m_ClanData ? m_ClanData->id : former});
}

void ClanManager::applyBattle(const Events::BattleRewarded& battle) {
  // These two records go in first, because LoadObject publishes ClanStateChanged and its listeners
  // may read them. For the same reason setClanId comes before LoadObject in both cases below.
  if (battle.result.clanPlayerData) m_Player.Load(battle.result.clanPlayerData.as<ClanPlayerRaw>());
  if (battle.result.clanWar) m_Wars.Load(battle.result.clanWar.as<ClanWarPlayerData>());
  if (!battle.result.clanData) {
    m_PlayerManager->data.setClanId("");
    return LoadObject({});
  }
  const auto clan = battle.result.clanData.as<ClanDataRaw>();
  // Read before LoadObject replaces the record. A clan that is new to the player starts at its
  // present level, so joining one of level 9 is no level-up, while 4 to 5 in the same clan
  // publishes {id, 4, 5}.
  const int before = m_ClanData && m_ClanData->id == clan.id ? m_ClanData->level : clan.level;
  m_PlayerManager->data.setClanId(clan.id);
  LoadObject(clan);
  if (before < clan.level) m_EventAggregator->Publish(Events::ClanLevelUp{clan.id, before, clan.level});
}

// The server says in each record when to ask again.
engine::Task<> ClanManager::ClanDataRefreshRoutine() {
  while (true) {
    co_await engine::seconds(1);
    if (!m_IsInMenu || m_NextDataRefresh <= 0 || now() <= m_NextDataRefresh) continue;
    // Cleared before asking, or the loop would send another request each second until the reply
    // sets a new time.
    m_NextDataRefresh = 0;
    ForceRefreshClanData(false);
  }
}

engine::Task<> ClanManager::ForceRefreshClanDataAsync(bool canOutsideClan) {
  const bool wasInClan = isInClan();
  const std::string former = localClanId();
  const int formerWar = m_ClanData ? m_ClanData->clanWarId : -1;
  if (!canOutsideClan && !wasInClan)
    co_return engine::logInfo("#CLAN# Asked for data update, do nothing because not in clan");

  auto refresh = std::make_shared<Server::RefreshClanDataAction>();
  co_await m_ServerModule->LoadRequest(refresh);
  const DatabaseResultObject* result = refresh->dataBaseResultObject();
  const int code = result ? int(result->id) : 0;
  // These two errors count as an answer: the player is in no clan. After another error the present
  // data stays and a new try is planned; if it happens at 1000, the routine asks again once 1300
  // has passed.
  const bool isInNone =
      code == int(Server::DatabaseErrorCodes::ClanNotIn) || code == int(Server::DatabaseErrorCodes::ClanNotExist);
  if (!refresh->isSuccess() && !isInNone) {
    constexpr int64_t PAUSE = 300;  // seconds until the server is asked again
    m_NextDataRefresh = now() + PAUSE;
    co_return;
  }

  const auto& reply = *refresh->serverResult;
  // In this reply `clanData` is the player's own record and `alliance` the clan's. In a battle's
  // result the clan's record is the one called clanData.
  if (reply.clanData) m_Player.Load(reply.clanData.as<ClanPlayerRaw>());
  if (!refresh->isSuccess() || !reply.alliance) {
    forget();
  } else {
    apply(reply.alliance);
    m_PlayerManager->data.setClanId(m_ClanData->id);
    // Points belong to one war, so the cached ones are out of date once the clan's war id has
    // changed.
    if (wasInClan && m_ClanData->clanWarId != formerWar) m_Profiles->ClearClanPoints();
  }
  // Entering or leaving is told with ClanStateChanged, a new record of the clan with ClanUpdated.
  // A player who was outside and stays there causes no event.
  if (isInClan() != wasInClan)
    m_EventAggregator->Publish(ClanStateChanged{isInClan(), isInClan() ? localClanId() : former});
  else if (m_ClanData) m_EventAggregator->Publish(Events::ClanUpdated{*m_ClanData});
}

void ClanManager::MarkChanged(int memberBalance) {
  if (!isInClan() || !m_ClanData) return;
  m_ClanData->memberCount += memberBalance;
  // Who came or went isn't known here, so the ids are dropped, and GetFullClanData has to learn
  // them anew. With a balance of 0 this is what brings the members' new ranks.
  m_MemberIds.reset();
  m_EventAggregator->Publish(Events::ClanUpdated{*m_ClanData});
}

void ClanManager::LoadJoinRequests(const JsonPart& requests) {
  m_JoinRequests = requests.as<std::vector<FriendRequestData>>();
  m_EventAggregator->Publish(Events::ClanRequestsChanged{});
}

void ClanManager::setNextWarCheck(int64_t time) {
  if (m_ClanWarManager) m_ClanWarManager->LoadRefreshTime(time);
}

// After an error that concerns only the clan, loads the clan's data or its join requests again. `Full` concerns more
// than the clan, and isn't handled here.
void ClanManager::OnClanServerError(const ServerError& error) {
  using enum Server::ClanServerError::DataRefresh;
  const auto* ofClan = dynamic_cast<const Server::ClanServerError*>(&error);
  if (!ofClan || ofClan->dataToRefresh == Full) return;
  if (error.isInfoError()) return ForceRefreshClanData(false);
  const bool areRequestsWrong = ofClan->dataToRefresh == ClanRequest;
  // `canceled` is raised when the player closes the error's message.
  error.canceled.add(this, [this, areRequestsWrong] { (void)reloadAfterError(areRequestsWrong); });
}
// Asks with canOutsideClan true, as the error may mean that the local membership is wrong.
// LoadingFinished follows even if the reload brought nothing.
engine::Task<> ClanManager::reloadAfterError(bool areRequestsWrong) {
  if (areRequestsWrong) co_await GetJoinRequestsAsync();
  else co_await ForceRefreshClanDataAsync(true);
  m_EventAggregator->Publish(Events::LoadingFinished{});
}

}  // namespace QV::Meta
