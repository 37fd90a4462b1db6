/*
 * Replaces what the player can't use with its worth in currency. Hero cards go their own way and
 * are split by how many the hero still needs; other rewards change only if PlayerData reports them
 * as owned. Cards, trails and drop pods keep their type and carry the money in subRewards. The
 * list version sends each reward through the single one and then merges plain currency.
 */
#include "game/heroes/RewardToCome.h"

#include "framework/content/Constants.h"
#include "framework/content/ScrappedLooks.h"
#include "game/heroes/LegendsManager.h"
#include "game/requests/TableRewards.h"

namespace QV::Meta {
using Server::RewardDataRaw, Server::RewardType;

static RewardDataRaw money(int amount, const char* currency) { return {RewardType::Currency, amount, 0, 0, currency}; }

// If a hero can use 70 more cards, a reward of 100 has a surplus of 30. At 5 a card, subRewards
// gets 150 Bucks and addDetails "30", while the amount stays 100.
static RewardDataRaw cardsToCome(RewardDataRaw cards, const PlayerLegend& hero, ConfigurationsModule& tables) {
  const int surplus = cards.amount - hero.cardsToTheTop();
  if (surplus <= 0) return cards;
  const int worth = generalNumber(tables, "HeroCardValue" + std::string(nameOf(hero.rarity())));
  cards.addDetails = std::to_string(surplus);
  cards.subRewards = {money(surplus * worth, "Bucks")};
  return cards;
}

RewardDataRaw rewardToCome(RewardDataRaw reward, const PlayerData& data, const LegendsManager& heroes) {
  const PlayerLegend* hero = heroes.GetPlayerLegend(reward.param);
  ConfigurationsModule& tables = heroes.tables();
  if (reward.type == RewardType::HeroCard && hero) return cardsToCome(std::move(reward), *hero, tables);
  if (!data.IsRewardOwned(reward)) return reward;
  const auto forShards = [&](const char* kind, int rarity) {
    reward.subRewards = {money(shardsFor(tables, kind, rarity), "Shards")};
    return reward;
  };
  switch (reward.type) {
    case RewardType::HeroSkin:
      // For a skin, the amount is its variant. Variants of 0 or less have no price in shards: the
      // reward named by the constant takes their place entirely.
      if (reward.amount <= 0) return Server::rewardIn(stringConstant(tables, "DefaultLevelReward"));
      return forShards("HeroSkin", hero->GetSkinRarity(reward.amount));
    case RewardType::Trail: return forShards("Trail", tables.need<Trails>().GetRow(reward.param)->Rarity);
    case RewardType::DropPod: return forShards("DropPod", tables.need<DropPads>().GetRow(reward.param)->Rarity);
    default: return data.GetOwnedPlayerCustomizationReplacement(reward);
  }
}
std::vector<RewardDataRaw> rewardsToCome(const std::vector<RewardDataRaw>& rewards, const PlayerData& data,
                                         const LegendsManager& heroes) {
  std::vector<RewardDataRaw> all;
  for (const RewardDataRaw& reward : rewards) {
    const RewardDataRaw coming = rewardToCome(reward, data, heroes);
    // Only currency is merged, and param says which one. 100 and 50 of the same currency become
    // one entry of 150 at the place of the first; other rewards stay separate even if they are
    // equal.
    const auto same = std::ranges::find_if(all, [&](const RewardDataRaw& other) {
      return coming.type == RewardType::Currency && other.type == coming.type && other.param == coming.param;
    });
    if (same == all.end()) all.push_back(coming);
    else same->amount += coming.amount;
  }
  return all;
}

}  // namespace QV::Meta
