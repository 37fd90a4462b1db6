#pragma once
// Each week has its hero. Players who play this hero earn more experience with him, and their battles earn points that
// lead up a ladder of rewards. The hero also joins some battles as a boss, who drops tokens for the shop of the week.

#include "game/flow/events/IHeroBosses.h"
#include "game/liveevents/LadderEvent.h"
#include "game/liveevents/TokenShop.h"
#include "game/requests/BattleRequests.h"

namespace QV::Events {
struct HotWRewardClaimed : LadderRewardClaimed {
  using LadderRewardClaimed::LadderRewardClaimed;
};
struct HotWPassPurchased : LiveEventsChanged {};
struct HotWShopSeen : LiveEventsChanged {};
struct HotwStarted : LiveEventsChanged {};
struct HotwExpired : LiveEventsChanged {};    // the week is over
struct HotwRefreshed : LiveEventsChanged {};  // the next week has come from the server
}  // namespace QV::Events

namespace QV::Meta {
class ModeSlotsManager;
class PlayerLegend;

class HeroOfTheWeekManager : public LadderEvent, public TokenShop, public IHeroBosses {
 public:
  NEEDS(m_Tables, m_LegendsManager, m_Modes)
  void Construct(PlayerManager& playerManager);
  engine::Task<> InitAsync() override;
  void DoUpdate() override;

  bool haveActive() const { return isRunning(); }
  bool canBossModifier() const override;  // whether the hero may be a boss now; the player needn't have unlocked events
  PlayerLegend* hero() const;  // the hero of the week, also before and after his week; null: the server named none
  bool isHeroOfTheWeek(const PlayerLegend& hero) const;
  float multiplier() const;  // for the experience that this hero earns
  void SetHotWSeen();

  Server::Currency currency() const override { return Server::Currency::HeroTokens; }
  bool NeedShowShopRedBadge() const { return isRunning() && !m_PlayerData.data().shopSeen && !groups().empty(); }
  void SetShopSeen();

  // If a calendar (CalendarsManager.h) offers this hero, it has the same id as the hero's week.
  const std::string& calendarId() const { return progress().eventId; }

  void addGoods(std::map<std::string, MakePurchase>& byProduct) override;

  void Load(RunningHeroOfTheWeek week) { m_RawData.Load(std::move(week)); }

 private:
  const TowDefinition& definition() const override { return week(); }
  const HeroOfTheWeekDefinition& week() const { return m_RawData.data().definition; }
  const LadderPlayerData& progress() const override { return m_PlayerData.data(); }
  Times times() const override { return {m_RawData.data().startTime, m_RawData.data().endTime}; }
  bool hasEvents() const;  // whether the player has unlocked events
  bool isUnlocked() const override;
  LiveEventCard card() const override;
  void open() const override;
  void onBegun() override { m_EventAggregator->Publish(Events::HotwStarted{}); }
  void onExpired() override { m_EventAggregator->Publish(Events::HotwExpired{}); }
  std::shared_ptr<Claim> claimOf(int tier, bool isPass) const override;
  void tellClaimed(int tier, bool isPass, const PlayerData::Rewards& rewards) const override;
  LadderEvent::PurchaseAction purchaseOfPass(const Server::Cost& cost) override;

  const TokenDefinition* wares() const override { return isRunning() ? &week() : nullptr; }
  const TokenPlayerData& bought() const override { return m_PlayerData.data(); }
  const LegendsManager& heroes() const override;
  Server::IPayDesk* payDesk() const override { return m_ShopManager; }
  LadderEvent::PurchaseAction purchaseOf(int group, int slot, const Server::Cost& cost) const override;

  void countBattle(const Server::HeroOfTheWeekBattleData& battle);
  engine::Task<> RefreshHotw();

  Part<RunningHeroOfTheWeek> m_RawData;
  Part<HeroOfTheWeekPlayerData> m_PlayerData;
  engine::Ref<TablesModule> m_Tables;
  engine::Ref<LegendsManager> m_LegendsManager;
  engine::Ref<ModeSlotsManager> m_Modes;
  double m_NextRefresh = 0;
};

}  // namespace QV::Meta
