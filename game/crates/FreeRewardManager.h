#pragma once
// Rewards for watching advertisements. Every few advertisements, wherever the player watched them, bring a crate. A
// ladder has further rewards, which are claimed one after the other; most of them cost one advertisement.

#include "game/flow/player/PlayerPart.h"
#include "game/requests/StoreServices.h"

namespace QV::Events {
struct FreeRewardAdCrateChanged {};
struct FreeRewardTiersChanged {
  bool changedWhatCanClaim = false;
  int changedDataForTier = -1;  // -1: none
};
}  // namespace QV::Events

namespace QV::Meta {

struct TieredReward {
  Server::Cost cost;
  RewardDataRaw reward;
};
struct TieredRewards {
  std::vector<TieredReward> tiers;
  int32_t claimed = 0;  // how many tiers were claimed; the next one can be claimed
};
struct FreeRewardsRaw {
  int32_t watchedAds = 0;     // towards the next crate
  int32_t claimedCrates = 0;  // today
  TieredRewards tieredRewards;
};

class FreeRewardManager : public GameManager, public PlayerPart<FreeRewardManager, FreeRewardsRaw> {
 public:
  NEEDS(m_Tables, m_ShopManager)
  void Construct(PlayerManager& playerManager);
  engine::Task<> InitAsync() override;

  bool featureUnlocked() const;
  bool showRedBadge() const;  // the player hasn't seen the feature yet, or can claim a crate

  // ---- The crate
  int watchedAds() const { return m_RawData.watchedAds; }
  int adsToCrate() const { return number("FreeRewardAdsToCrate"); }
  int maxCratesPerDay() const { return number("FreeRewardCratePerDay"); }  // below 0: as many as he likes
  std::string adCrateId() const;
  bool canAdCrate() const { return maxCratesPerDay() < 0 || m_RawData.claimedCrates < maxCratesPerDay(); }
  bool canClaimAdCrate() const { return canAdCrate() && watchedAds() >= adsToCrate(); }
  bool ClaimAdCrate();  // false: it can't be claimed now

  // ---- The ladder
  const std::vector<TieredReward>& GetAllRewards() const { return m_RawData.tieredRewards.tiers; }
  int currentIndex() const { return m_RawData.tieredRewards.claimed; }
  int tiersCount() const { return int(GetAllRewards().size()); }
  bool areAllFreeRewardsClaimed() const { return currentIndex() >= tiersCount(); }
  bool ClaimFreeReward(int tier);  // false: it isn't this tier's turn

  // The purchase of a tier calls beginTier when it is sent, and endTier when it has succeeded.
  RewardDataRaw beginTier(int tier);
  void endTier(int tier, const RewardDataRaw& reward);

 protected:
  void OnLoaded() override;

 private:
  int number(std::string_view name) const;
  engine::Task<> claimCrate();
  void onPurchaseEnded(const Events::PurchaseCompletedForGui& purchase);

  engine::Ref<TablesModule> m_Tables;
  engine::Ref<Server::IPayDesk> m_ShopManager;
  std::shared_ptr<const Server::BaseShopServerAction> m_Claim;  // the running request for a tier's reward, or null
  bool m_IsTierSent = false;
};

}  // namespace QV::Meta
