#pragma once
#include "game/flow/player/PlayerPart.h"
#include "game/requests/PurchaseServices.h"
#include "game/shop/ShopRecords.h"

struct CurrencyShopRow;

namespace QV::Meta {

class AdsManager;
class FreeRewardManager;
class LegendsManager;

// Lets the player pay for something, in whatever way, and sends it. What the features of a purchase are told goes
// through it to them; those that aren't there yet get it with the next download.
class ShopManager : public GameManager, public PlayerPart<ShopManager, ShopPartDataRaw>, public Server::IShop {
 public:
  void Construct(PlayerManager& playerManager, ServerModule& server, AdsManager& ads, LegendsManager& heroes,
                 FreeRewardManager& freeRewards);

  // ---- Currency
  std::vector<CurrencyShopRow> GetCurrencyForAds() const;  // that can be had now, one of each
  void BuyCurrency(const std::string& slot);

  void BuySelfManaged(std::shared_ptr<Server::BaseShopServerAction> purchase) override;

  EventAggregator& events() override { return *m_EventAggregator; }
  void AddReward(const RewardDataRaw& reward, bool locally) override;
  int32_t GetCurrency(Server::Currency currency) override;
  void SetWeaponPurchased(const std::string& heroId, const std::string& weaponId) override;
  RewardDataRaw ClaimFreeTier(int tier) override;
  void ReplaceFreeTier(int tier, const RewardDataRaw& reward) override;

  void SetNoAdsPurchased() override { later(); }
  void SaveSpend(const JsonPart&) override {}
  void FirstPurchaseDone() override {}
  int TakeMenuSeconds() override { return 0; }
  std::string CrateOfRow(const std::string& slot) override;
  RewardDataRaw CurrencyRowToReward(const std::string& slot) override;
  void PurchaseCrateLocally(const std::string&) override {}
  void PurchaseCurrencyLocally(const std::string& slot) override;
  void UpdateCrateData(const JsonPart&) override { later(); }
  void UpdateCurrencyData(const JsonPart& section) override { Load(section.as<ShopPartDataRaw>()); }
  void UpdateDealData(const JsonPart&) override { later(); }
  void UpdatePiggyBankData(const JsonPart&) override { later(); }
  void OfferPurchased(const std::string&, const std::string&) override { later(); }
  bool LoadVip(const JsonPart&, const JsonPart&) override {
    later();
    return false;
  }
  void LoadClanShop(const JsonPart&) override { later(); }
  void UpdateCalendar(const std::string&, const JsonPart&) override { later(); }
  void SetLegendaryPassState(LegendaryPass) override { later(); }
  void SetTowPass() override { later(); }
  void SetHotwPass() override { later(); }
  void SetHotwShopPurchased(int, int) override {}  // HeroOfTheWeekManager counts them itself
  void SetScavengePurchased(int, int) override { later(); }

 private:
  using Purchase = std::shared_ptr<Server::BaseShopServerAction>;
  engine::Task<> PayAndProcess(Purchase purchase);
  engine::Task<> SendToServerAsync(Purchase purchase);
  void fail(const Purchase& purchase, Events::PurchaseCompletedForGui::FinishState why);
  void later() { m_PlayerManager->PlanDataRefresh(); }
  const CurrencyShopRow* currencyRow(const std::string& slot) const;
  int64_t now() const { return int64_t(m_PlayerManager->serverTime.currentTimeStamp()); }

  engine::Ref<ServerModule> m_ServerModule;
  engine::Ref<AdsManager> m_AdsManager;
  engine::Ref<LegendsManager> m_LegendsManager;
  engine::Ref<FreeRewardManager> m_FreeRewards;
};

}  // namespace QV::Meta
