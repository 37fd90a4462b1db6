/*
 * Keeps each hero's trophies, the player's rank, the trophy crates and the rewards of the last
 * season. A finished battle arrives as an event, and AddTrophies applies its trophies and new rank
 * to m_RawData, which the other methods read. Claims change that state in the callback handed to
 * PlayerManager::Claim, while restoreTrophies replaces it whole with the server's answer. A new
 * rank stays pending in showRankUp until SetRankUpShown clears it.
 */
#include "game/progression/TrophyManager.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Log.h"
#include "framework/content/Constants.h"
#include "framework/tables/TablesModule.h"
#include "game/flow/events/RewardEvents.h"
#include "game/flow/player/BattleAnalyticsData.h"
#include "game/progression/SeasonManager.h"
#include "game/requests/BattleRequests.h"
#include "game/requests/ProgressRequests.h"

namespace QV::Meta {

COMPONENT(TrophyManager)

void HeroTrophiestDataRaw::Add(int amount) {
  // Both counts fall with losses and stop at 0 separately. With 5 trophies this season and 40 of
  // all time, a loss of 8 leaves 0 and 32.
  trophies = std::max(0, trophies + amount);
  allTimeTrophies = std::max(0, allTimeTrophies + amount);
}

int PlayerTrophiesDataRaw::GetTotalTrophies() const {
  int sum = 0;
  for (const auto& [hero, count] : heroesTrophies) sum += count.trophies;
  return sum;
}
int PlayerTrophiesDataRaw::GetHeroTrophies(const std::string& heroId, bool season) const {
  auto found = heroesTrophies.find(heroId);
  if (found == heroesTrophies.end()) return 0;
  // The hero's count for this season if `season` is true, otherwise the one for all time. A hero
  // without an entry has 0 in both.
  return season ? found->second.trophies : found->second.allTimeTrophies;
}

void PlayerTrophiesDataRaw::AddTrophies(const std::string& heroId, int trophies, int newRank,
                                        ConfigurationsModule& tables) {
  // Has to come before the new rank is stored. The flag is only ever raised here, so a later
  // battle without a new rank doesn't hide a rank-up that is still to be shown.
  showRankUp |= newRank > rank;
  rank = newRank;
  bestThisSeasonRank = std::max(bestThisSeasonRank, newRank);
  bestOverallRank = std::max(bestOverallRank, newRank);
  // A loss creates no entry for a hero who has none, but a gain does.
  if (trophies > 0 || heroesTrophies.contains(heroId)) heroesTrophies[heroId].Add(trophies);
  if (trophies > 0) {
    // Losses don't touch the crate or overAllTrophies; only gains count for them.
    int cratesLeft = std::max(0, generalNumber(tables, "TrophyCrateMaxPerDay") - crateClaimed);
    overAllTrophies += trophies;
    // Trophies fill no more crates than may still be opened today. With 3 crates a day, 1 opened
    // and 100 trophies each, the cap is 200, so 180 + 40 becomes 200. With none left the cap is 0.
    crateTrophies =
        std::min(crateTrophies + trophies, generalNumber(tables, "TrophyCrateRequiredTrophies") * cratesLeft);
  }
  // Needs the hero's new count, so it comes after Add.
  maxInAllSeasons = std::max(maxInAllSeasons, GetTotalTrophies());
}

void TrophyManager::Construct(PlayerManager& playerManager) { receive(playerManager, "playerData/trophies"); }

engine::Task<> TrophyManager::InitAsync() {
  hear<Events::BattleRewarded>([this](const Events::BattleRewarded& battle) {
    // A battle that brings no trophy data changes nothing here.
    if (!battle.result.trophyAndRank) return;
    const Server::BattleEndTrophyData& change = *battle.result.trophyAndRank;
    int added = change.totalAddedTrophies();
    m_RawData.AddTrophies(battle.heroId, added, change.rankNew, m_Tables->tables());
    // The battle would have cost trophies, but the total came out as 0: for example, -6 computed
    // and 0 added. This counts as one use of the protection.
    if (change.computedTrophies < 0 && added == 0) m_RawData.vipProtectionUsed++;
  });
  co_return;
}

engine::Task<bool> TrophyManager::Show() {
  // The last season's rewards go first. A rank-up that is pending as well stays due, because this
  // method doesn't clear showRankUp.
  if (hasLastSeasonRankRewards()) m_EventAggregator->Publish(Events::SeasonRankReached{});
  else m_EventAggregator->Publish(Events::RankReached{rank() - 1, rank()});
  co_return true;
}

// Each midnight, in the season's time zone, the server decides anew who has the highest ranks.
bool TrophyManager::needsNewData(bool isAfterBattle) const {
  // After a battle no new data is needed on this account, as the battle's result has already
  // brought the rank. Otherwise only ranks from this one up are affected by the passing of
  // midnight.
  constexpr int FIRST_RANK_OF_THE_LADDER = 12;
  return !isAfterBattle && rank() >= FIRST_RANK_OF_THE_LADDER &&
         m_PlayerManager->serverTime.IsMidnightPassed(m_SeasonManager->rawData().timezoneDiff);
}

std::string TrophyManager::GetBestHeroId(const std::string& selectedHeroId) const {
  std::string best = selectedHeroId;
  // The selected hero wins a tie, since another one needs strictly more trophies. If nobody has
  // any, the selected hero is returned, even without an entry. Among equal others, the first in
  // the map's order of ids wins.
  int most = GetHeroTrophies(selectedHeroId, true);
  for (const auto& [hero, count] : m_RawData.heroesTrophies)
    if (count.trophies > most) {
      best = hero;
      most = count.trophies;
    }
  return best;
}

void TrophyManager::SetRankUpShown() {
  // Cleared at once, without waiting for the server, so that isDue() doesn't ask for the same
  // rank-up again.
  m_RawData.showRankUp = false;
  m_ServerModule->BufferAction(Server::RankUpShownCommand());
}
int TrophyManager::vipProtectionLeft() const {
  return generalNumber(m_Tables->tables(), "TrophyProtectionVip") - m_RawData.vipProtectionUsed;
}
engine::Task<bool> TrophyManager::restoreTrophies() {
  auto restore = std::make_shared<Server::RestoreTrophyAction>();
  co_await m_ServerModule->LoadRequest(restore);
  if (!restore->isSuccess()) co_return false;
  // The answer replaces all trophy data, including the protection counters, and not just the
  // trophies. After a failure the old data stays as it was.
  m_RawData = restore->serverResult->trophyData.as<PlayerTrophiesDataRaw>();
  co_return true;
}
int TrophyManager::number(std::string_view name) const { return generalNumber(m_Tables->tables(), name); }

// ---- The ranks of this season

std::vector<LeaderboardRankSimple> TrophyManager::GetAllLeaderboardRanksSimple() const {
  std::vector<LeaderboardRankSimple> ranks;
  for (const RankDefinition& rank : m_SeasonManager->rawData().ranks.baseRanks)
    ranks.push_back({int(ranks.size()), rank.limit});
  // The champions' rank follows the base ranks: with 13 of those, numbered 0 to 12, it gets number
  // 13.
  ranks.push_back({int(ranks.size()), -1});
  return ranks;
}

std::vector<LeaderboardRankGroup> TrophyManager::GetAllRanksGroupRewards() const {
  const RankConfig& config = m_SeasonManager->rawData().ranks;
  std::vector<LeaderboardRankGroup> groups;
  for (int rank = 0; rank < config.championRankNumber(); rank++) {
    const RankDefinition& definition = config.baseRanks[size_t(rank)];
    // Neighbouring ranks of the same group share one entry. This relies on the ranks of a group
    // following each other; otherwise the group would appear twice.
    if (groups.empty() || groups.back().rankGroup != rankGroupOf(rank)) groups.push_back({rankGroupOf(rank), {}});
    auto& ranks = groups.back().rankGroupRewardSubgroups;
    // Ranks are visited upwards and inserted at the front, so that ranks 3, 4 and 5 of a group end
    // up as 5, 4, 3.
    ranks.insert(ranks.begin(), {rank, definition.limit, definition.rewards});
  }
  groups.push_back({RankGroup::Champion, {}});
  // The champions' entries all have the same rank number and differ in their limit, which is a
  // place here and not a number of trophies. They keep the order of the configuration.
  for (const RankDefinition& places : config.championRank)
    groups.back().rankGroupRewardSubgroups.push_back({config.championRankNumber(), places.limit, places.rewards});
  return groups;
}

int TrophyManager::GetChampionRankPlayersMax() const { return m_SeasonManager->rawData().ranks.playersInChampion(); }

// ---- The crate

bool TrophyManager::isTrophyCrateFeatureUnlocked() const {
  return m_PlayerManager->data.battleAnalytics().GetTotalPlayedBattles() >= number("UnlockTrophyCrateBattles");
}
std::string TrophyManager::trophyCrateId() const { return stringConstant(m_Tables->tables(), "TrophyCrateId"); }
int TrophyManager::cratesToClaim() const {
  const int needed = number("TrophyCrateRequiredTrophies");
  // A required number of 0 gives no crates instead of a division by zero.
  return needed > 0 ? m_RawData.crateTrophies / needed : 0;
}
int TrophyManager::towardsNextCrate() const {
  // What is left after the full crates: with 250 trophies and 100 for each crate, 2 are ready and
  // 50 count towards the next one.
  return m_RawData.crateTrophies - cratesToClaim() * number("TrophyCrateRequiredTrophies");
}
float TrophyManager::trophyCrateProgressFixed() const {
  return std::clamp(float(towardsNextCrate()) / float(std::max(1, number("TrophyCrateRequiredTrophies"))), 0.f, 1.f);
}
std::string TrophyManager::trophyCrateProgressFixedText() const {
  return std::to_string(towardsNextCrate()) + " / " + std::to_string(number("TrophyCrateRequiredTrophies"));
}
int TrophyManager::GetTimeTillRestart() const {
  // Full crates that are still unopened count towards the limit too. With 3 a day, 1 opened and 2
  // waiting, it is reached, and the time till midnight is returned.
  return cratesLimitReached() ? m_PlayerManager->serverTime.timeTillMidnight() : -1;
}

engine::Task<> TrophyManager::OpenTrophyCrate() {
  // Read once, so that the check and the subtraction after the wait use the same number.
  const int needed = number("TrophyCrateRequiredTrophies");
  if (m_RawData.crateTrophies < needed) {
    engine::logError("#TROPHIES# not enough trophies to open crate " + std::to_string(m_RawData.crateTrophies) + " < " +
                     std::to_string(needed));
    co_return;
  }
  const RewardDataRaw crate{.type = RewardType::Lootbox, .param = trophyCrateId()};
  auto open = std::make_shared<Server::OpennTrophyCrateAction>();
  co_await m_PlayerManager->Claim(crate, open, [&](const PlayerData::Rewards&) {
    // Only one crate's price is taken: 250 trophies become 150. Both counters change together, so
    // the crates to claim and those left for today each fall by one.
    m_RawData.crateTrophies -= needed;
    m_RawData.crateClaimed++;
    return Events::TrophyCrateChanged{};
  });
}

// ---- The last season

engine::Task<std::optional<PlayerData::Rewards>> TrophyManager::ClaimRewards() {
  if (!hasLastSeasonRankRewards()) {
    engine::logError("#TROPHIES# you don't have any rank reward");
    co_return std::nullopt;
  }
  auto claim = std::make_shared<Server::ClaimRankRewardAction>();
  auto rewards = co_await m_PlayerManager->Claim(RewardDataRaw(), claim, [this](const PlayerData::Rewards&) {
    // With the list empty, hasLastSeasonRankRewards() turns false, and isDue() then depends only
    // on a pending rank-up.
    m_RawData.rewards.clear();
    return Events::SeasonRewardsClaimed{};
  });
  if (rewards) co_return rewards;
  // The server may have granted the rewards, and only its answer was lost.
  co_await m_PlayerManager->RefreshPlayerDayaAsync();
  // If the refreshed data has no rewards any more, listeners are told that they are claimed. The
  // caller still gets none, because their contents didn't arrive.
  if (!hasLastSeasonRankRewards()) m_EventAggregator->Publish(Events::SeasonRewardsClaimed{});
  co_return std::nullopt;
}

bool TrophyManager::canShowAdLossProtection() const {
  // The count isn't raised in this class; restoreTrophies takes it over with the server's data.
  return m_RawData.adLossProtection < generalNumber(m_Tables->tables(), "TrophyProtectionAdLimit");
}

}  // namespace QV::Meta
