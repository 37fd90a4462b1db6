#pragma once
// Each week has its hero. Whoever plays him learns faster, and battles earn points that lead up a ladder of rewards.

#include <set>

#include "framework/content/Cost.h"
#include "game/flow/events/HomeEvents.h"
#include "game/flow/player/PlayerPart.h"

namespace QV::Events {
struct HotWRewardClaimed {
  int rewardIndex;
  std::vector<Server::RewardDataRaw> rewards;
};
struct HotwExpired : MainScreenButtonsChanged {};    // and a new one was asked for
struct HotwRefreshed : MainScreenButtonsChanged {};  // it is there, or something of it was bought
struct PurchaseCompletedForGui;
}  // namespace QV::Events

namespace QV::Server {
struct IShop;
class BaseShopServerAction;
}  // namespace QV::Server

namespace QV::Meta {
class LegendsManager;
class ModeSlotsManager;
class PlayerLegend;

struct HeroOfTheWeekTier {
  int32_t points = 0;  // from the one before
  RewardDataRaw reward;
};
// What is sold for hero tokens while the week lasts.
struct HotwShopLock {  // who has the hero can't buy it; or only he can
  std::string hero;
  bool negative = false;
};
struct HotwShopSlot {
  RewardDataRaw reward;
  Server::Cost cost;
  int32_t maxToPurchase = 1;
  std::optional<HotwShopLock> lock;
};
struct HotwShopGroup {
  std::vector<HotwShopSlot> slots;
};
struct HeroOfTheWeekDefinition {
  std::string hero;
  float xpBonus = 1;  // how much faster one learns with him
  std::vector<HeroOfTheWeekTier> tiers;
  std::vector<HotwShopGroup> shop;
};
struct RunningHeroOfTheWeek {
  int64_t startTime = 0, endTime = 0;
  HeroOfTheWeekDefinition definition;
};
struct HeroOfTheWeekPlayerData {
  bool seen = false;
  int32_t points = 0;
  std::set<int32_t> claimed;
  std::vector<std::vector<int32_t>> purchased;  // how often, by group and slot
};

class HeroOfTheWeekManager : public GameManager, public PlayerPart<HeroOfTheWeekManager, RunningHeroOfTheWeek> {
 public:
  void Construct(PlayerManager& playerManager, ServerModule& server, LocalizationModule& localization,
                 LegendsManager& legends, ModeSlotsManager& modes, Server::IShop* shop);
  engine::Task<> InitAsync() override;

  bool haveActive() const;  // it runs, and the player may take part in events
  PlayerLegend* hero() const;
  bool isHeroOfTheWeek(const PlayerLegend& hero) const;
  float multiplier() const { return m_RawData.definition.xpBonus; }
  int secondsToEnd() const;

  const std::vector<HeroOfTheWeekTier>& tiers() const { return m_RawData.definition.tiers; }
  int currentPoints() const { return m_Player.data().points; }
  int GetTotalPointsForLevel(int tier) const;  // also those of all tiers below it
  bool IsClaimed(int tier) const { return m_Player.data().claimed.contains(tier); }
  bool CanClaim(int tier) const { return !IsClaimed(tier) && currentPoints() >= GetTotalPointsForLevel(tier); }
  bool CanClaimAnything() const;
  engine::Task<std::optional<PlayerData::Rewards>> ClaimTier(int tier);  // none: nothing to show, or it failed
  struct Deal {
    int group, slot;
    HotwShopSlot item;
    int left;  // that can still be bought
  };
  std::vector<Deal> deals() const;  // those that the player may see
  void Purchase(const Deal& deal);  // one after the other; PurchaseCompletedForGui tells how it ended

  bool needPopUpHotw() const { return haveActive() && !m_Player.data().seen; }
  void SetHotWSeen();

 private:
  struct OfPlayer : DataAccessObject<OfPlayer, HeroOfTheWeekPlayerData> {
    const HeroOfTheWeekPlayerData& data() const { return m_RawData; }
    HeroOfTheWeekPlayerData& data() { return m_RawData; }
  };
  void countBattle(const Server::HeroOfTheWeekBattleData& battle);
  engine::Task<> HeroOfWeekCheck();
  int bought(int group, int slot) const;
  void countPurchase(const Events::PurchaseCompletedForGui& end);

  OfPlayer m_Player;
  engine::Ref<ServerModule> m_ServerModule;
  engine::Ref<LocalizationModule> m_Localization;
  engine::Ref<LegendsManager> m_LegendsManager;
  engine::Ref<ModeSlotsManager> m_Modes;
  Server::IShop* m_ShopManager = nullptr;
  std::shared_ptr<Server::BaseShopServerAction> m_Purchase;  // that still runs
  Deal m_Buying{};
  bool m_IsInMenu = false;
};

}  // namespace QV::Meta
