#pragma once
// Each week has its hero. Whoever plays him learns faster, and battles earn points that lead up a ladder of rewards.

#include <set>

#include "game/flow/player/PlayerPart.h"

namespace QV::Events {
struct HotWRewardClaimed {
  int rewardIndex;
  std::vector<Server::RewardDataRaw> rewards;
};
struct HotwExpired {};    // and a new one was asked for
struct HotwRefreshed {};  // it is there
}  // namespace QV::Events

namespace QV::Meta {
class LegendsManager;
class ModeSlotsManager;
class PlayerLegend;

struct HeroOfTheWeekTier {
  int32_t points = 0;  // from the one before
  RewardDataRaw reward;
};
struct HeroOfTheWeekDefinition {
  std::string hero;
  float xpBonus = 1;  // how much faster one learns with him
  std::vector<HeroOfTheWeekTier> tiers;
};
struct RunningHeroOfTheWeek {
  int64_t startTime = 0, endTime = 0;
  HeroOfTheWeekDefinition definition;
};
struct HeroOfTheWeekPlayerData {
  bool seen = false;
  int32_t points = 0;
  std::set<int32_t> claimed;
};

class HeroOfTheWeekManager : public GameManager, public PlayerPart<HeroOfTheWeekManager, RunningHeroOfTheWeek> {
 public:
  using GameManager::disposables;
  void Construct(PlayerManager& playerManager, ServerModule& server, LocalizationModule& localization,
                 LegendsManager& legends, ModeSlotsManager& modes);
  engine::Task<> InitAsync() override;

  bool haveActive() const;  // it runs, and the player may take part in events
  PlayerLegend* hero() const;
  bool isHeroOfTheWeek(const PlayerLegend& hero) const;
  float multiplier() const { return m_RawData.definition.xpBonus; }
  int secondsToEnd() const;

  const std::vector<HeroOfTheWeekTier>& tiers() const { return m_RawData.definition.tiers; }
  int currentPoints() const { return m_Player.data().points; }
  int GetTotalPointsForLevel(int tier) const;  // also those of all tiers below it
  bool IsClaimed(int tier) const { return m_Player.data().claimed.contains(tier); }
  bool CanClaim(int tier) const { return !IsClaimed(tier) && currentPoints() >= GetTotalPointsForLevel(tier); }
  bool CanClaimAnything() const;
  engine::Task<std::optional<PlayerData::Rewards>> ClaimTier(int tier);  // none: nothing to show, or it failed
  bool needPopUpHotw() const { return haveActive() && !m_Player.data().seen; }
  void SetHotWSeen();

 private:
  struct OfPlayer : DataAccessObject<OfPlayer, HeroOfTheWeekPlayerData> {
    const HeroOfTheWeekPlayerData& data() const { return m_RawData; }
    HeroOfTheWeekPlayerData& data() { return m_RawData; }
  };
  engine::Task<> HeroOfWeekCheck();

  OfPlayer m_Player;
  engine::Ref<ServerModule> m_ServerModule;
  engine::Ref<LocalizationModule> m_Localization;
  engine::Ref<LegendsManager> m_LegendsManager;
  engine::Ref<ModeSlotsManager> m_Modes;
};

}  // namespace QV::Meta
