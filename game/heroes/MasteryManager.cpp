/*
 * Combines the season's mastery paths with the player's progress on them, which is kept in
 * m_RawData by hero id. Points arrive as rewards and are turned into levels here at once, while
 * claiming waits for the server and then loads the progress from its answer. Readers go through
 * season() and GetDataForHero(), which also answer when there is no season or no record.
 */
#include "game/heroes/MasteryManager.h"

#include "engine/core/ComponentClass.h"
#include "game/heroes/PlayerLegend.h"
#include "game/progression/SeasonManager.h"
#include "game/requests/HeroRequests.h"

namespace QV::Meta {

COMPONENT(MasteryManager)

void MasteryManager::Construct(PlayerManager& playerManager) {
  receive(playerManager, "playerData/masteryPathData");
  playerManager.data.onReward(RewardType::MasteryPathExperience, this,
                              [this](const RewardDataRaw& reward) { AddMasteryPathXp(reward.param, reward.amount); });
}

const MasteryPathSeasonDataRaw& MasteryManager::season() const {
  // exchange() stores the current number and returns the former one, so the JSON is read only when
  // they differ. From -1 to season 7 it is read; at the next call 7 equals 7. Without a
  // SeasonManager the data stays empty, which means no paths and a highest level of 1.
  if (m_Season && std::exchange(m_SeasonNumber, m_Season->rawData().seasonNumber) != m_Season->rawData().seasonNumber)
    m_SeasonData = m_Season->rawData().masteryPathData.as<MasteryPathSeasonDataRaw>();
  return m_SeasonData;
}
bool MasteryManager::hasPath(const PlayerLegend& hero) const {
  return season().heroPaths.contains(hero.definitionName());
}
const MasteryPathHeroRaw& MasteryManager::GetDataForHero(const std::string& heroId) const {
  // Stands for heroes without a record, at level 1 with no points, so that reading adds nothing to
  // the map.
  static const MasteryPathHeroRaw NEW;
  auto found = m_RawData.data.find(heroId);
  return found == m_RawData.data.end() ? NEW : found->second;
}

float MasteryManager::masteryProgress(const PlayerLegend& hero) const {
  const MasteryPathHeroRaw& record = GetDataForHero(hero.definitionName());
  const int need = season().GetXpForLevelUp(record.level);
  // 30 of 120 points give 0.25. At the last level `need` is -1, and the bar is full.
  return need > 0 ? std::clamp(float(record.xp) / float(need), 0.f, 1.f) : 1;
}
bool MasteryManager::isMasteryUnlockAvailable(const PlayerLegend& hero) const {
  const MasteryPathSeasonDataRaw& all = season();
  auto path = all.heroPaths.find(hero.definitionName());
  return path != all.heroPaths.end() && GetDataForHero(hero.definitionName()).HaveNotClaimedUnlock(path->second);
}

void MasteryManager::SetMasteryPathAsSeen(const PlayerLegend& hero) {
  MasteryPathHeroRaw& record = m_RawData.data[hero.definitionName()];
  // levelShown moves only if something can be claimed. With level 4 and levelShown 2 it becomes 4
  // and the command is sent; a second call finds them equal and sends nothing.
  if (!isMasteryUnlockAvailable(hero) || std::exchange(record.levelShown, record.level) == record.level) return;
  m_ServerModule->BufferAction(Server::SetSeenCommand::CreateMasteryPathSeen(hero.definitionName()));
}

// Points beyond the last level are lost.
void MasteryManager::AddMasteryPathXp(const std::string& heroId, int xp) {
  const MasteryPathSeasonDataRaw& all = season();
  MasteryPathHeroRaw& record = m_RawData.data[heroId];
  if (record.level < all.maxLevel()) record.xp += xp;
  // One reward may bring several levels. With steps of 100 and 150, a hero at level 1 with 80
  // points who gets 200 has 280, reaches level 2 with 180, then level 3 with 30, which are dropped
  // as 3 is the last. The level test must come first, because GetXpForLevelUp() gives -1 there.
  while (record.level < all.maxLevel() && record.xp >= all.GetXpForLevelUp(record.level)) {
    record.xp -= all.GetXpForLevelUp(record.level++);
    m_EventAggregator->Publish(Events::MasteryPathLevelUp{heroId, record.level});
  }
  if (record.level >= all.maxLevel()) record.xp = 0;
  m_EventAggregator->Publish(Events::MasteryPathDataChanged{});
}

engine::Task<std::optional<MasteryManager::Rewards>> MasteryManager::ClaimMasteryPath(std::string heroId, int level,
                                                                                      int reward) {
  // Nodes begin at level 2, hence the 2; level 1 or an unknown hero makes at() throw. The reward
  // is copied, so it doesn't depend on the season's data during the wait.
  const RewardDataRaw wanted = season().heroPaths.at(heroId).nodes.at(size_t(level) - 2).at(size_t(reward)).reward;
  auto claim = std::make_shared<Server::ClaimMasteryPathAcrion>(heroId, level, reward);
  auto keep = [&](const Rewards& rewards) {
    Load(claim->serverResult->progress.as<MasteryPathPlayerDataRaw>());
    m_EventAggregator->Publish(Events::MasteryPathDataChanged{});
    return Events::MasteryPathRewardClaimed{heroId, level, reward, rewards};
  };
  co_return co_await m_PlayerManager->Claim(wanted, claim, keep, &Server::ClaimMasteryPathData::addedRewards);
}

}  // namespace QV::Meta
