/*
 * Keeps the player's progress through the season pass and hands out its rewards. Experience
 * arrives as rewards, AddXp turns it into tiers, and CanClaim checks the tiers reached against the
 * claimed sets before ClaimReward goes to the server. The tier definitions come from
 * SeasonManager, while the player's own state is in m_RawData. Changes are announced as events,
 * which tellXp also does when only the state of the bought pass is new.
 */
#include "game/progression/SeasonPassManager.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Log.h"
#include "framework/content/Constants.h"
#include "framework/tables/TablesModule.h"
#include "framework/texts/NumberFormatting.h"
#include "game/requests/PurchaseRequests.h"
#include "game/requests/ShopRequests.h"

namespace QV::Meta {

COMPONENT(SeasonPassManager)

std::set<int32_t>& SeasonPassDataRaw::claimed(PassType pass) {
  return pass == PassType::simple ? claimedPass : pass == PassType::legendary ? claimedLegendary : claimedPlus;
}
bool SeasonPassDataRaw::IsClaimed(int tier, PassType pass) const {
  // The cast only lets this method reuse the choice made in claimed(). Nothing is written through
  // the reference, so the object stays unchanged.
  return const_cast<SeasonPassDataRaw*>(this)->claimed(pass).contains(tier);
}

void SeasonPassManager::Construct(PlayerManager& playerManager) {
  receive(playerManager, "playerData/seasonPass");
  playerManager.data.onReward(RewardType::SeasonPassExperience, this,
                              [this](const RewardDataRaw& reward) { AddXp(reward.amount); });
}

// A bought pass counts once it is paid and the server has confirmed it.
engine::Task<> SeasonPassManager::InitAsync() {
  hear<Events::PurchaseCompletedForGui>([this](const Events::PurchaseCompletedForGui& end) {
    // Purchases of other kinds arrive here too. The cast gives null for them, and they are
    // ignored.
    const auto* pass = dynamic_cast<const Server::BuyLegendaryPassAction*>(end.action.get());
    if (!pass || !end.success()) return;
    SetLegendaryPassState(pass->withBundle ? LegendaryPassState::PurchasedWithBundle : LegendaryPassState::Purchased);
    // No tier was gained, but the event also carries legendaryPassActive(). It must follow
    // SetLegendaryPassState, or it would still report the old state.
    tellXp(-1);
  });
  co_return;
}

bool SeasonPassManager::isSeasonPassButtonUnlocked() const {
  // TrophyRoadManager reads the same constant for its season notification, so a renamed key has to
  // change in both places.
  return m_PlayerManager->data.totalPlayedBattles() >= generalNumber(m_Tables->tables(), "SeaonPassUnlockBattles");
}

// ---- Tiers

int SeasonPassManager::GetXpForTier(int tier) const {
  const auto& tiers = seasonPassDefinition();
  if (tiers.empty() || tier < 0) return 0;
  // The node at index `tier` belongs to tier + 1, so it holds the cost of the step up from `tier`.
  if (tier < maximumTier()) return tiers[size_t(tier)].xpToClaim;
  // From the last tier on, each step costs passLastIncrease more than the one before. With 30
  // tiers, a last cost of 500 and an increase of 100, the step from tier 30 costs 600 and the one
  // from tier 31 costs 700.
  return tiers.back().xpToClaim + m_SeasonManager->rawData().passLastIncrease * (tier - maximumTier() + 1);
}
float SeasonPassManager::xpProgressToNextTier() const {
  // Without a pass the required experience is 0, and the lower bound of 1 avoids dividing by it.
  return std::clamp(float(currentXp()) / float(std::max(nextTierRequiredXp(), 1)), 0.0f, 1.0f);
}
std::string SeasonPassManager::xpProgressText() const {
  return NumberFormatting::Format(currentXp()) + " / " + NumberFormatting::Format(nextTierRequiredXp());
}

void SeasonPassManager::AddXp(int xp) {
  const int before = currentTier();
  m_RawData.xp += xp;
  // One gain can cross several tiers, and the rest is kept. With 80 experience at tier 2, a gain
  // of 150 and costs of 100 and 120, the player ends at tier 4 with 10. The cost is read anew for
  // each tier, and a cost of 0 ends the loop, which would otherwise never stop in a season without
  // a pass.
  for (int cost; (cost = nextTierRequiredXp()) > 0 && m_RawData.xp >= cost; m_RawData.currentTier++)
    m_RawData.xp -= cost;
  tellXp(currentTier() > before ? currentTier() : -1);
}
void SeasonPassManager::tellXp(int newLevel) const {
  m_EventAggregator->Publish(Events::SeasonPassXpUpdated(newLevel, currentXp(), legendaryPassActive()));
}

int SeasonPassManager::goldToPurchaseTier() const { return generalNumber(m_Tables->tables(), "SeasonPassUnlockGold"); }
bool SeasonPassManager::BuyNextTier() {
  const int price = goldToPurchaseTier();
  if (!canBuyNextTier()) return false;
  // Filled in before the purchase, because the wallet and the missing experience must be those
  // from before paying.
  Events::PurchaseAnalyticEvent bought{
      .cost = {Server::Currency::Gold, price, ""},
      .category = "SeasonPass",
      .item = "unlock_tier",
      .rewards = {{.type = RewardType::SeasonPassExperience, .amount = nextTierRequiredXp() - currentXp()}}};
  for (const auto currency : {Server::Currency::Gold, Server::Currency::Bucks, Server::Currency::Shards})
    bought.currencies[currency] = m_PlayerManager->data.wallet.Get(currency);
  if (!m_PlayerManager->buyAtOnce(price, Server::Currency::Gold, Server::BuyNextSeasonPassTier(price))) return false;
  // The bought tier replaces the experience already collected: at 300 of 500, the event reports
  // 200 as bought, and the next tier starts from 0.
  m_RawData.xp = 0;
  m_RawData.currentTier++;
  m_EventAggregator->Publish(bought);
  tellXp(currentTier());
  return true;
}

// ---- Rewards of the tiers

const std::optional<RewardDataRaw>& SeasonPassManager::rewardOf(int tier, PassType pass) const {
  // Tiers count from 1 and nodes from 0. Tier 0 would wrap to a huge index, for which at() throws,
  // so callers check the range first.
  const SeasonPassDefinitionNodeRaw& node = seasonPassDefinition().at(size_t(tier) - 1);
  return pass == PassType::simple ? node.reward : pass == PassType::legendary ? node.legendaryReward : node.plusReward;
}
bool SeasonPassManager::CanClaim(int tier, PassType pass) const {
  if (tier < 1 || tier > currentTier() || !has(pass) || IsClaimed(tier, pass)) return false;
  // From the last tier on, only the pass that finalTierPass() names can claim, and a season
  // without tiers has no final reward.
  return tier < maximumTier() ? rewardOf(tier, pass).has_value() : pass == finalTierPass() && finalTierReward();
}
bool SeasonPassManager::isAnythingToClaim() const {
  if (canPlayerAccessFinalTier() && finalTierClaimableStacks() > 0) return true;
  // The loop stops short of the last tier, whose repeated rewards are counted as stacks above.
  for (int tier = 1; tier <= std::min(currentTier(), maximumTier() - 1); tier++)
    if (CanClaim(tier, PassType::simple) || CanClaim(tier, PassType::legendary)) return true;
  return false;
}

engine::Task<std::optional<PlayerData::Rewards>> SeasonPassManager::ClaimReward(int tier, PassType pass) {
  if (IsClaimed(tier, pass))
    engine::logError("#SeasonPass# ClaimReward " + std::to_string(tier) + " of " + std::to_string(int(pass)) +
                     " IsClaimed");
  if (!CanClaim(tier, pass)) co_return std::nullopt;
  // CanClaim has made sure that the optional holds a reward, so it can be dereferenced here.
  const RewardDataRaw wanted = tier < maximumTier() ? *rewardOf(tier, pass) : *finalTierReward();
  auto claim = std::make_shared<Server::ClaimSeasonPassAction>(tier, pass);
  co_return co_await m_PlayerManager->Claim(wanted, claim, [&](const PlayerData::Rewards& rewards) {
    // The tier is marked only once Claim calls back with the rewards; until then it still counts
    // as unclaimed.
    m_RawData.claimed(pass).insert(tier);
    return Events::SeasonPassClaimed(tier, pass, rewards);
  });
}

// ---- The last tier

PassType SeasonPassManager::finalTierPass() const {
  // The empty season has to be tested first, since back() needs at least one node.
  const bool isForAll = maximumTier() == 0 || seasonPassDefinition().back().reward;
  return isForAll ? PassType::simple : PassType::legendary;
}
std::optional<RewardDataRaw> SeasonPassManager::finalTierReward() const {
  return maximumTier() == 0 ? std::nullopt : rewardOf(maximumTier(), finalTierPass());
}
int SeasonPassManager::currentFinalTier() const {
  const auto& claimed = finalTierPass() == PassType::simple ? m_RawData.claimedPass : m_RawData.claimedLegendary;
  // The highest claimed tier decides. With 30 tiers and nothing claimed above 12 the result is 30;
  // once 30 is claimed, it is 31.
  return claimed.empty() ? maximumTier() : std::max(maximumTier(), *claimed.rbegin() + 1);
}
int SeasonPassManager::finalTierClaimableStacks() const {
  // With 30 tiers, tier 32 reached and 30 claimed, the next one is 31, which leaves 32 - 31 + 1 =
  // 2 stacks. When all are claimed, the result is 0.
  return finalTierReached() ? currentTier() - currentFinalTier() + 1 : 0;
}

// ---- The pass that real money buys

Server::Cost SeasonPassManager::costOf(const std::string& product) { return {Server::Currency::RealMoney, 0, product}; }

// The shop's badge comes back for players who have just bought the pass: now they can buy the bundle, too.
void SeasonPassManager::SetLegendaryPassState(LegendaryPassState state) {
  m_RawData.legendaryPassState = state;
  if (state == LegendaryPassState::Purchased) m_RawData.legendaryPassOfferShown = false;
}
void SeasonPassManager::SetLegendaryPassOfferAsShown() {
  // The server is told only the first time, while the event below goes out at each call.
  if (!std::exchange(m_RawData.legendaryPassOfferShown, true))
    m_ServerModule->BufferAction(Server::ShopItemShownCommand::CreateForLegendaryPass());
  m_EventAggregator->Publish(Events::SeasonPassOfferSeen{});
}

std::vector<RewardDataRaw> SeasonPassManager::GetLegendaryPassTotalRewards(ExampleRewardType type) const {
  using enum RewardType;
  // Summed rewards of the same type and param become one entry: 50 and 70 of a currency give 120.
  // Single ones are listed once for each different amount, and other types are left out.
  static const std::set<RewardType> SUMMED{BoosterCard, Currency, HeroCard, Lootbox, Blueprint, WeaponAttachment},
      SINGLE{HeroSkin, PlayerTitle, PlayerIco};
  std::vector<RewardDataRaw> all;
  // Added directly, because add() would drop this type, which is in neither set.
  if (type == ExampleRewardType::OnlyPlus) all.push_back({.type = VisualLegendaryPassRewards, .amount = 1});
  const auto add = [&](const std::optional<RewardDataRaw>& reward) {
    if (!reward) return;
    const bool isSummed = SUMMED.contains(reward->type);
    if (!isSummed && !SINGLE.contains(reward->type)) return;
    const auto known = std::ranges::find_if(all, [&](const RewardDataRaw& other) {
      return other.type == reward->type && other.param == reward->param && (isSummed || other.amount == reward->amount);
    });
    if (known == all.end()) all.push_back(*reward);
    else if (isSummed) known->amount += reward->amount;
  };
  for (int tier = 1; tier < maximumTier(); tier++) {
    if (type != ExampleRewardType::OnlyPlus) add(rewardOf(tier, PassType::legendary));
    if (type != ExampleRewardType::OnlyLegendary) add(rewardOf(tier, PassType::pluss));
  }
  const auto rank = [](const RewardDataRaw& reward) {
    // Listed from low to high: sorting in descending order puts the last of these first and all
    // other types, ranked 0, at the end. The stable sort keeps the order of the tiers among
    // equals.
    constexpr RewardType FIRST[] = {PlayerTitle, PlayerIco, HeroSkin, VisualLegendaryPassRewards};
    const auto found = std::ranges::find(FIRST, reward.type);
    return found == std::end(FIRST) ? 0 : int(found - FIRST) + 1;
  };
  std::ranges::stable_sort(all, std::greater(), rank);
  return all;
}

}  // namespace QV::Meta
