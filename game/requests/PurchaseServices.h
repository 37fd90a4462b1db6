#pragma once
// What purchases need of other features, and the events that tell how a purchase went.

#include "framework/content/Cost.h"
#include "game/requests/Rewards.h"

namespace QV::Server {
class BaseShopServerAction;

struct StoreProduct {
  std::string id, localizedPrice, currencyCode;
  double price = 0;
  std::string receipt;  // of the payment
};
}  // namespace QV::Server

namespace QV::Events {
using namespace Server;

struct ShopUpdated {};
struct VipChangedEvent {};
struct LootboxOpenedEvent {
  std::string lootboxId;
  std::optional<std::vector<RewardDataRaw>> rewards;  // none: not known yet
  int count = 1;
};
struct LootboxOpeningFailed {  // after a LootboxOpenedEvent without rewards: the crate stays closed
  std::string lootboxId;
};
struct PurchaseCompletedForGui {
  enum class FinishState {
    Success,
    Canceled,
    AdNotAwailable,
    PurchaseFailed,
    ProcessingFailed
  } finishState = FinishState::Success;
  std::shared_ptr<const BaseShopServerAction> action;
  std::vector<RewardDataRaw> rewards;
  bool success() const { return finishState == FinishState::Success; }
};
struct PurchaseAnalyticEvent {
  Cost cost;
  std::string category, item;
  std::vector<RewardDataRaw> rewards;
  bool reportCrate = false;  // tells what was in the crate, too
  int batchAmount = 1;
  std::optional<StoreProduct> iapData;     // of a payment with real money
  std::map<Currency, int32_t> currencies;  // the player's balances before the purchase
  std::map<std::string, std::string> customParams;
};

}  // namespace QV::Events

namespace QV::Server {
using namespace Events;

// What purchases call in other features. Most features need no function here: they hear of purchases that were
// published (StoreServices.h).
struct IPurchaseServices {
  virtual ~IPurchaseServices() = default;
  virtual EventAggregator& events() = 0;
  virtual void AddReward(const RewardDataRaw& reward, bool locally) = 0;
  virtual int32_t GetCurrency(Currency currency) = 0;  // the player's balance
  virtual void SetNoAdsPurchased() = 0;
  virtual void SaveSpend(const JsonPart& spend) = 0;
  virtual void FirstPurchaseDone() = 0;
  virtual int takeMenuSeconds() = 0;  // seconds in menus that weren't reported yet

  virtual std::string crateOfRow(const std::string& slot) = 0;
  virtual RewardDataRaw CurrencyRowToReward(const std::string& slot) = 0;
  // These two update the shop's data on this device before the server answers: how often the slot was bought, and when
  // it can be bought again.
  virtual void purchaseCrateLocally(const std::string& slot) = 0;
  virtual void purchaseCurrencyLocally(const std::string& slot) = 0;
  // These three take new data of the shop from the reply to a purchase. An empty part changes nothing.
  virtual void UpdateCrateData(const JsonPart& section) = 0;
  virtual void UpdateCurrencyData(const JsonPart& section) = 0;
  virtual void UpdateDealData(const JsonPart& deals) = 0;

  virtual void SetWeaponPurchased(const std::string& heroId, const std::string& weaponId) = 0;
  virtual RewardDataRaw claimFreeTier(int tier) = 0;  // returns its reward
  virtual void replaceFreeTier(int tier, const RewardDataRaw& reward) = 0;
};

}  // namespace QV::Server
