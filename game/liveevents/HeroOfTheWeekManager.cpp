#include "game/liveevents/HeroOfTheWeekManager.h"

#include "engine/core/ComponentClass.h"
#include "game/flow/events/FlowEvents.h"
#include "game/heroes/LegendsManager.h"
#include "game/match/modes/ModeSlotsManager.h"
#include "game/requests/ProgressRequests.h"
#include "game/requests/PurchaseRequests.h"
#include "game/requests/RewardRecord.h"

namespace QV::Meta {

template <class Each> void fields(HeroOfTheWeekTier& r, Each each) {
  each("p", r.points);
  each("r", r.reward);
}
template <class Each> void fields(HotwShopLock& r, Each each) {
  each("data", r.hero);
  each("neg", r.negative);
}
template <class Each> void fields(HotwShopSlot& r, Each each) {
  each("r", r.reward);
  each("cost", r.cost);
  each("num", r.maxToPurchase);
  each("lock", r.lock);
}
template <class Each> void fields(HotwShopGroup& r, Each each) { each("items", r.slots); }
template <class Each> void fields(HeroOfTheWeekDefinition& r, Each each) {
  each("hero", r.hero);
  each("xp", r.xpBonus);
  each("t", r.tiers);
  each("shop", r.shop);
}
template <class Each> void fields(RunningHeroOfTheWeek& r, Each each) {
  each("s", r.startTime);
  each("e", r.endTime);
  each("def", r.definition);
}
template <class Each> void fields(HeroOfTheWeekPlayerData& r, Each each) {
  each("s", r.seen);
  each("pt", r.points);
  each("ncl", r.claimed);
  each("p", r.purchased);
}
JSON_RECORD(RunningHeroOfTheWeek)
JSON_RECORD(HeroOfTheWeekPlayerData)

COMPONENT(HeroOfTheWeekManager)

void HeroOfTheWeekManager::Construct(PlayerManager& playerManager, ServerModule& server,
                                     LocalizationModule& localization, LegendsManager& legends, ModeSlotsManager& modes,
                                     Server::IShop* shop) {
  receive(playerManager, "heroOfTheWeekData");
  playerManager.AddDataObject<HeroOfTheWeekPlayerData>(m_Player, "playerData/eventsData/hotw");
  m_ServerModule = server;
  m_Localization = localization;
  m_LegendsManager = legends;
  m_Modes = modes;
  m_ShopManager = shop;
}

engine::Task<> HeroOfTheWeekManager::InitAsync() {
  Hear<Events::BattleRewarded>([this](const Events::BattleRewarded& battle) {
    if (const auto& week = battle.result.hotwBattleData) countBattle(*week);
  });
  Hear<Events::PurchaseCompletedForGui>([this](const Events::PurchaseCompletedForGui& end) { countPurchase(end); });
  Hear<Events::GameFlowEnterMenu>([this](auto&) { m_IsInMenu = true; });
  Hear<Events::GameFlowLeaveMenu>([this](auto&) { m_IsInMenu = false; });
  (void)HeroOfWeekCheck();
  co_return;
}

void HeroOfTheWeekManager::countBattle(const Server::HeroOfTheWeekBattleData& battle) {
  if (battle.totalPoints >= 0) m_Player.data().points = battle.totalPoints;
  m_PlayerManager->data.wallet.Add(battle.gained, Wallet::Currency::HeroTokens);
  if (battle.startedNew) m_PlayerManager->PlanDataRefresh();
}

// A week that has ended is followed by the next one, though never during a match.
engine::Task<> HeroOfTheWeekManager::HeroOfWeekCheck() {
  constexpr float OFTEN = 1, AGAIN = 60;  // seconds
  while (true) {
    co_await engine::unscaledSeconds(OFTEN);
    if (!m_IsInMenu || m_RawData.endTime == 0 || secondsToEnd() > 0) continue;
    m_EventAggregator->Publish(Events::HotwExpired());
    auto refresh = std::make_shared<Server::RefreshHotwAction>(*m_Localization);
    co_await m_ServerModule->LoadRequest(refresh);
    if (refresh->isSuccess()) {
      Load(refresh->serverResult->definition.as<RunningHeroOfTheWeek>());
      m_Player.Load(refresh->serverResult->playerData.as<HeroOfTheWeekPlayerData>());
      m_EventAggregator->Publish(Events::HotwRefreshed());
    }
    co_await engine::unscaledSeconds(AGAIN);
  }
}

bool HeroOfTheWeekManager::haveActive() const {
  return m_Modes->IsUnlocked("GroupEvents") && hero() && secondsToEnd() > 0 &&
         m_RawData.startTime <= int64_t(m_PlayerManager->serverTime.currentTimeStamp());
}
PlayerLegend* HeroOfTheWeekManager::hero() const {
  return m_LegendsManager->GetPlayerLegend(m_RawData.definition.hero);
}
bool HeroOfTheWeekManager::isHeroOfTheWeek(const PlayerLegend& hero) const {
  return haveActive() && hero.definitionName() == m_RawData.definition.hero;
}
int HeroOfTheWeekManager::secondsToEnd() const {
  return int(m_RawData.endTime - int64_t(m_PlayerManager->serverTime.currentTimeStamp()));
}

int HeroOfTheWeekManager::GetTotalPointsForLevel(int tier) const {
  int sum = 0;
  for (int i = 0; i <= tier; i++) sum += tiers().at(size_t(i)).points;
  return sum;
}
bool HeroOfTheWeekManager::CanClaimAnything() const {
  for (int tier = 0; haveActive() && tier < int(tiers().size()); tier++)
    if (CanClaim(tier)) return true;
  return false;
}

engine::Task<std::optional<PlayerData::Rewards>> HeroOfTheWeekManager::ClaimTier(int tier) {
  if (!haveActive() || !CanClaim(tier)) co_return std::nullopt;
  auto claim = std::make_shared<Server::ClaimHotwServerAction>(tier, false);
  co_return co_await m_PlayerManager->Claim(tiers().at(size_t(tier)).reward, claim,
                                            [&](const PlayerData::Rewards& rewards) {
                                              m_Player.data().claimed.insert(tier);
                                              return Events::HotWRewardClaimed{tier, rewards};
                                            });
}

// ---- What hero tokens buy

std::vector<HeroOfTheWeekManager::Deal> HeroOfTheWeekManager::deals() const {
  std::vector<Deal> all;
  const auto& shop = m_RawData.definition.shop;
  for (int group = 0; m_ShopManager && group < int(shop.size()); group++)
    for (int slot = 0; slot < int(shop[size_t(group)].slots.size()); slot++) {
      const HotwShopSlot& item = shop[size_t(group)].slots[size_t(slot)];
      const PlayerLegend* hero = item.lock ? m_LegendsManager->GetPlayerLegend(item.lock->hero) : nullptr;
      if (!hero || hero->isFound() == item.lock->negative)
        all.push_back({group, slot, item, item.maxToPurchase - bought(group, slot)});
    }
  return all;
}
int HeroOfTheWeekManager::bought(int group, int slot) const {
  const auto& counts = m_Player.data().purchased;
  const bool isKnown = size_t(group) < counts.size() && size_t(slot) < counts[size_t(group)].size();
  return isKnown ? counts[size_t(group)][size_t(slot)] : 0;
}

void HeroOfTheWeekManager::Purchase(const Deal& deal) {
  if (deal.left < 1 || m_Purchase) return;
  m_Buying = deal;
  m_Purchase = std::make_shared<Server::PurchaseHotwShopAction>(*m_ShopManager, deal.item.cost, deal.group, deal.slot);
  m_ShopManager->BuySelfManaged(m_Purchase);
}
void HeroOfTheWeekManager::countPurchase(const Events::PurchaseCompletedForGui& end) {
  if (!m_Purchase || end.action != m_Purchase) return;
  m_Purchase = nullptr;
  if (!end.success()) return;
  auto& counts = m_Player.data().purchased;
  counts.resize(std::max(counts.size(), size_t(m_Buying.group) + 1));
  auto& slots = counts[size_t(m_Buying.group)];
  slots.resize(std::max(slots.size(), size_t(m_Buying.slot) + 1));
  slots[size_t(m_Buying.slot)]++;
  m_EventAggregator->Publish(Events::HotwRefreshed());
}

void HeroOfTheWeekManager::SetHotWSeen() {
  if (!needPopUpHotw()) return;
  m_Player.data().seen = true;
  m_ServerModule->BufferAction(Server::SetHotwSeenCommand());
}

}  // namespace QV::Meta
