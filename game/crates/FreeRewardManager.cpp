/*
 * Counts watched advertisements towards a crate, and lets the player claim the tiers of a ladder
 * in their order. A crate is claimed through the PlayerManager, a tier as a purchase at
 * m_ShopManager. For a tier, ClaimFreeReward starts the purchase, beginTier counts it as claimed
 * when it is sent, and endTier confirms it or onPurchaseEnded takes it back. m_Claim and
 * m_IsTierSent carry the state between these calls.
 */
#include "game/crates/FreeRewardManager.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Log.h"
#include "framework/content/Constants.h"
#include "framework/tables/TablesModule.h"
#include "game/progression/AdsManager.h"
#include "game/requests/PurchaseRequests.h"
#include "game/requests/ShopRequests.h"

namespace QV::Meta {

COMPONENT(FreeRewardManager)

void FreeRewardManager::Construct(PlayerManager& playerManager) { receive(playerManager, "playerData/freeRewards"); }

engine::Task<> FreeRewardManager::InitAsync() {
  hear<Events::AdRewardEvent>([this](auto&) {
    // Advertisements watched before the feature is unlocked don't count towards a crate.
    if (!featureUnlocked()) return;
    m_RawData.watchedAds++;
    m_EventAggregator->Publish(Events::FreeRewardAdCrateChanged{});
  });
  hear<Events::PurchaseCompletedForGui>([this](auto& purchase) { onPurchaseEnded(purchase); });
  co_return;
}

void FreeRewardManager::OnLoaded() {
  m_IsTierSent = false;  // so that onPurchaseEnded doesn't lower `claimed`, which the server has just sent
  m_EventAggregator->Publish(Events::FreeRewardAdCrateChanged{});
  m_EventAggregator->Publish(Events::FreeRewardTiersChanged{.changedWhatCanClaim = true});
}

int FreeRewardManager::number(std::string_view name) const { return generalNumber(m_Tables->tables(), name); }
std::string FreeRewardManager::adCrateId() const { return stringConstant(m_Tables->tables(), "FreeRewardCrate"); }
bool FreeRewardManager::featureUnlocked() const {
  return m_PlayerManager->data.totalPlayedBattles() >= number("FreeRewardUnlockBattles");
}
bool FreeRewardManager::showRedBadge() const {
  return canClaimAdCrate() || !m_PlayerManager->data.IsTutorialCompleted(TutorialId::FreeRewardsDisplayed);
}

// ---- The crate

bool FreeRewardManager::ClaimAdCrate() {
  // The claim isn't awaited, so true doesn't mean that the server has granted the crate.
  if (!canClaimAdCrate()) return false;
  (void)claimCrate();
  return true;
}
engine::Task<> FreeRewardManager::claimCrate() {
  const RewardDataRaw crate{.type = RewardType::Lootbox, .param = adCrateId()};
  auto claim = std::make_shared<Server::ClaimFreeRewardCrate>();
  co_await m_PlayerManager->Claim(crate, claim, [this](const PlayerData::Rewards&) {
    // Surplus advertisements count towards the next crate: 7 watched with 5 needed leave 2.
    m_RawData.watchedAds = std::max(0, watchedAds() - adsToCrate());
    m_RawData.claimedCrates++;
    return Events::FreeRewardAdCrateChanged{};
  });
}

// ---- The ladder

bool FreeRewardManager::ClaimFreeReward(int tier) {
  // Only one claim may run at a time, as m_Claim can remember just one.
  if (tier != currentIndex() || tier >= tiersCount() || m_Claim) {
    engine::logError("#FreeRewards# can't claim");
    return false;
  }
  auto claim =
      std::make_shared<Server::ClaimFreeRewardTiered>(*m_ShopManager, GetAllRewards()[size_t(tier)].cost, tier);
  // Both fields are set before the purchase starts: a reset after it could wipe out the mark that
  // beginTier makes.
  m_Claim = claim;
  m_IsTierSent = false;
  m_ShopManager->BuySelfManaged(claim);
  return true;
}

RewardDataRaw FreeRewardManager::beginTier(int tier) {
  m_IsTierSent = true;
  m_RawData.tieredRewards.claimed = tier + 1;
  m_EventAggregator->Publish(Events::FreeRewardTiersChanged{.changedWhatCanClaim = true});
  return GetAllRewards().at(size_t(tier)).reward;
}
void FreeRewardManager::endTier(int tier, const RewardDataRaw& reward) {
  m_Claim = nullptr;
  m_RawData.tieredRewards.claimed = tier + 1;  // a record that was downloaded meanwhile may not count this claim yet
  // The ladder may have been replaced since the claim began, so the index is checked again.
  if (tier < tiersCount()) m_RawData.tieredRewards.tiers[size_t(tier)].reward = reward;
  m_EventAggregator->Publish(Events::FreeRewardTiersChanged{.changedDataForTier = tier});
}
// A tier whose purchase failed can be claimed again.
void FreeRewardManager::onPurchaseEnded(const Events::PurchaseCompletedForGui& purchase) {
  // Purchases of other things are reported here too; only the remembered request concerns the
  // ladder.
  if (purchase.success() || !m_Claim || purchase.action != m_Claim) return;
  m_Claim = nullptr;
  // Undoes beginTier: a claim of tier 2 raised `claimed` to 3, and its failure brings it back to
  // 2.
  if (m_IsTierSent) m_RawData.tieredRewards.claimed--;
  m_EventAggregator->Publish(Events::FreeRewardTiersChanged{.changedWhatCanClaim = true});
}

}  // namespace QV::Meta
