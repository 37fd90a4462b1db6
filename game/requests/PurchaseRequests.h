#pragma once
// Requests by which the player buys something, whatever he pays with. The shop checks the price, lets him pay, then
// sends:
//
//   auto purchase = std::make_shared<BuyCrateServerAction>(services, cost, "crate3", 1);
//   purchase->BeforeSendAction();  // some of it is shown before the server answers, unless real money was paid
//   co_await m_ServerModule->LoadRequest(purchase);

#include "game/requests/PurchaseServices.h"

namespace QV::Server {

struct ShopResponse : RewardResponseObject {
  JsonPart piggyBank, shopData, deals, vipData, xpPool, calendarData, clanShop, spend;
  std::string calendarId;
  bool removedAds = false, firstPurchaseBonus = false;
  bool hasEnded = false;  // the pass is of a season or event that has ended since: a letter brings its rewards
  REPLY(RewardResponseObject, piggyBank, shopData, deals, vipData, xpPool, calendarData, clanShop, spend, calendarId,
        removedAds, firstPurchaseBonus, hasEnded)
};

class BaseShopServerAction : public ServerActionWithRewardResponse<ShopResponse>,
                             public std::enable_shared_from_this<BaseShopServerAction> {
 public:
  virtual void BeforeSendAction() {
    if (!cost.isInapp()) giveAtOnce();
  }
  virtual void takeBack();  // if the purchase failed: takes back what giveAtOnce() showed or gave
  const std::string& slot() const { return m_slotId; }
  virtual void SetSilentMode() { postData.set("spec", "silent"); }  // for a purchase that the player didn't ask for
  // The place that is reported for an advertisement, if the player pays by watching one.
  virtual std::string GetPlace() const { return "shop-" + m_Kind.analyticType; }
  // What the store tells of a payment with real money; no product: a development build has no store.
  void AddPurchaseInfo(const StoreProduct* product, const std::string& receipt);
  const Cost cost;

 protected:
  struct Kind {
    const char *id, *packPrefix;
    std::string analyticType;
    bool reportsRewards = false;
  };
  BaseShopServerAction(IPurchaseServices& services, Kind kind, const Cost& price);
  BaseShopServerAction(IPurchaseServices& services, Kind kind, const Cost& price, const std::string& slot);
  void OnSuccess() override;  // does what all purchases have in common

  virtual void giveAtOnce() {}  // what the player sees or has before the server answers
  // The crate is seen at once, and opens when the server has answered.
  void announce(const std::string& crate, int count = 1);
  void applyRewards();
  void revealRewards();  // grants them first, so that the dialog shows new totals
  // The section of the shop in the reply, whichever it is. If `isCurrencies` is true, any section but the one of
  // currencies is ignored.
  JsonPart shopSection(bool isCurrencies) const;
  void complete(std::vector<RewardDataRaw> rewards = {});  // tells windows that it is done; `rewards`: those to show
  template <class T> void publish(const T& event) { m_Services->events().Publish(event); }
  const std::vector<RewardDataRaw>& rewards() const { return serverResult->rewards; }

  engine::Ref<IPurchaseServices> m_Services;
  const Kind m_Kind;
  std::string m_slotId, m_AnnouncedCrate;
  PurchaseAnalyticEvent m_DoneEvent;
};

// Base class of purchases that bring rewards and nothing else: OnSuccess() grants and shows the rewards.
class RewardPurchase : public BaseShopServerAction {
 protected:
  using BaseShopServerAction::BaseShopServerAction;
  void OnSuccess() override;
};

class BuyCrateServerAction : public BaseShopServerAction {
 public:
  BuyCrateServerAction(IPurchaseServices& services, const Cost& price, const std::string& slot, int count);

 protected:
  void giveAtOnce() override;
  void OnSuccess() override;
};
class BuyCurrencyServerAction : public BaseShopServerAction {
 public:
  BuyCurrencyServerAction(IPurchaseServices& services, const Cost& price, const std::string& slot);
  void takeBack() override;
  std::string GetPlace() const override { return "shop-" + m_slotId; }

 protected:
  void giveAtOnce() override;
  void OnSuccess() override;

