#pragma once
// The player's piggy bank: battles fill it, and he buys what is in it. A full bank can be bought for some days.

#include "game/flow/events/IReminder.h"
#include "game/flow/events/IShopShelf.h"
#include "game/flow/player/PlayerPart.h"
#include "game/requests/StoreServices.h"
#include "game/shop/piggy/PiggyBankRecord.h"

namespace QV::Events {
struct PiggyBankUpdated {};  // there is another bank, or more in it
struct NewPiggyBankLoaded {
  int level, createCode;
};
struct PiggyBankFull {
  int level, inTime;  // inTime: seconds that it took to fill
};
}  // namespace QV::Events

namespace QV::Meta {

class PiggyBankManager : public GameManager,
                         public PlayerPart<PiggyBankManager, PiggyBankRaw>,
                         public IShopShelf,
                         public IReminder,
                         public Server::IStoreSeller {
 public:
  NEEDS(m_ServerModule, m_Shop)
  void Construct(PlayerManager& playerManager);
  engine::Task<> InitAsync() override;

  bool CanShowPiggyBank() const;
  bool CanOpenPiggyBank() const { return m_RawData.piggyPoints >= m_RawData.pointsToOpen && !isExpired(); }
  const PiggyBankRaw& GetPiggyBank();  // also asks the server for a new bank if this one has expired
  int secondsToEnd() const;            // until a full bank expires
  engine::Task<bool> PurchasePiggyBank();

  void checkTime(double last, double now, Events::ShopTimePass& passed) override;
  void addGoods(std::map<std::string, MakePurchase>& byProduct) override;
  std::string reminderId() const override { return "-PiggyBank"; }
  bool canRemind() const override { return m_RawData.isFull() && secondsToEnd() > 0; }
  void remind() override;

 protected:
  void OnLoaded() override;

 private:
  bool isExpired() const { return m_RawData.isFull() && now() >= double(m_RawData.expireOn); }
  void take(const JsonPart& bank);  // none: the old one stays
  void fill(const RewardDataRaw& points);
  engine::Task<> RefreshPiggyBank();
  std::shared_ptr<Server::BaseShopServerAction> purchase(const Server::Cost& cost);
  double now() const { return m_PlayerManager->serverTime.currentTimeStamp(); }

  engine::Ref<ServerModule> m_ServerModule;
  engine::Ref<Server::IPayDesk> m_Shop;
  bool m_IsRefreshing = false;
};

}  // namespace QV::Meta
