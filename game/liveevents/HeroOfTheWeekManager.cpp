/*
 * Keeps the hero's week and the player's progress in it as two separate parts of data. Battles and
 * purchases arrive as events and change the progress; other code hears of changes through the
 * event aggregator. The base LadderEvent gets from here the requests, texts and times that belong
 * to this week. Once the week is over, DoUpdate() asks the server for the next one, and the answer
 * replaces both parts.
 */
#include "game/liveevents/HeroOfTheWeekManager.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Time.h"
#include "framework/content/tables/ConstantTables.h"
#include "framework/tables/TablesModule.h"
#include "framework/texts/NumberFormatting.h"
#include "game/flow/events/OpenLiveEvents.h"
#include "game/flow/events/SocialEvents.h"
#include "game/heroes/LegendsManager.h"
#include "game/match/modes/ModeSlotsManager.h"
#include "game/requests/ProgressRequests.h"
#include "game/requests/PurchaseRequests.h"

namespace QV::Meta {

COMPONENT(HeroOfTheWeekManager)

void HeroOfTheWeekManager::Construct(PlayerManager& playerManager) {
  playerManager.AddDataObject<RunningHeroOfTheWeek>(m_RawData, "heroOfTheWeekData");
  playerManager.AddDataObject<HeroOfTheWeekPlayerData>(m_PlayerData, "playerData/eventsData/hotw");
}

engine::Task<> HeroOfTheWeekManager::InitAsync() {
  // Battles without data for the hero of the week leave the progress alone.
  hear<Events::BattleRewarded>([this](const Events::BattleRewarded& battle) {
    if (const auto& week = battle.result.hotwBattleData) countBattle(*week);
  });
  hear<Server::BuyHotwPassAction>([this](auto&) {
    m_PlayerData.data().havePass = true;
    m_EventAggregator->Publish(Events::HotWPassPurchased{});
  });
  hear<Server::PurchaseHotwShopAction>([this](const Server::PurchaseHotwShopAction& purchase) {
    // Group and index are those given to the action in purchaseOf(), so the count goes to the slot
    // that was bought.
    m_PlayerData.data().SetPurchased(purchase.group, purchase.index);
    m_EventAggregator->Publish(Events::LiveEventsChanged{});
  });
  return LadderEvent::InitAsync();
}

// Points and the day's tokens are totals from the server and replace the old values, while the
// gained tokens are added to the wallet. Counting a battle twice would therefore add its tokens
// twice. A negative total leaves the points as they are.
void HeroOfTheWeekManager::countBattle(const Server::HeroOfTheWeekBattleData& battle) {
  if (battle.totalPoints >= 0) m_PlayerData.data().points = battle.totalPoints;
  m_PlayerData.data().gainedToday = battle.afterBattle;
  m_PlayerManager->data.wallet.Add(battle.gained, currency());
  if (battle.startedNew) m_PlayerManager->PlanDataRefresh();
}

// ---- The week

bool HeroOfTheWeekManager::hasEvents() const { return m_Modes->IsUnlocked(PlayerModeSlotsRaw::EVENT_GROUP); }
bool HeroOfTheWeekManager::isUnlocked() const { return hasEvents() && hero(); }
// Works from the times alone; the exact seconds of start and end don't count as within the week.
bool HeroOfTheWeekManager::canBossModifier() const {
  return week().heroBoss && double(times().start) < now() && now() < double(times().end);
}
PlayerLegend* HeroOfTheWeekManager::hero() const { return m_LegendsManager->GetPlayerLegend(week().hero); }
bool HeroOfTheWeekManager::isHeroOfTheWeek(const PlayerLegend& hero) const {
  return isRunning() && hero.definitionName() == week().hero;
}
float HeroOfTheWeekManager::multiplier() const {
  const auto* usual = m_Tables->tables().need<DecimalNumbers>().GetRow("HeroOfTheWeekXpMultiplier");
  // Outside the week the table's usual factor applies. If the table has no such row, the week's
  // own bonus is used then, too.
  return isRunning() || !usual ? week().xpBonus : usual->Value;
}

// Needs a hero, as hero() is used without a test for null; isUnlocked() includes that test.
LiveEventCard HeroOfTheWeekManager::card() const {
  // Only the part above 1 is shown: a factor of 1.5 is passed on as 0.5.
  const std::string more = NumberFormatting::FormatPercent(multiplier() - 1);
  return {.type = SocialEventType::HeroOfTheWeek,
          .id = progress().eventId,
          .name = m_Localization->Localize("ID_HeroOfTheWeek"),
          .text = m_Localization->LocalizeFormat("ID_HotWDescriptionXY", hero()->name(), more),
          .mesh = hero()->definitionName(),
          .picture = week().previewIcon,
          .canClaim = CanClaimAnything(),
          .isNew = needPopUp() || NeedShowShopRedBadge()};
}
void HeroOfTheWeekManager::open() const { m_EventAggregator->Publish(Events::OpenHeroOfTheWeek{}); }

void HeroOfTheWeekManager::SetHotWSeen() {
  if (!needPopUp()) return;
  // The flag is set before the event goes out, so that listeners already read the new state.
  m_PlayerData.data().seen = true;
  m_ServerModule->BufferAction(Server::SetHotwSeenCommand());
  m_EventAggregator->Publish(Events::LiveEventsChanged{});
}
void HeroOfTheWeekManager::SetShopSeen() {
  // Sets the flag and looks at its old value in one step, so repeated calls send no further
  // command.
  if (std::exchange(m_PlayerData.data().shopSeen, true)) return;
  m_ServerModule->BufferAction(Server::SetHotwShopSeenCommand());
  m_EventAggregator->Publish(Events::HotWShopSeen{});
}

// ---- The next week

// Once the hero's week is over, asks the server for the next hero, and again each minute until there is one.
void HeroOfTheWeekManager::DoUpdate() {
  constexpr double AGAIN = 60;  // seconds
  LadderEvent::DoUpdate();
  if (!isOver() || !hasEvents() || engine::Time::unscaledNow() < m_NextRefresh) return;
  // The time is moved on before the request starts, because updates go on while it is under way
  // and each would otherwise send another.
  m_NextRefresh = engine::Time::unscaledNow() + AGAIN;
  (void)RefreshHotw();
}

engine::Task<> HeroOfTheWeekManager::RefreshHotw() {
  auto refresh = std::make_shared<Server::RefreshHotwAction>(*m_Localization);
  co_await m_ServerModule->LoadRequest(refresh);
  // After a failure the old week and progress stay, and DoUpdate() tries again when the minute is
  // up.
  if (!refresh->isSuccess()) co_return;
  // Week and progress are both replaced before the first event is published; otherwise listeners
  // could see the new hero with the old points.
  m_RawData.Load(refresh->serverResult->definition.as<RunningHeroOfTheWeek>());
  m_PlayerData.Load(refresh->serverResult->playerData.as<HeroOfTheWeekPlayerData>());
  if (const auto& message = refresh->serverResult->message)
    m_EventAggregator->Publish(Events::InboxMessageArrived{*message});
  m_EventAggregator->Publish(Events::HotwRefreshed{});
  m_EventAggregator->Publish(Events::ShopUpdated{});  // the new week's pass may be another product of the store
}

// ---- Requests to the server

std::shared_ptr<LadderEvent::Claim> HeroOfTheWeekManager::claimOf(int tier, bool isPass) const {
  return std::make_shared<Server::ClaimHotwServerAction>(tier, isPass);
}
void HeroOfTheWeekManager::tellClaimed(int tier, bool isPass, const PlayerData::Rewards& rewards) const {
  m_EventAggregator->Publish(Events::HotWRewardClaimed(tier, isPass, rewards));
}
LadderEvent::PurchaseAction HeroOfTheWeekManager::purchaseOfPass(const Server::Cost& cost) {
  return std::make_shared<Server::BuyHotwPassAction>(*m_ShopManager, cost);
}
const LegendsManager& HeroOfTheWeekManager::heroes() const { return *m_LegendsManager; }
LadderEvent::PurchaseAction HeroOfTheWeekManager::purchaseOf(int group, int slot, const Server::Cost& cost) const {
  return std::make_shared<Server::PurchaseHotwShopAction>(*m_ShopManager, cost, group, slot);
}

// Some deals of the week's shop may cost real money: these are products of the store.
void HeroOfTheWeekManager::addGoods(std::map<std::string, MakePurchase>& byProduct) {
  LadderEvent::addGoods(byProduct);
  const auto& shop = week().shop;
  // Without a shop manager no slots are added, since purchaseOf() dereferences it.
  for (int group = 0; m_ShopManager && group < int(shop.size()); group++)
    for (int slot = 0; slot < int(shop[size_t(group)].slots.size()); slot++) {
      const Server::Cost& cost = shop[size_t(group)].slots[size_t(slot)].cost;
      // The function stored here keeps the position of the slot and a pointer to this manager, not
      // the deal itself. It must not outlive the manager, and its position refers to the shop as
      // it is now. The price is handed in when the purchase is made.
      if (cost.isInapp() && !cost.inappId.empty())
        byProduct[cost.inappId] = [=, this](const Server::Cost& price) { return purchaseOf(group, slot, price); };
    }
}

}  // namespace QV::Meta
