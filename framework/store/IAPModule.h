#pragma once
// The platform's store, where players pay with real money. It sells one thing at a time. What was paid is an open order
// until the player has got the goods and the order is confirmed:
//
//   StoreAnswer bought = co_await m_IAPModule->BuyProductID("gold.pile");
//   if (bought.order && give(*bought.order)) (void)m_IAPModule->ConfirmPurchase(*bought.order);
//
// An order that isn't confirmed, because the program ended or the game server didn't answer, is there again at the next
// start. One whose payment becomes final later is found by FetchPurchases().

#include <map>
#include <optional>
#include <set>

#include "engine/core/Task.h"
#include "framework/modules/BaseModule.h"
#include "tools/names/Enum.h"
#include "tools/names/Fields.h"

namespace Corvane::Core {

ENUM(IAPProductType, int32_t, consumable, subscription, nonConsumable)

struct StoreItem {
  // currency: such as "EUR"; localizedPrice: as the player's country writes it, such as "4,99 €"
  std::string id, title, currency, localizedPrice;
  double price = 0;
  IAPProductType type = IAPProductType::consumable;
  int freeDays = 0;  // free days at the beginning of this player's subscription
  FIELDS(id, title, currency, localizedPrice, price, type, freeDays)
};

struct StoreOrder {
  std::string receipt;  // by which a game server finds the order
  std::string product, currency;
  double price = 0;
  IAPProductType type = IAPProductType::consumable;
  int64_t bought = 0;  // in seconds since 1970
  // For a subscription: when the paid time ends, in seconds since 1970. The store then renews it, unless the player has
  // ended it.
  int64_t expires = 0;
  bool trial = false, confirmed = false;
  FIELDS(receipt, product, currency, price, type, bought, expires, trial, confirmed)
};

// The store's server sends these failures as numbers, so their order must not change.
enum class StoreFailure {
  PurchasingUnavailable,
  ExistingPurchasePending,
  ProductUnavailable,
  SignatureInvalid,
  UserCancelled,
  PaymentDeclined,
  DuplicateTransaction,
  ValidationFailure,
  StoreNotConnected,
  PurchaseMissing,
  Unknown
};
struct StoreAnswer {
  std::optional<StoreOrder> order;  // none: nothing was paid, or the store can't say yet (IAPModule::isUnclear)
  StoreFailure failure = StoreFailure::Unknown;
};

// The store of the platform on which the game runs. For each platform, a class such as LocalStore implements this
// interface. Its functions throw when they can't reach the store.
struct IPlatformStore {
  virtual ~IPlatformStore() = default;
  virtual engine::Task<std::vector<StoreItem>> fetchProducts(std::vector<std::string> ids) = 0;
  virtual engine::Task<std::vector<StoreOrder>> fetchPurchases() = 0;  // unconfirmed ones, and running subscriptions
  virtual engine::Task<StoreAnswer> Purchase(StoreItem item) = 0;      // asks the player first
  virtual engine::Task<> confirm(std::string receipt) = 0;
  // Opens the page on which the player can end the subscription `product`. If that is empty, the page lists all
  // subscriptions.
  virtual void manageSubscriptions(std::string product) = 0;
};

class IAPModule : public BaseModule {
 public:
  enum class InitState { Idle, Initializing, Success, Failed };
  NEEDS(m_Platform)

  // Fetches the products and the orders that are still open. False: the store can't be reached.
  engine::Task<bool> FinishInitialization(std::set<std::string> products);
  engine::Task<> FetchPurchases();  // fetches the orders again, as a payment may have become final
  // For products that become known only later. If several are added in the same frame, they are fetched together.
  void AddAdditionalProducts(const std::set<std::string>& products);
  InitState initializationState() const { return m_State; }
  engine::Event<> productsFetched;

  const StoreItem* GetProductInformation(const std::string& productId) const;  // none: it isn't sold, or not known yet
  const std::vector<StoreOrder>& purchases() const { return m_Purchases; }
  const StoreOrder* subscription(const std::string& productId) const;  // null: no such subscription is running

  bool isUnclear() const { return m_IsUnclear; }  // the store can't say yet whether the last purchase was paid
  bool isBuyingInApp() const { return m_IsBuying || m_IsUnclear; }
  engine::Task<StoreAnswer> BuyProductID(std::string productId);
  engine::Task<> ConfirmPurchase(StoreOrder order);  // called when the player has got what he paid for
  void manageSubscriptions(const std::string& productId) { m_Platform->manageSubscriptions(productId); }

 private:
  engine::Task<> fetchLater();
  engine::Task<> fetch(std::set<std::string> products);
  void learn(std::vector<StoreOrder> orders);
  engine::Task<std::optional<StoreOrder>> findPaid(std::string productId);

  engine::OptionalRef<IPlatformStore> m_Platform;
  InitState m_State = InitState::Idle;
  bool m_IsBuying = false, m_IsUnclear = false, m_IsFetching = false;
  int m_Sales = 0;               // how many purchases have begun so far
  double m_PendingUntil = 0;     // unscaled time; until then an unclear purchase may still go through
  std::string m_PendingProduct;  // the product of that purchase
  std::map<std::string, StoreItem> m_Products;
  std::set<std::string> m_ToFetch;
  std::vector<StoreOrder> m_Purchases;
  std::map<std::string, bool> m_Given;  // receipts whose goods the player has; true: the store has confirmed it
};

}  // namespace Corvane::Core
