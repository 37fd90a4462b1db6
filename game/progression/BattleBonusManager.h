#pragma once
// A bonus after a battle, for watching a video: now and then a crate, else some bucks, a few times a day.

#include "game/progression/AdsManager.h"

namespace QV::Meta {

struct BattleCrateData {
  int32_t battlesToShow = 0;  // the next crate is offered once the player has played so many in all
  int32_t showToday = 0, showBucksToday = 0;
};

class BattleBonusManager : public GameManager, public PlayerPart<BattleBonusManager, BattleCrateData> {
 public:
  enum class Offer { None, Crate, Bucks };
  NEEDS(m_ServerModule, m_Tables, m_AdsManager)
  void Construct(PlayerManager& playerManager);

  Offer offer() const;
  RewardDataRaw rewardOf(Offer offer, bool isWin) const;  // `offer` isn't None
  void reportShown();  // tells the server that a crate was offered; the next one comes some battles later
  engine::Task<bool> Claim(Offer offer, bool isWin);  // false: the player didn't see the video, or the server refused

 private:
  int number(const char* name) const;
  engine::Task<bool> openCrate(RewardDataRaw wanted);
  void giveBucks(const RewardDataRaw& reward);
  engine::Ref<ServerModule> m_ServerModule;
  engine::Ref<TablesModule> m_Tables;
  engine::Ref<AdsManager> m_AdsManager;
};

}  // namespace QV::Meta
