#pragma once
// Sells the shop's own goods, and those of other features. Also knows the prices and what the player has bought.
//
//   auto wait = Wait();
//   const bool isBought = co_await m_ShopManager->TryBuyCrate("CrateWood");
//
// A feature with goods of its own creates the purchase (PurchaseRequests.h) and passes it to buy().

#include "framework/content/tables/ShopTables.h"
#include "game/flow/events/IShopShelf.h"
#include "game/flow/player/PlayerPart.h"
#include "game/requests/StoreServices.h"
#include "game/shop/ShopRecords.h"

class ConfigurationsModule;
namespace QV {
struct IInbox;
class IOffers;
}  // namespace QV
namespace QV::Events {
struct PurchaseBonusUsed {};  // the first purchase has earned its bonus, which comes as a letter in the inbox
}  // namespace QV::Events

namespace QV::Meta {

class AdsManager;
class BoostersManager;
class FreeRewardManager;
class LegendsManager;
class PlayerLegend;
struct BoosterInDeck;

class ShopManager : public GameManager,
                    public PlayerPart<ShopManager, ShopDataRaw>,
                    public Server::IPayDesk,
                    public Server::IStoreSeller {
 public:
  using Purchase = std::shared_ptr<Server::BaseShopServerAction>;
  NEEDS(m_ServerModule, m_Tables, m_AdsManager, m_LegendsManager, m_Boosters, m_FreeRewards, m_Offers, m_Inbox, m_Store,
        m_MenuTime, m_Shelves)
  void Construct(PlayerManager& playerManager);
  engine::Task<> InitAsync() override;

  // ---- To buy. Each returns whether the player got it; a dialog tells him if something can't be had now.
  engine::Task<bool> buy(Purchase purchase) override;
  void BuySelfManaged(Purchase purchase) override { (void)PayAndProcess(std::move(purchase)); }
  engine::Task<bool> SendToServerAsync(Purchase purchase) override;
  engine::Task<bool> TryBuyCrate(std::string slot, bool multi = false);
  void showCrate(const std::string& slot);  // shows what may be in the crate, and its prices
  engine::Task<bool> TryBuyCurrency(std::string slot);
  engine::Task<bool> TryBuyDailyDeal(int index);
  engine::Task<bool> PurchaseWeapon(PlayerLegend& hero, std::string weaponId);
  void ShowErrorDialog();  // tells that something can't be had any more

  // ---- What there is
  const ShopPartDataRaw& crateShop() const { return m_RawData.crateData; }
  const CurrencyShopRaw& currencyShop() const { return m_RawData.currencyData; }
  const std::vector<DailyDealRaw>& dailyDeals() const { return m_RawData.dailyDeals.dailyDeals; }
  const ShopDataRaw& record() const { return m_RawData; }
  const std::vector<CrateShopRow>& crateConfig() const;
  const std::vector<CurrencyShopRow>& currencyConfig() const;
  // Until the player has unlocked boosters, crates that hold nothing else are left out.
  std::vector<CrateShopRow> GetVisibleShopCrateRows() const;
  std::vector<CurrencyShopRow> GetCurrencyForAds() const;  // packs that can be had for an ad now, one for each currency

  Server::Cost GetCrateCost(const CrateShopRow& row) const;  // the price of the next crate
  Server::Cost GetCrateMultipleCost(const CrateShopRow& row) const;
  int GetCrateMultipleCount(const CrateShopRow& row) const;  // below 2: they are only sold singly
  Server::Cost GetCurrencyCost(const CurrencyShopRow& row) const;
  static RewardDataRaw CrateRowToReward(const CrateShopRow& row);
  // While an event raises the amount, subRewards holds the usual amount: windows show it beside the raised one.
  RewardDataRaw CurrencyRowToReward(const CurrencyShopRow& row) const;
  // None: packs of this currency hold the usual amount.
  const CurrencyEventDataRaw* GetActiveCurrencyEvent(Server::Currency currency) const;
  bool IsSpecificCurrencyInCurrencyShop(Server::Currency currency) const;
  bool IsSpecificBoosterInShop(const BoosterInDeck& booster) const;  // as one of today's deals

  // ---- What is new
  bool shopUnlocked() const;  // true from the player's first special offer on
  bool NeedShowBadgeForCrate(const CrateShopRow& row) const;
  bool NeedShowBadgeForCurrency(const CurrencyShopRow& row) const;
  bool NeedShowBadgeForAnyCrate() const;
  bool NeedShowBadgeForAnyCurrency() const;
  bool needShowBadgeForDailyDeals() const { return !m_RawData.dailyDeals.wasShown && !dailyDeals().empty(); }
  bool needShowBadgeForAnything() const;
  void SetCrateAsShown(const std::string& slot);
  void SetCurrencyAsShown(const std::string& slot);
  void SetDailyDealsShown();

  bool isAnyDailyDealFree() const;
  bool isAnyCrateFree() const;
  bool isAnyCurrencyFree() const;
  bool isAnythingInShopForFree() const { return isAnyDailyDealFree() || isAnyCrateFree() || isAnyCurrencyFree(); }

  // ---- The first payment brings something more, for some days after the shop has opened
  void SetShopUnlocked();  // starts the time of this bonus, unless the shop was unlocked before
  int FirstPurchaseBonusRemainingSeconds() const { return int(double(m_RawData.firstPurchaseRewardTimer) - now()); }
  bool HasFirstPurchaseBonus() const { return double(m_RawData.firstPurchaseRewardTimer) > now(); }
  std::vector<RewardDataRaw> GetFirstPurchaseBonusRewards() const;

  void addGoods(std::map<std::string, MakePurchase>& byProduct) override;

  // ---- What purchases change
  EventAggregator& events() override { return *m_EventAggregator; }
  void AddReward(const RewardDataRaw& reward, bool locally) override;
  int32_t GetCurrency(Server::Currency currency) override;
  void SetNoAdsPurchased() override;
  void SaveSpend(const JsonPart& spend) override;
  bool wasGiven(const std::string& product, int64_t boughtAt) const override;
  void FirstPurchaseDone() override;
  int takeMenuSeconds() override { return m_MenuTime ? m_MenuTime->takeMenuSeconds() : 0; }
  std::string crateOfRow(const std::string& slot) override;
  RewardDataRaw CurrencyRowToReward(const std::string& slot) override;
  void purchaseCrateLocally(const std::string& slot) override;
  void purchaseCurrencyLocally(const std::string& slot) override;
  void UpdateCrateData(const JsonPart& section) override;
  void UpdateCurrencyData(const JsonPart& section) override;
  void UpdateDealData(const JsonPart& deals) override;
  void SetWeaponPurchased(const std::string& heroId, const std::string& weaponId) override;
  RewardDataRaw claimFreeTier(int tier) override;
  void replaceFreeTier(int tier, const RewardDataRaw& reward) override;

 protected:
  void OnLoaded() override { m_EventAggregator->Publish(Events::ShopUpdated{}); }

 private:
  using FinishState = Events::PurchaseCompletedForGui::FinishState;
  engine::Task<bool> PayAndProcess(Purchase purchase);
  // `price` is 0 if the player has already paid, in the store or by watching an ad.
  engine::Task<bool> buy(Purchase purchase, int32_t price, Server::Currency currency);
  engine::Task<bool> refuse(const std::string& why);
  bool fail(const Purchase& purchase, FinishState why);  // returns false
  engine::Task<> TimeCheckRoutine();
  Events::ShopTimePass passedBetween(double last, double now) const;

  ConfigurationsModule& tables() const;
  const CrateShopRow* crateRow(const std::string& slot) const;
  const CurrencyShopRow* currencyRow(const std::string& slot) const;
  double now() const { return m_PlayerManager->serverTime.currentTimeStamp(); }
  template <class Part> void replace(Part& known, const JsonPart& newer);

  engine::Ref<ServerModule> m_ServerModule;
  engine::Ref<TablesModule> m_Tables;
  engine::Ref<AdsManager> m_AdsManager;
  engine::Ref<LegendsManager> m_LegendsManager;
  engine::Ref<BoostersManager> m_Boosters;
  engine::Ref<FreeRewardManager> m_FreeRewards;
  engine::OptionalRef<IOffers> m_Offers;
  engine::OptionalRef<IInbox> m_Inbox;
  engine::OptionalRef<Server::IStore> m_Store;
  engine::OptionalRef<Server::IMenuTime> m_MenuTime;
  std::vector<IShopShelf*> m_Shelves;
  std::optional<engine::Task<bool>> m_Buying;  // the latest purchase that a window waits for
  bool m_IsInMenu = false;
};

}  // namespace QV::Meta
