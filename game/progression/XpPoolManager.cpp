/*
 * Keeps the client's copy of the experience pool current between two answers of the server. A
 * battle result replaces the whole record, while GetValuesForUI adds the refills that have come
 * due and stores them in it. RefillByAd and ScheduleNotifications therefore start from
 * GetValuesForUI, not from the stored numbers.
 */
#include "game/progression/XpPoolManager.h"

#include "engine/core/ComponentClass.h"
#include "framework/content/Constants.h"
#include "framework/tables/TablesModule.h"
#include "game/flow/player/BattleAnalyticsData.h"
#include "game/progression/AdsManager.h"
#include "game/requests/BattleRequests.h"
#include "game/requests/ProgressRequests.h"

namespace QV::Meta {

COMPONENT(XpPoolManager)

void XpPoolManager::Construct(PlayerManager& playerManager) {
  receive(playerManager, "playerData/xpPool");
  playerManager.data.onReward(RewardType::XpDoubler, this,
                              [this](const RewardDataRaw& reward) { m_RawData.xpDoubler += reward.amount; });
}

engine::Task<> XpPoolManager::InitAsync() {
  hear<Events::BattleRewarded>([this](const Events::BattleRewarded& battle) {
    if (battle.result.xpPool) Load(battle.result.xpPool.as<XpPoolRaw>());
  });
  co_return;
}

int XpPoolManager::number(const std::string& name) const {
  bool hasVip = m_VipManager && m_VipManager->haveActiveVip();
  return generalNumber(m_Tables->tables(), hasVip ? name + "VIP" : name);
}

// The pool fills in whole ticks; what has passed of the next tick isn't lost.
XpPoolManager::Level XpPoolManager::GetValuesForUI() {
  // With a tick of 60 and 150 seconds gone, two refills are added and the timestamp moves on by
  // 120, so 30 seconds already count towards the next one.
  auto now = int64_t(m_PlayerManager->serverTime.currentTimeStamp());
  int64_t ticks = fillTick() > 0 ? (now - m_RawData.onTimestamp) / fillTick() : 0;
  int64_t filled = m_RawData.xp + fillXp() * ticks;
  // A full pool restarts its clock at now, so time spent full doesn't turn into refills later. An
  // amount above the maximum is kept, for instance when the VIP size no longer applies.
  if (filled >= maxXp()) {
    m_RawData.xp = std::max(m_RawData.xp, maxXp());
    m_RawData.onTimestamp = now;
    return {m_RawData.xp, NEVER, true};
  }
  m_RawData.xp = int32_t(filled);
  m_RawData.onTimestamp += ticks * fillTick();
  return {m_RawData.xp, fillTick() > 0 ? m_RawData.onTimestamp + fillTick() : NEVER};
}

bool XpPoolManager::isUnlocked() const {
  return m_PlayerManager->data.battleAnalytics().GetTotalPlayedBattles() >
         generalNumber(m_Tables->tables(), "BattlesToUnlockXpPool");
}
int XpPoolManager::fillAd() const { return generalNumber(m_Tables->tables(), "XpPoolAdFill"); }
bool XpPoolManager::canAd() const {
  return m_RawData.fullyUsed && m_RawData.watchedAds < generalNumber(m_Tables->tables(), "XpPoolAdLimit");
}

engine::Task<> XpPoolManager::RefillByAd() {
  if (!canAd()) co_return;
  const bool isWatched = co_await m_AdsManager->ShowRewardedAd("xppool");
  if (!isWatched) co_return;
  // Has to come before the copy below, because it updates both the amount and the timestamp in
  // m_RawData.
  const int xp = GetValuesForUI().xp;  // including what has come by itself
  XpPoolRaw pool = m_RawData;
  pool.watchedAds++;
  pool.xp = std::min(xp + fillAd(), maxXp());
  m_ServerModule->BufferAction(Server::XpPoolRefillCommand());
  Load(pool);
}

std::vector<LocalNotificationDefinition> XpPoolManager::ScheduleNotifications(bool allowed) {
  const Level pool = GetValuesForUI();
  if (!allowed || !isUnlocked() || pool.nextRefill == NEVER) return {};
  // With a maximum of 100, 35 in the pool and 20 per refill this gives 64 / 20 = 3: the next
  // refill makes 55, three more make 115, which fills it.
  const int later = (maxXp() - pool.xp - 1) / std::max(1, fillXp());  // how many refills it takes after the next one
  return {LocalNotificationDefinition::in(secondsUntil(pool.nextRefill) + later * fillTick(), "XpPool")};
}

}  // namespace QV::Meta
