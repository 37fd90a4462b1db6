#include "framework/store/IAPModule.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"

namespace Corvane::Core {
using engine::logError, engine::logInfo, engine::Time;

COMPONENT(IAPModule)

namespace {
struct Scope {  // sets a flag until a block ends, however that ends
  explicit Scope(bool& flag) : flag(flag) { flag = true; }
  ~Scope() { flag = false; }
  bool& flag;
};
}  // namespace

engine::Task<bool> IAPModule::FinishInitialization(std::set<std::string> products) {
  if (!m_Platform || m_State == InitState::Initializing) co_return false;
  m_State = InitState::Initializing;
  try {
    co_await fetch(std::move(products));
    std::vector<StoreOrder> orders = co_await m_Platform->fetchPurchases();
    learn(std::move(orders));
    m_State = InitState::Success;
    logInfo("#IAP# OnInitialized, orders: " + std::to_string(m_Purchases.size()));
  } catch (...) {
    engine::logCaught("#IAP# initialization");
    m_State = InitState::Failed;
  }
  co_return m_State == InitState::Success;
}

engine::Task<> IAPModule::fetch(std::set<std::string> products) {
  std::vector<std::string> ids(products.begin(), products.end());
  const std::vector<StoreItem> found = co_await m_Platform->fetchProducts(std::move(ids));
  for (const StoreItem& item : found) m_Products[item.id] = item;
}

// The fetched list replaces m_Purchases. If a purchase began during the fetch, its order could be lost or stored twice,
// so the list is fetched again.
engine::Task<> IAPModule::FetchPurchases() {
  if (m_State != InitState::Success) co_return;
  try {
    for (bool isLatest = false; !isLatest;) {
      if (m_IsBuying) co_await engine::until([this] { return !m_IsBuying; });
      const int sales = m_Sales;
      std::vector<StoreOrder> orders = co_await m_Platform->fetchPurchases();
      isLatest = sales == m_Sales;
      if (isLatest) learn(std::move(orders));
    }
  } catch (const std::exception& error) {  // the next download of the player's data fetches them again
    logInfo(std::string("#IAP# orders aren't known now: ") + error.what());
  }
}

void IAPModule::learn(std::vector<StoreOrder> orders) {
  const std::vector<StoreOrder> former = std::exchange(m_Purchases, std::move(orders));
  for (StoreOrder& order : m_Purchases) {
    order.confirmed |= m_Given.contains(order.receipt);
    const bool isNew = std::ranges::find(former, order.receipt, &StoreOrder::receipt) == former.end();
    if (isNew && order.product == m_PendingProduct) m_PendingUntil = 0;  // the unclear purchase went through
  }
  m_IsUnclear = Time::unscaledNow() < m_PendingUntil;
}

void IAPModule::AddAdditionalProducts(const std::set<std::string>& products) {
  for (const std::string& id : products)
    if (!m_Products.contains(id)) m_ToFetch.insert(id);
  if (!m_ToFetch.empty() && !m_IsFetching && m_State == InitState::Success) (void)fetchLater();
}
engine::Task<> IAPModule::fetchLater() {
  const Scope fetching(m_IsFetching);
  while (!m_ToFetch.empty()) {
    co_await engine::unscaledSeconds(0.1);
    try {
      co_await fetch(std::exchange(m_ToFetch, {}));
    } catch (...) {
      engine::logCaught("#IAP# product fetch");
      co_return;
    }
  }
  productsFetched();
}

const StoreItem* IAPModule::GetProductInformation(const std::string& productId) const {
  const auto found = m_Products.find(productId);
  return found == m_Products.end() ? nullptr : &found->second;
}
const StoreOrder* IAPModule::subscription(const std::string& productId) const {
  const StoreOrder* latest = nullptr;
  for (const StoreOrder& order : m_Purchases)
    if (order.product == productId && order.type == IAPProductType::subscription) latest = &order;
  return latest;
}

engine::Task<StoreAnswer> IAPModule::BuyProductID(std::string productId) {
  if (isBuyingInApp()) co_return StoreAnswer{{}, StoreFailure::ExistingPurchasePending};
  if (m_State != InitState::Success) co_return StoreAnswer{{}, StoreFailure::StoreNotConnected};
  const Scope buying(m_IsBuying);
  m_Sales++;
  const std::vector<StoreOrder> former = m_Purchases;
  for (const StoreOrder& order : former) {
    const auto given = m_Given.find(order.receipt);
    if (given == m_Given.end() || given->second) continue;
    const engine::Task<> confirmation = ConfirmPurchase(order);
    // The store doesn't sell a product again while an order for it is open.
    if (order.product == productId) co_await confirmation;
  }
  const StoreItem* item = GetProductInformation(productId);
  if (!item) co_return StoreAnswer{{}, StoreFailure::ProductUnavailable};
  logInfo("#IAP# Purchasing product asynchronously: '" + productId + "'");
  StoreAnswer answer;
  bool isLost = false;
  try {
    answer = co_await m_Platform->Purchase(*item);
  } catch (...) {  // the purchase may go on in the store all the same
    engine::logCaught("#IAP# answer to " + productId);
    answer.failure = StoreFailure::ExistingPurchasePending;
    isLost = true;
  }
  if (answer.failure == StoreFailure::ExistingPurchasePending) {
    constexpr double LONGEST = 30;  // seconds in which nothing else can be bought, or the player might pay twice
    m_PendingUntil = Time::unscaledNow() + LONGEST;
    m_PendingProduct = productId;
    m_IsUnclear = true;
  }
  if (isLost || answer.failure == StoreFailure::DuplicateTransaction) {
    std::optional<StoreOrder> paid = co_await findPaid(productId);
    if (paid) co_return StoreAnswer{std::move(paid)};
  }
  if (answer.order && answer.order->type == IAPProductType::subscription)
    for (auto& [id, product] : m_Products) product.freeDays = 0;  // only the first subscription begins free
  if (answer.order) m_Purchases.push_back(*answer.order);
  else if (answer.failure == StoreFailure::UserCancelled) logInfo("#IAP# the player left the store's sheet");
  else logError("#IAP# ProcessPurchase: FAIL. " + productId + " " + std::to_string(int(answer.failure)));
  co_return answer;
}

// The order that the player has paid, though the store's answer didn't say so. None: he hasn't, or it isn't clear yet.
engine::Task<std::optional<StoreOrder>> IAPModule::findPaid(std::string productId) {
  try {
    std::vector<StoreOrder> orders = co_await m_Platform->fetchPurchases();
    learn(std::move(orders));
  } catch (...) {
    engine::logCaught("#IAP# orders after " + productId);
    m_IsUnclear = true;
  }
  // While this purchase is unclear, its order isn't known yet: an open order would be from an earlier purchase.
  if (m_IsUnclear) co_return std::nullopt;
  const auto isOpen = [&](const StoreOrder& order) { return order.product == productId && !order.confirmed; };
  const auto open = std::ranges::find_if(m_Purchases, isOpen);
  co_return open == m_Purchases.end() ? std::nullopt : std::optional(*open);
}

// If the store can't be reached, the order is confirmed later: before the next purchase, or in the next run.
engine::Task<> IAPModule::ConfirmPurchase(StoreOrder order) {
  for (StoreOrder& known : m_Purchases) known.confirmed |= known.receipt == order.receipt;
  m_Given.emplace(order.receipt, false);
  try {
    co_await m_Platform->confirm(order.receipt);
    m_Given[order.receipt] = true;
  } catch (...) {
    engine::logCaught("#IAP# confirmation of " + order.product);
  }
}

}  // namespace Corvane::Core
