/*
 * Works out how far a player has climbed, claims tier rewards and sells the pass, from the
 * definition() and progress() that a derived class supplies. Nothing is cached: the tiers reached
 * and the open claims are worked out from the current points at each call. Claims and purchases
 * are coroutines that check their conditions first and then wait for m_PlayerManager or
 * m_ShopManager.
 */
#include "game/liveevents/LadderEvent.h"

#include "engine/core/ComponentClass.h"
#include "game/requests/PurchaseRequests.h"

namespace QV::Meta {

COMPONENT(LadderEvent)

// ---- Its tiers

const std::vector<TowTier>& LadderEvent::tiers() const {
  // Static, because the method returns a reference, which must outlive the call.
  static const std::vector<TowTier> NONE;
  return isRunning() ? definition().tiers : NONE;
}
const std::vector<TowRule>& LadderEvent::rules() const {
  static const std::vector<TowRule> NONE;
  return isRunning() ? definition().rules : NONE;
}

// Tier -1 gives 0, and a tier past the end gives the sum of the whole ladder; partOfNextTier()
// relies on both.
int LadderEvent::GetTotalPointsForLevel(int tier) const {
  int sum = 0;
  for (int i = 0; i <= tier && i < int(tiers().size()); i++) sum += tiers()[size_t(i)].points;
  return sum;
}
int LadderEvent::reachedTiers() const {
  int reached = 0;
  while (reached < int(tiers().size()) && currentPoints() >= GetTotalPointsForLevel(reached)) reached++;
  return reached;
}
// With tiers of 10, 20 and 30 points and 35 points earned, 2 tiers are reached: from is 30, length
// is 60 - 30 = 30, and the result is 5/30. At the top both totals are equal, so length is 0 and
// the result is 1.
float LadderEvent::partOfNextTier() const {
  const int reached = reachedTiers(), from = GetTotalPointsForLevel(reached - 1);
  const int length = GetTotalPointsForLevel(reached) - from;
  return length > 0 ? float(currentPoints() - from) / float(length) : 1;
}
bool LadderEvent::IsClaimed(int tier, bool isPass) const {
  return (isPass ? progress().claimedPass : progress().claimedNodes).contains(tier);
}
const std::optional<RewardDataRaw>& LadderEvent::rewardOf(int tier, bool isPass) const {
  const TowTier& of = tiers().at(size_t(tier));
  return isPass ? of.passReward : of.reward;
}
bool LadderEvent::CanClaim(int tier, bool isPass) const {
  return tier >= 0 && tier < int(tiers().size()) && rewardOf(tier, isPass) && !IsClaimed(tier, isPass) &&
         (!isPass || progress().havePass) && currentPoints() >= GetTotalPointsForLevel(tier);
}
bool LadderEvent::CanClaimAnything() const {
  for (int tier = 0; tier < int(tiers().size()); tier++)
    if (CanClaim(tier, false) || CanClaim(tier, true)) return true;
  return false;
}

engine::Task<std::optional<PlayerData::Rewards>> LadderEvent::ClaimTier(int tier, bool isPass) {
  if (!CanClaim(tier, isPass)) co_return std::nullopt;
  // A copy, so that the reward doesn't depend on the event's definition while the coroutine waits.
  const RewardDataRaw wanted = *rewardOf(tier, isPass);
  auto claim = claimOf(tier, isPass);
  // The callback notes the tier in the set that IsClaimed() reads, so CanClaim() refuses it from
  // then on.
  auto rewards = co_await m_PlayerManager->Claim(wanted, claim, [&](const PlayerData::Rewards&) {
    (isPass ? progress().claimedPass : progress().claimedNodes).insert(tier);
  });
  if (rewards) tellClaimed(tier, isPass, *rewards);
  co_return rewards;
}

// ---- Its pass

engine::Task<bool> LadderEvent::PurchasePass() {
  if (!havePassOffer() || havePassPurchased() || !m_ShopManager) co_return false;
  // The result is just the desk's answer. The derived class has to set havePass itself, as
  // TugOfWarManager does when it hears of the purchase.
  const bool isBought = co_await m_ShopManager->buy(purchaseOfPass(passCost()));
  co_return isBought;
}
void LadderEvent::addGoods(std::map<std::string, MakePurchase>& byProduct) {
  if (!definition().iap.empty() && m_ShopManager)
    byProduct[definition().iap] = [this](const Server::Cost& cost) { return purchaseOfPass(cost); };
}

}  // namespace QV::Meta
