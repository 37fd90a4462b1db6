#pragma once
#include "framework/modules/Scene.h"
#include "game/flow/events/IReminder.h"
#include "game/flow/events/IShopShelf.h"
#include "game/requests/StoreServices.h"

namespace QV::Meta {

class SeasonPassManager;

// Sells the season's pass for real money: by itself, with a bundle of tiers, or that bundle later.
class PassSeller : public Corvane::Core::GameManager, public IShopShelf, public IReminder, public Server::IStoreSeller {
 public:
  NEEDS(m_SeasonPassManager, m_Shop)

  bool canBuy(bool withBundle) const;
  Server::Cost GetCost(bool withBundle) const;
  int purchaseValue(bool withBundle) const;  // what the offer is worth, in percent of its price
  engine::Task<bool> TryBuyLegendaryPass(bool withBundle);

  bool needsShopBadge() const override;
  std::string reminderId() const override { return "-ToShowPass"; }
  bool canRemind() const override;
  void remind() override;
  void addGoods(std::map<std::string, MakePurchase>& byProduct) override;

 private:
  engine::Ref<SeasonPassManager> m_SeasonPassManager;
  engine::Ref<Server::IPayDesk> m_Shop;
};

}  // namespace QV::Meta
