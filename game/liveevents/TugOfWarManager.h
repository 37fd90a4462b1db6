#pragma once
// The tug of war: an event in which players earn points for what its rules name, such as eliminating zombies.

#include "game/liveevents/LadderEvent.h"

namespace QV::Events {
struct ToWRewardClaimed : LadderRewardClaimed {
  using LadderRewardClaimed::LadderRewardClaimed;
};
struct TowExpired : LiveEventsChanged {};
}  // namespace QV::Events

namespace QV::Meta {

class TugOfWarManager : public LadderEvent {
 public:
  void Construct(PlayerManager& playerManager);
  engine::Task<> InitAsync() override;

  bool haveTugOfWar() const { return isRunning(); }
  void SetTowSeen();

 private:
  const TowDefinition& definition() const override { return m_RawData.data().definition; }
  const LadderPlayerData& progress() const override { return m_PlayerData.data(); }
  Times times() const override { return {m_RawData.data().startTime, m_RawData.data().endTime}; }
  LiveEventCard card() const override;
  void open() const override;
  void onExpired() override { m_EventAggregator->Publish(Events::TowExpired{}); }
  std::shared_ptr<Claim> claimOf(int tier, bool isPass) const override;
  void tellClaimed(int tier, bool isPass, const PlayerData::Rewards& rewards) const override;
  PurchaseAction purchaseOfPass(const Server::Cost& cost) override;

  Part<RunningTow> m_RawData;
  Part<TowPlayerData> m_PlayerData;
};

}  // namespace QV::Meta
