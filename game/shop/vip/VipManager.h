#pragma once
// The player's subscription, which the platform's store renews until he ends it. The game server knows until when it is
// paid.

#include "game/flow/events/IReminder.h"
#include "game/flow/events/IShopShelf.h"
#include "game/flow/player/PlayerPart.h"
#include "game/progression/XpPoolManager.h"
#include "game/requests/StoreServices.h"
#include "game/shop/vip/VipRecord.h"

namespace Corvane::Core {
class IAPModule;
}

namespace QV::Meta {

class VipManager : public GameManager,
                   public PlayerPart<VipManager, VipDataRaw>,
                   public IVip,
                   public IShopShelf,
                   public IReminder,
                   public Server::IStoreSeller {
 public:
  NEEDS(m_ServerModule, m_Tables, m_Shop, m_XpPool, m_Store)
  void Construct(PlayerManager& playerManager);
  engine::Task<> InitAsync() override;

  bool haveActiveVip() const override { return timeTillExpire() > 0 || m_IsCheckInProgress; }
  int64_t vipExpireTimestamp() const override { return m_RawData.expire(); }
  int timeTillExpire() const;                                    // seconds
  bool CanOfferTrial() const { return m_RawData.expire() < 1; }  // the first subscription begins with a free period

  std::string monthlyVipIap() const;
  std::string weeklyVipIap() const;
  engine::Task<bool> Purchase(std::string productId);
  void ManageSubscription();  // the store's page, where the player can end it

  // ---- What it brings
  int purchaseValue() const;              // worth of what VIP gives, in percent of its price
  float bonusXpPoolCapacity() const;      // factor for the usual capacity
  float bonusXpRefillMultiplier() const;  // factor for the usual speed
  int bonusDailyTrophyLossProtection() const;
  float bonusBucksFromBattles() const;  // 0.5: 50 % more

  bool needsShopBadge() const override;  // until the player has seen the offer
  void FireVipOfferSeenFirstTime();
  void addGoods(std::map<std::string, MakePurchase>& byProduct) override;
  std::string reminderId() const override { return "-ToShowVipOffer"; }
  bool canRemind() const override { return !haveActiveVip(); }
  void remind() override;

 protected:
  void OnLoaded() override;

 private:
  engine::Task<> checkWhenItEnds(int check);
  engine::Task<> recheck();
  void sendRenewal();
  void take(const JsonPart& vip, const JsonPart& xpPool);
  std::shared_ptr<Server::BaseShopServerAction> CreateActionForId(const std::string& productId);
  float number(const char* name) const;

  engine::Ref<ServerModule> m_ServerModule;
  engine::Ref<TablesModule> m_Tables;
  engine::Ref<Server::IPayDesk> m_Shop;
  engine::Ref<XpPoolManager> m_XpPool;
  engine::OptionalRef<IAPModule> m_Store;
  bool m_IsCheckInProgress = false;  // until the server has answered, VIP counts as active
  int m_Check = 0;                   // number of the latest checkWhenItEnds(); earlier calls stop
};

}  // namespace QV::Meta