 private:
  RewardDataRaw m_Given;
};
class BuyDailyDealServerAction : public BaseShopServerAction {
 public:
  BuyDailyDealServerAction(IPurchaseServices& services, const Cost& price, int slot);

 protected:
  void OnSuccess() override;
};
class BuyLegendaryPassAction : public BaseShopServerAction {
 public:
  BuyLegendaryPassAction(IPurchaseServices& services, const Cost& price, bool isInitial, bool withBundle);
  const bool withBundle;

 protected:
  void OnSuccess() override;
};
class BuySpecialOfferAction : public RewardPurchase {
 public:
  BuySpecialOfferAction(IPurchaseServices& services, const Cost& price, const std::string& packId,
                        const std::string& offerId);
  const std::string offerId;  // the bought offer within the pack; slot() returns packId
};
class BuyPiggyServerAction : public RewardPurchase {
 public:
  struct Piggy {
    int points = 0, pointsToFill = 0, level = 0;  // pointsToFill -1: it is never full
    int64_t secondsSinceStart = 0;
  };
  BuyPiggyServerAction(IPurchaseServices& services, const Cost& price, const Piggy& piggy);
};
class BuyVipAction : public BaseShopServerAction {
 public:
  BuyVipAction(IPurchaseServices& services, const Cost& price, const std::string& productId);
  void SetSilentMode() override;

 protected:
  void OnSuccess() override;

 private:
  bool m_IsSilent = false;
};
class PurchaseWeaponAction : public BaseShopServerAction {
 public:
  PurchaseWeaponAction(IPurchaseServices& services, const Cost& price, const std::string& heroId,
                       const std::string& weaponId);

 protected:
  void OnSuccess() override;
};
class BuyToWPassAction : public BaseShopServerAction {
 public:
  BuyToWPassAction(IPurchaseServices& services, const Cost& price);

 protected:
  void OnSuccess() override;
};
class BuyHotwPassAction : public BaseShopServerAction {
 public:
  BuyHotwPassAction(IPurchaseServices& services, const Cost& price);

 protected:
  void OnSuccess() override;
};

// The shops of the hero of the week and of the scavenger hunt. Advertisements in both are reported with the same place.
class EventShopAction : public RewardPurchase {
 public:
  std::string GetPlace() const override { return "scavenge_hunt"; }
  const int group, index;

 protected:
  EventShopAction(IPurchaseServices& services, Kind kind, const Cost& price, int group, int index);
};
class PurchaseHotwShopAction : public EventShopAction {
 public:
  PurchaseHotwShopAction(IPurchaseServices& services, const Cost& price, int group, int index)
      : EventShopAction(services, {"purchaseHotwShop", "hotwshop-", "hotw_shop", true}, price, group, index) {}
};
class PurchaseScavengeHuntAction : public EventShopAction {
 public:
  PurchaseScavengeHuntAction(IPurchaseServices& services, const Cost& price, int group, int index)
      : EventShopAction(services, {"purchaseScavenge", "scavengehunt-", "scavenge_hunt", true}, price, group, index) {}
};

class PurchaseClanShopAction : public RewardPurchase {
 public:
  PurchaseClanShopAction(IPurchaseServices& services, const Cost& price, int slot);
};
class CalendarClaimAction : public BaseShopServerAction {
 public:
  CalendarClaimAction(IPurchaseServices& services, const Cost& price, const std::string& calendarId, int tier);
  void BeforeSendAction() override { postData.set("menu_time_add", m_Services->takeMenuSeconds()); }
  std::string GetPlace() const override { return m_Kind.analyticType + "#" + m_slotId; }

 protected:
  void OnSuccess() override;
};
class ClaimFreeRewardTiered : public BaseShopServerAction {
 public:
  ClaimFreeRewardTiered(IPurchaseServices& services, const Cost& price, int tier);
  std::string GetPlace() const override { return "freereward"; }

 protected:
  void giveAtOnce() override;
  void OnSuccess() override;

 private:
  int m_Tier;
  bool m_IsLootbox = false;
};

struct RefreshPiggyServerAction : DataChangeServerAction<ShopResponse> {
  RefreshPiggyServerAction() : DataChangeServerAction("refreshPiggy") {}
};

}  // namespace QV::Server
