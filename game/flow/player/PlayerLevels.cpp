// The player's level. Row n of the table, counted from 1, tells what it takes to leave level n, and what that brings.
#include "engine/core/Log.h"
#include "framework/content/Constants.h"
#include "framework/content/tables/ProgressTables.h"
#include "framework/tables/TablesModule.h"
#include "framework/texts/NumberFormatting.h"
#include "game/flow/player/PlayerData.h"
#include "game/requests/ProgressRequests.h"
#include "game/requests/TableRewards.h"

namespace QV::Meta {

static const std::vector<PlayerLevelsRow>& levels(ConfigurationsModule& tables) {
  return tables.need<PlayerLevels>().rows;
}

// The last row still leads one level up: three rows make 4 the highest level.
int PlayerData::playerLevelMax() const { return int(levels(tables()).size()) + 1; }
int64_t PlayerData::GetXpToLevelUp(int level) const {
  // Level n is at index n - 1. The check keeps that index in range, and its 0 also serves as the
  // start of level 1.
  return level < 1 || IsMaxPlayerLevel(level) ? 0 : levels(tables())[size_t(level - 1)].Xp;
}
bool PlayerData::CheckLevelUp() const {
  // The highest level requires 0 experience, which everybody has, so it must be ruled out first.
  return !IsMaxPlayerLevel(playerLevel()) && playerXp() >= currentLevelRequiredXp();
}
float PlayerData::GetProgressToNextLevel() const {
  if (IsMaxPlayerLevel(playerLevel())) return 1;
  // With 100 and 250 in the first two rows, a player of level 2 with 175 has 75 of 150, so 0.5.
  // Experience beyond an unclaimed level would exceed 1 without the clamp.
  int64_t from = GetXpToLevelUp(playerLevel() - 1), to = currentLevelRequiredXp();
  return std::clamp(float(playerXp() - from) / float(to - from), 0.0f, 1.0f);
}

void PlayerData::AddXp(int64_t xp) {
  int64_t before = playerXp();
  m_RawData.player.levelXp += xp;
  engine::logInfo("#REWARD# added XP: " + std::to_string(xp));
  // Both levels are the same, as experience alone raises none. LevelUpAvailable follows at each
  // gain while a level waits to be claimed.
  m_EventAggregator->Publish(Events::XpAddedEvent{before, playerLevel(), xp, playerXp(), playerLevel()});
  if (IsLevelUpAvailable()) m_EventAggregator->Publish(Events::LevelUpAvailable{});
}

engine::Task<std::optional<PlayerData::Rewards>> PlayerData::DoLevelUpAsync() {
  auto levelUp = std::make_shared<Server::PlayerLevelUpAction>(playerLevel());
  co_await m_ServerModule->LoadRequest(levelUp);
  if (!levelUp->isSuccess()) co_return std::nullopt;
  // The level rises only after the server's consent, and before the event and the rewards, so
  // whoever reacts to these sees the new level.
  m_RawData.player.level++;
  Rewards rewards = levelUp->serverResult->rewards;
  m_EventAggregator->Publish(Events::LevelUp{playerLevel(), rewards});
  for (const RewardDataRaw& reward : rewards) AddReward(reward, false);
  co_return rewards;
}

RewardDataRaw PlayerData::PeekRewardForLevel(int level) const {
  if (level < 1 || IsMaxPlayerLevel(level)) return {};
  const RewardDataRaw reward = Server::rewardIn(levels(tables())[size_t(level - 1)].Reward.text);
  // A skin he owns is replaced only at levels he has yet to leave. For earlier levels the table's
  // reward is shown, since he may own it from there.
  const bool isTaken = level >= playerLevel() && reward.type == RewardType::HeroSkin && IsRewardOwned(reward);
  return isTaken ? Server::rewardIn(stringConstant(tables(), "DefaultLevelReward")) : reward;
}
int PlayerData::GetIndexOfHeroUnlockReward(const std::string& heroId) const {
  const auto& rows = levels(tables());
  auto found = std::find_if(rows.begin(), rows.end(), [&](const PlayerLevelsRow& row) {
    const RewardDataRaw reward = Server::rewardIn(row.Reward.text);
    // Only an amount of 0 counts as the unlocking of the hero. A match in the third row gives 2,
    // the reward for leaving level 3.
    return reward.type == RewardType::HeroSkin && reward.amount == 0 && reward.param == heroId;
  });
  return found == rows.end() ? -1 : int(found - rows.begin());
}

// ---- Texts

std::string PlayerData::currentLevelText() const { return NumberFormatting::Format(playerLevel()); }
std::string PlayerData::GetLevelOrMax(int level) const {
  return IsMaxPlayerLevel(level) ? m_Localization->Localize("ID_Max") : std::to_string(level);
}
std::string PlayerData::FormateProgressText(int64_t xp, int64_t limit) const {
  // GetXpToLevelUp gives 0 for the highest level, where there is no goal to show.
  if (limit == 0) return m_Localization->Localize("ID_MaxLevel");
  return NumberFormatting::Format(xp) + " / " + NumberFormatting::Format(limit);
}

}  // namespace QV::Meta
