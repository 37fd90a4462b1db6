#pragma once
// How things are sold, for money of the game, an advertisement or real money. A feature that sells something makes the
// purchase (PurchaseRequests.h), and the shop does the rest:
//
//   auto wait = Wait();  // nothing can be pressed meanwhile; an advertisement needs no Wait()
//   const bool isBought = co_await m_Shop->buy(std::make_shared<Server::BuyToWPassAction>(*m_Shop, cost));
//
// Purchases that succeeded are published, and the feature whose things were bought takes its part of the reply:
//
//   hear<Server::BuyToWPassAction>([this](auto& bought) { m_RawData.hasPass = true; });

#include "engine/core/Task.h"
#include "game/requests/PurchaseServices.h"

namespace QV::Events {
struct IAPInitialized {};  // the platform's store can be reached
}  // namespace QV::Events

namespace QV::Server {

// The shop, for features that may not depend on ShopManager.
struct IPayDesk : IPurchaseServices {
  // False: the player didn't pay, the server refused, or something else is being bought.
  virtual engine::Task<bool> buy(std::shared_ptr<BaseShopServerAction> purchase) = 0;
  // The same, but also while something else is being bought. The event PurchaseCompletedForGui tells how it ended.
  virtual void BuySelfManaged(std::shared_ptr<BaseShopServerAction> purchase) = 0;
  // Sends a purchase that is paid for already.
  virtual engine::Task<bool> SendToServerAsync(std::shared_ptr<BaseShopServerAction> purchase) = 0;
  // Whether a payment since `boughtAt` has brought the player this product.
  virtual bool wasGiven(const std::string& product, int64_t boughtAt) const = 0;
};

// Knows how long the player looks at menus.
struct IMenuTime {
  virtual ~IMenuTime() = default;
  virtual int takeMenuSeconds() = 0;  // seconds in menus that weren't reported yet
};

// A feature that sells something for real money. If the program ends between a payment and the server's answer, the
// next start creates the purchase again with the product's MakePurchase function, and sends it.
struct IStoreSeller {
  using MakePurchase = std::function<std::shared_ptr<BaseShopServerAction>(const Cost& cost)>;
  virtual ~IStoreSeller() = default;
  virtual void addGoods(std::map<std::string, MakePurchase>& byProduct) = 0;
};

// The platform's store, where real money is paid.
struct IStore {
  virtual ~IStore() = default;
  virtual engine::Task<bool> PurchaseItem(std::shared_ptr<BaseShopServerAction> purchase) = 0;  // pays, then sends it
};

}  // namespace QV::Server
