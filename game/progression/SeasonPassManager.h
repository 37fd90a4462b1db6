#pragma once
// The season's pass: a ladder of tiers that lasts as long as the season. Battles and assignments bring experience
// towards the next tier. Each tier has a reward for everybody, and more rewards for players who have bought the pass.
// The last tier can be reached again and again.

#include <set>

#include "game/flow/events/HomeEvents.h"
#include "game/flow/player/PlayerPart.h"
#include "game/progression/SeasonManager.h"
#include "game/requests/ProgressRequests.h"

namespace QV::Events {
struct SeasonPassXpUpdated : MainScreenButtonsChanged {
  SeasonPassXpUpdated(int newLevel, int newXp, bool legendaryActive)
      : newLevel(newLevel), newXp(newXp), legendaryActive(legendaryActive) {}
  int newLevel;  // the tier that has just been reached; -1: still the same one
  int newXp;
  bool legendaryActive;
};
struct SeasonPassClaimed : MainScreenButtonsChanged {
  SeasonPassClaimed(int tier, Server::PassType passType, std::vector<Server::RewardDataRaw> rewards)
      : tier(tier), passType(passType), rewards(std::move(rewards)) {}
  int tier;
  Server::PassType passType;
  std::vector<Server::RewardDataRaw> rewards;
};
// Published when a window shows earned experience. PassPopup then shows how far the player is in the pass.
struct SeasonPassXpSeen {
  int xp = 0;  // flies to the pass as stars, beginning at `from`; 0: nothing flies
  engine::Vector3 from;
};
struct SeasonPassOfferSeen {};
struct SeasonPassShown {
  bool isScreen = false;       // true: the pass has its own screen open; false: a dialog offers it
  std::string originalScreen;  // the screen from which it was opened; "none": there was none
};
}  // namespace QV::Events

namespace QV::Meta {
using Server::PassType;

enum class LegendaryPassState { NotPurchased, Purchased, PurchasedWithBundle };
enum class ExampleRewardType { OnlyLegendary, OnlyPlus, Both };

struct SeasonPassDataRaw {
  LegendaryPassState legendaryPassState{};
  bool legendaryPassOfferShown = false;
  int32_t xp = 0;                                                // towards the next tier
  int32_t currentTier = 0;                                       // number of tiers reached, also beyond the last one
  std::set<int32_t> claimedPass, claimedLegendary, claimedPlus;  // tiers, from 1

  std::set<int32_t>& claimed(PassType pass);
  bool IsClaimed(int tier, PassType pass) const;
};

class SeasonPassManager : public GameManager, public PlayerPart<SeasonPassManager, SeasonPassDataRaw> {
 public:
  NEEDS(m_ServerModule, m_Tables, m_SeasonManager)
  void Construct(PlayerManager& playerManager);
  engine::Task<> InitAsync() override;

  bool isSeasonPassButtonUnlocked() const;  // the player has played enough battles
  LegendaryPassState legendaryPassState() const { return m_RawData.legendaryPassState; }
  bool legendaryPassActive() const { return legendaryPassState() != LegendaryPassState::NotPurchased; }
  bool legendaryPassPlusActive() const { return legendaryPassState() == LegendaryPassState::PurchasedWithBundle; }
  bool isPlusVariant() const { return m_SeasonManager->rawData().IsLegendaryPlusVariant(); }

  // ---- Tiers count from 1; 0: none is reached yet
  const std::vector<SeasonPassDefinitionNodeRaw>& seasonPassDefinition() const {
    return m_SeasonManager->rawData().seasonPassData;
  }
  int maximumTier() const { return int(seasonPassDefinition().size()); }
  int currentTier() const { return m_RawData.currentTier; }
  int currentTierClamped() const { return std::clamp(currentTier(), 0, maximumTier()); }
  int currentXp() const { return m_RawData.xp; }
  int GetXpForTier(int tier) const;  // from `tier` to the next tier; 0: the season has no pass
  int nextTierRequiredXp() const { return GetXpForTier(currentTier()); }
  float xpProgressToNextTier() const;
  std::string xpProgressText() const;
  void AddXp(int xp);  // experience that the server has counted already
  int goldToPurchaseTier() const;
  bool canBuyNextTier() const { return currentTier() + 1 < maximumTier(); }  // the last one has to be earned
  bool BuyNextTier();

  // ---- Rewards of the tiers
  bool IsClaimed(int tier, PassType pass) const { return m_RawData.IsClaimed(tier, pass); }
  bool CanClaim(int tier, PassType pass) const;
  bool isAnythingToClaim() const;
  engine::Task<std::optional<PlayerData::Rewards>> ClaimReward(int tier, PassType pass);  // see PlayerManager::Claim

  // ---- Each tier beyond the last one counts as the last one again, whose reward can then be claimed once more.
  bool finalTierReached() const { return maximumTier() > 0 && currentTierClamped() == maximumTier(); }
  PassType finalTierPass() const;  // who can claim its reward: everybody, or owners of the pass
  std::optional<RewardDataRaw> finalTierReward() const;
  bool canPlayerAccessFinalTier() const { return has(finalTierPass()); }
  // Where the last tier's reward is claimed next: at maximumTier() or a later tier, maybe one not reached yet.
  int currentFinalTier() const;
  int finalTierClaimableStacks() const;

  // ---- The pass that real money buys
  Server::Cost legendaryPassCost() const { return costOf(iaps().baseIapId); }
  Server::Cost legendaryPassWithBundleCost() const { return costOf(iaps().fullIapId); }
  Server::Cost legendaryPassOnlyBundleCost() const { return costOf(iaps().onlyBundleIapId); }
  int purchaseValue() const { return iaps().value; }  // what the pass is worth, in percent of its price
  int purchaseCombinedValue() const { return iaps().valueFull; }
  int purchaseExpandValue() const { return iaps().valueBundle; }
  int tiersInLegendaryPassBundle() const { return iaps().bundledTiers; }
  void SetLegendaryPassState(LegendaryPassState state);
  bool needShowShopBadge() const { return isSeasonPassButtonUnlocked() && !m_RawData.legendaryPassOfferShown; }
  void SetLegendaryPassOfferAsShown();
  std::vector<RewardDataRaw> GetLegendaryPassTotalRewards(ExampleRewardType type) const;  // of all tiers but the last

 private:
  const PassIaps& iaps() const { return m_SeasonManager->rawData().seasonPassIapData; }
  static Server::Cost costOf(const std::string& product);
  const std::optional<RewardDataRaw>& rewardOf(int tier, PassType pass) const;
  bool has(PassType pass) const { return int(legendaryPassState()) >= int(pass); }
  void tellXp(int newLevel) const;

  engine::Ref<ServerModule> m_ServerModule;
  engine::Ref<TablesModule> m_Tables;
  engine::Ref<SeasonManager> m_SeasonManager;
};

}  // namespace QV::Meta
