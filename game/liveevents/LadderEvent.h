#pragma once
// An event in which battles earn points, and the points lead up a ladder of tiers. Each tier has a reward for
// everybody, and may have a second one for players who have bought the event's pass.

#include "game/liveevents/EventRecords.h"
#include "game/liveevents/LiveEvent.h"
#include "game/requests/StoreServices.h"

namespace QV::Meta {

class LadderEvent : public LiveEvent, public Server::IStoreSeller {
 public:
  using Claim = Server::ServerActionWithRewardResponse<Server::RewardResponseObject>;
  using PurchaseAction = std::shared_ptr<Server::BaseShopServerAction>;
  NEEDS(m_ShopManager)

  // ---- The event's tiers, numbered from 0. There are none unless the event runs.
  const std::vector<TowTier>& tiers() const;
  const std::vector<TowRule>& rules() const;
  const std::string& headerTexture() const override { return definition().image; }
  const std::string& backgroundTexture() const override { return definition().background; }
  int currentPoints() const { return isRunning() ? progress().points : 0; }
  int GetTotalPointsForLevel(int tier) const;  // the points for this tier and all tiers below it together
  int reachedTiers() const;                    // the number of tiers that the player has reached
  float partOfNextTier() const;  // progress from the tier reached to the next one, from 0 to 1; 1: there is no next one
  bool IsClaimed(int tier, bool isPass) const;
  bool CanClaim(int tier, bool isPass) const;
  bool CanClaimAnything() const;
  const std::optional<RewardDataRaw>& rewardOf(int tier, bool isPass) const;
  engine::Task<std::optional<PlayerData::Rewards>> ClaimTier(int tier, bool isPass);  // none: nothing was claimed

  // ---- Its pass
  bool havePassOffer() const { return isRunning() && !definition().iap.empty(); }
  bool havePassPurchased() const { return isRunning() && progress().havePass; }
  Server::Cost passCost() const { return {Server::Currency::RealMoney, 0, definition().iap}; }
  int passValue() const { return havePassOffer() ? definition().passValue : 0; }  // its worth, in percent of its price
  engine::Task<bool> PurchasePass();
  void addGoods(std::map<std::string, MakePurchase>& byProduct) override;

 protected:
  virtual const TowDefinition& definition() const = 0;
  virtual const LadderPlayerData& progress() const = 0;
  LadderPlayerData& progress() { return const_cast<LadderPlayerData&>(std::as_const(*this).progress()); }
  bool isSeen() const override { return progress().seen; }
  virtual std::shared_ptr<Claim> claimOf(int tier, bool isPass) const = 0;
  virtual void tellClaimed(int tier, bool isPass, const PlayerData::Rewards& rewards) const = 0;
  virtual PurchaseAction purchaseOfPass(const Server::Cost& cost) = 0;

  engine::OptionalRef<Server::IPayDesk> m_ShopManager;
};

}  // namespace QV::Meta
