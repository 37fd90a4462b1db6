#pragma once
#include <optional>
#include <set>

#include "game/flow/player/PlayerManager.h"
#include "game/requests/ShopRequests.h"
#include "game/requests/StorePrices.h"
#include "game/requests/StoreServices.h"

namespace Corvane::Core {
class IAPModule;
struct StoreOrder;
}  // namespace Corvane::Core
namespace QV {
class IGameFlow;
}

namespace QV::Meta {

// Lets the player pay with real money, and sees to it that he gets what he paid for, once: the store keeps each order
// until the game server has answered.
class IAPWorker : public GameManager, public Server::IStore, public IStorePrices {
 public:
  NEEDS(m_IAPModule, m_ServerModule, m_Shop, m_PlayerManager, m_GameFlow, m_Sellers)
  engine::Task<> InitAsync() override;

  engine::Task<bool> PurchaseItem(std::shared_ptr<Server::BaseShopServerAction> purchase) override;
  const Server::StoreProduct* GetProductInformation(const Server::Cost& cost) const override;

 private:
  using Purchase = std::shared_ptr<Server::BaseShopServerAction>;
  engine::Task<> open();
  engine::Task<> collectOrders();
  engine::Task<> deliverOpenOrders();
  engine::Task<bool> deliver(Purchase purchase, StoreOrder order);
  engine::Task<> tellOfSheet(std::string product);
  void collectGoods();
  bool fail(const Purchase& purchase, Events::PurchaseCompletedForGui::FinishState state, const char* text);
  void tell(const char* text);

  engine::Ref<IAPModule> m_IAPModule;
  engine::Ref<ServerModule> m_ServerModule;
  engine::Ref<Server::IPayDesk> m_Shop;
  engine::Ref<PlayerManager> m_PlayerManager;
  engine::OptionalRef<IGameFlow> m_GameFlow;
  std::vector<Server::IStoreSeller*> m_Sellers;
  std::map<std::string, Server::IStoreSeller::MakePurchase> m_KnownIaps;  // by product
  std::set<std::string> m_InDelivery;                            // receipts of the orders that were sent to the server
  std::map<std::string, int> m_Attempts;                         // attempts to deliver an order, by its receipt
  mutable std::map<std::string, Server::StoreProduct> m_Prices;  // prices that windows have asked for
  std::optional<Server::ShopItemShownCommand> m_UntoldSheet;     // the server hasn't heard yet that it was opened
  bool m_IsOpening = false, m_IsCollecting = false;
};

}  // namespace QV::Meta
