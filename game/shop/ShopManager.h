#pragma once
#include "game/flow/player/PlayerManager.h"
#include "game/requests/PurchaseServices.h"

namespace QV::Meta {

class AdsManager;
class FreeRewardManager;
class LegendsManager;

// Lets the player pay for something, in whatever way, and sends it. What the features of a purchase are told goes
// through it to them; those that aren't there yet get it with the next download.
class ShopManager : public GameManager, public Server::IShop {
 public:
  void Construct(PlayerManager& playerManager, ServerModule& server, AdsManager& ads, LegendsManager& heroes,
                 FreeRewardManager& freeRewards);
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
  RewardDataRaw CurrencyRowToReward(const std::string&) override { return {}; }
  void PurchaseCrateLocally(const std::string&) override {}
  void PurchaseCurrencyLocally(const std::string&) override {}
  void UpdateCrateData(const JsonPart&) override { later(); }
  void UpdateCurrencyData(const JsonPart&) override { later(); }
  void UpdateDealData(const JsonPart&) override { later(); }
  void UpdatePiggyBankData(const JsonPart&) override { later(); }
  void OfferPurchased(const std::string&, const std::string&) override { later(); }
  bool LoadVip(const JsonPart&, const JsonPart&) override { return later(), false; }
  void LoadClanShop(const JsonPart&) override { later(); }
  void UpdateCalendar(const std::string&, const JsonPart&) override { later(); }
  void SetLegendaryPassState(LegendaryPass) override { later(); }
  void SetTowPass() override { later(); }
  void SetHotwPass() override { later(); }
  void SetHotwShopPurchased(int, int) override { later(); }
  void SetScavengePurchased(int, int) override { later(); }

 private:
  using Purchase = std::shared_ptr<Server::BaseShopServerAction>;
  engine::Task<> PayAndProcess(Purchase purchase);
  engine::Task<> SendToServerAsync(Purchase purchase);
  void fail(const Purchase& purchase, Events::PurchaseCompletedForGui::FinishState why);
  void later() { m_PlayerManager->PlanDataRefresh(); }

  engine::Ref<PlayerManager> m_PlayerManager;
  engine::Ref<ServerModule> m_ServerModule;
  engine::Ref<AdsManager> m_AdsManager;
  engine::Ref<LegendsManager> m_LegendsManager;
  engine::Ref<FreeRewardManager> m_FreeRewards;
};

}  // namespace QV::Meta
