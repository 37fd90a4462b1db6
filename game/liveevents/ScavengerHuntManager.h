/*
 * Joins LiveEvent, which handles when the hunt runs and how it is announced, with TokenShop, which
 * handles what is on sale. The private overrides answer the questions of both bases from two
 * downloaded records, one for the hunt and one for the player. A third record, m_SeenData, is
 * loaded and saved through m_Persistence and serves the daily badge.
 */
#pragma once
// The scavenger hunt: while it runs, matches hide tokens for its shop. Its theme says what is hunted, and how that
// looks.

#include "engine/core/Vector.h"
#include "game/liveevents/LiveEvent.h"
#include "game/liveevents/TokenShop.h"

namespace QV::Events {
struct ScavengerDialogSeen : LiveEventsChanged {};
struct ScavengerExpired : LiveEventsChanged {};
}  // namespace QV::Events

namespace QV::Meta {

class ScavengerHuntManager : public LiveEvent, public TokenShop {
 public:
  NEEDS(m_Persistence, m_LegendsManager, m_ShopManager)
  void Construct(PlayerManager& playerManager);
  engine::Task<> InitAsync() override;

  bool haveScavengeHunt() const { return isRunning(); }
  std::string themeId() const { return isRunning() ? hunt().theme : ""; }
  // Unlike themeId(), this doesn't ask whether the hunt runs: it refers to whatever the last
  // download left in the record.
  const std::string& headerTexture() const override { return hunt().image; }
  const std::string& backgroundTexture() const override { return hunt().background; }
  bool ShowRedBadge() const;  // the player hasn't opened the hunt's window today
  void SetScavengeSeen();

  Server::Currency currency() const override { return Server::Currency::ScavengeHuntTokens; }

 private:
  // A reference into m_RawData, whose contents the next download may replace. Copy what has to
  // last longer.
  const ScavengeDefinition& hunt() const { return m_RawData.data().definition; }
  Times times() const override { return {m_RawData.data().startTime, m_RawData.data().endTime}; }
  bool isSeen() const override { return m_PlayerData.data().seen; }
  LiveEventCard card() const override;
  void open() const override;
  void dressTokens() const;
  void onBegun() override;
  void onExpired() override { m_EventAggregator->Publish(Events::ScavengerExpired{}); }

  // Null turns the whole shop off: groups() is then empty, the limits are 0, and Purchase()
  // returns false.
  const TokenDefinition* wares() const override { return isRunning() ? &hunt() : nullptr; }
  const TokenPlayerData& bought() const override { return m_PlayerData.data(); }
  const LegendsManager& heroes() const override;
  Server::IPayDesk* payDesk() const override { return m_ShopManager; }
  std::shared_ptr<Server::BaseShopServerAction> purchaseOf(int group, int slot,
                                                           const Server::Cost& cost) const override;

  Part<RunningScavenge> m_RawData;
  Part<ScavengeHuntPlayerData> m_PlayerData;
  SeenData m_SeenData;
  engine::Ref<PersistenceModule> m_Persistence;
  engine::Ref<LegendsManager> m_LegendsManager;
  // May be absent. payDesk() then returns null and purchases are refused, while the deals can
  // still be listed.
  engine::OptionalRef<Server::IPayDesk> m_ShopManager;
};

}  // namespace QV::Meta
