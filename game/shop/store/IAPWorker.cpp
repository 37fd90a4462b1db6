#include "game/shop/store/IAPWorker.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Log.h"
#include "framework/gui/GenericDialog.h"
#include "framework/presets/ColorPreset.h"
#include "framework/server/GameServerErrors.h"
#include "framework/store/IAPModule.h"
#include "game/flow/events/FlowEvents.h"
#include "game/flow/events/IGameFlow.h"
#include "game/requests/PurchaseRequests.h"
#include "game/requests/SocialServices.h"

namespace QV::Meta {
using Events::PurchaseCompletedForGui;
using FinishState = PurchaseCompletedForGui::FinishState;

COMPONENT(IAPWorker)

engine::Task<> IAPWorker::InitAsync() {
  hear<Events::PlayerDataGetDone>([this](auto&) { (void)open(); });
  m_EventAggregator
      ->GetEvent<Events::ShopUpdated>()  // an offer has begun, for example
      .Subscribe(this, [this](auto&) { collectGoods(); })
      .addTo(disposables);
  hear<ClanStateChanged>([this](const ClanStateChanged& clan) {
    if (clan.isInClan) collectGoods();  // clans have shops of their own
  });
  m_IAPModule->productsFetched.add(this, [this] { m_EventAggregator->Publish(Events::IAPCostChanged{}); });
  co_return;
}

void IAPWorker::collectGoods() {
  m_KnownIaps.clear();
  for (Server::IStoreSeller* seller : m_Sellers) seller->addGoods(m_KnownIaps);
  m_KnownIaps.erase("");  // the empty id stands for goods whose price is missing or can't be read
  std::set<std::string> products;
  for (const auto& [product, make] : m_KnownIaps) products.insert(product);
  m_IAPModule->AddAdditionalProducts(products);
}

// Called each time the player's data have been downloaded; tries again and again until the store can be reached.
engine::Task<> IAPWorker::open() {
  // In seconds. Each failure makes the pause longer by PAUSE, up to LONGEST. During a battle the store isn't tried:
  // every MATCH seconds, the game looks whether the battle is over.
  constexpr double PAUSE = 15, LONGEST = 300, MATCH = 90;
  if (const auto untold = std::exchange(m_UntoldSheet, {})) m_ServerModule->BufferAction(*untold);
  collectGoods();
  if (m_IsOpening) co_return;
  if (m_IAPModule->initializationState() == IAPModule::InitState::Success) co_return co_await collectOrders();
  m_IsOpening = true;
  for (int failures = 1;; failures++) {
    std::set<std::string> products;
    for (const auto& [product, make] : m_KnownIaps) products.insert(product);
    const bool isOpen = co_await m_IAPModule->FinishInitialization(std::move(products));
    if (isOpen) break;
    co_await engine::unscaledSeconds(std::min(failures * PAUSE, LONGEST));
    while (m_GameFlow && m_GameFlow->isInGameState()) co_await engine::unscaledSeconds(MATCH);
  }
  m_IsOpening = false;
  m_EventAggregator->Publish(Events::IAPInitialized{});
  m_EventAggregator->Publish(Events::IAPCostChanged{});
  co_await deliverOpenOrders();
}

// Asks the store for paid orders, and delivers them. While the store can't say whether the last purchase was paid, it
// is asked again and again.
engine::Task<> IAPWorker::collectOrders() {
  constexpr double PAUSE = 3;  // seconds until the store is asked again
  if (std::exchange(m_IsCollecting, true)) co_return;
  co_await m_IAPModule->FetchPurchases();
  while (m_IAPModule->isUnclear()) {
    do co_await engine::unscaledSeconds(PAUSE);
    while (m_GameFlow && m_GameFlow->isInGameState());
    co_await m_IAPModule->FetchPurchases();
  }
  m_IsCollecting = false;
  co_await deliverOpenOrders();
}

// ---- Paying

engine::Task<bool> IAPWorker::PurchaseItem(Purchase purchase) {
  // What the player has just paid for may change what is sold to him: with a pass on its way, he could still buy the
  // pass with tiers, and would pay for it twice.
  if (m_IAPModule->isBuyingInApp() || !m_InDelivery.empty())
    co_return fail(purchase, FinishState::ProcessingFailed, "ID_IAPPurchesingSomething");
  if (m_IAPModule->initializationState() != IAPModule::InitState::Success)
    co_return fail(purchase, FinishState::ProcessingFailed, "ID_IAPNotInitialized");
  (void)tellOfSheet(purchase->cost.inappId);
  StoreAnswer bought = co_await m_IAPModule->BuyProductID(purchase->cost.inappId);
  if (bought.order) {
    const bool isGiven = co_await deliver(purchase, *bought.order);
    // The game has just marked the present pass as bought, but he paid for the former one.
    if (isGiven && purchase->serverResult->hasEnded) m_PlayerManager->PlanDataRefresh();
    const bool isSilent = std::dynamic_pointer_cast<const Server::SilentServerError>(purchase->error) != nullptr;
    if (!isGiven && isSilent) tell("ID_ShopErrorItemUnavailable");  // the player has just paid, and waits for an answer
    co_return isGiven;
  }
  if (bought.failure == StoreFailure::UserCancelled) co_return fail(purchase, FinishState::Canceled, nullptr);
  if (!m_IAPModule->isUnclear()) co_return fail(purchase, FinishState::PurchaseFailed, "ID_IAPFailed");
  (void)collectOrders();
  co_return fail(purchase, FinishState::PurchaseFailed, "ID_IAPUnclear");
}

// Tells the server at once that the store's sheet opens: if somebody else has to approve the payment, another phone of
// the player may deliver the order. If he has played on that phone meanwhile, the server refuses this, and this phone
// logs in again: then open() tells it.
engine::Task<> IAPWorker::tellOfSheet(std::string product) {
  const auto now = int64_t(m_PlayerManager->serverTime.currentTimeStamp());
  m_UntoldSheet = Server::ShopItemShownCommand::CreateForStoreSheet(product, now);
  m_ServerModule->BufferAction(*m_UntoldSheet);
  const auto request = std::make_shared<Corvane::Core::ServerActionSendBuffer>();
  co_await m_ServerModule->LoadRequest(request);
  if (request->isSuccess()) m_UntoldSheet.reset();
}

bool IAPWorker::fail(const Purchase& purchase, FinishState state, const char* text) {
  m_EventAggregator->Publish(PurchaseCompletedForGui{.finishState = state, .action = purchase});
  if (text) tell(text);
  return false;
}

void IAPWorker::tell(const char* text) {
  m_EventAggregator->Publish(Gui::GenericDialogData::CreateDialog("ID_Error", text, "ID_Ok", nullptr, true,
                                                                  Graphic::ColorPreset::get().lightRed));
}

// Whether the server's answer is about the purchase, not about the session, and would be the same again.
static bool isDecided(const Server::BaseShopServerAction& purchase) {
  const Corvane::Core::DatabaseResultObject* answer = purchase.dataBaseResultObject();
  return answer && int(answer->id) > int(Server::DatabaseErrorCodes::PlayerDataNotExist) &&
         answer->id != Corvane::Core::DatabaseResult::Maintenance && !purchase.error->canRetry;
}

// How often the delivery of an order is tried until the program is started anew. After a failure, the player's data are
// downloaded, which leads to the next attempt.
constexpr int ATTEMPTS = 3;

// Sends a paid purchase to the server. ConfirmPurchase() tells the store that the order is done, once the server has
// given the goods or found the receipt invalid.
engine::Task<bool> IAPWorker::deliver(Purchase purchase, StoreOrder order) {
  const std::string receipt = order.receipt;
  if (!m_InDelivery.insert(receipt).second) co_return false;
  m_Attempts[receipt]++;
  const Server::StoreProduct* product = GetProductInformation(purchase->cost);
  const Server::StoreProduct paid{order.product, product ? product->localizedPrice : "", order.currency, order.price};
  purchase->AddPurchaseInfo(&paid, receipt);
  const bool isGiven = co_await m_Shop->SendToServerAsync(purchase);
  const bool isRefused = std::dynamic_pointer_cast<const InAppValidationFailed>(purchase->error) != nullptr;
  if (isGiven || isRefused) (void)m_IAPModule->ConfirmPurchase(order);
  else if (isDecided(*purchase)) m_Attempts[receipt] = ATTEMPTS;
  m_InDelivery.erase(receipt);
  co_return isGiven;
}

engine::Task<> IAPWorker::deliverOpenOrders() {
  const std::vector<StoreOrder> orders = m_IAPModule->purchases();
  for (const StoreOrder& order : orders) {
    const auto isOpen = [&](const StoreOrder& known) { return known.receipt == order.receipt && !known.confirmed; };
    if (std::ranges::none_of(m_IAPModule->purchases(), isOpen)) continue;  // it was delivered meanwhile
    if (m_InDelivery.contains(order.receipt) || m_Attempts[order.receipt] >= ATTEMPTS) continue;
    const auto goods = m_KnownIaps.find(order.product);
    const Purchase purchase = goods == m_KnownIaps.end()
                                  ? nullptr
                                  : goods->second({.currency = Server::Currency::RealMoney, .inappId = order.product});
    if (purchase) {
      const bool isGiven = co_await deliver(purchase, order);
      // An old payment, such as for last season's pass, may have brought something else than the client has just given
      // the player. So the client downloads what he really has.
      if (isGiven) m_PlayerManager->PlanDataRefresh();
    } else if (m_Shop->wasGiven(order.product, order.bought)) co_await m_IAPModule->ConfirmPurchase(order);
    else engine::logError("#IAP# unknown pending transaction: " + order.product);
  }
}

const Server::StoreProduct* IAPWorker::GetProductInformation(const Server::Cost& cost) const {
  const StoreItem* item = cost.isInapp() ? m_IAPModule->GetProductInformation(cost.inappId) : nullptr;
  if (!item) return nullptr;
  Server::StoreProduct& product = m_Prices[item->id];
  product = {item->id, item->localizedPrice, item->currency, item->price};
  return &product;
}

}  // namespace QV::Meta
