#pragma once
// Asks players now and then whether they like the game: after a battle that they won, or when they have paid. Players
// who like it are led to the store, and never asked again.

#include "game/flow/events/IDueAtHome.h"
#include "game/flow/player/BattleAnalyticsData.h"
#include "game/flow/player/PlayerManager.h"

namespace QV::Events {
struct OpenRateUs {};
}  // namespace QV::Events

namespace QV::Meta {

class RateUsManager : public GameManager, public IDueAtHome {
 public:
  enum class RateRestult { Cancel, Deny, Rate };
  NEEDS(m_PlayerManager, m_ServerModule, m_Tables, m_Version)
  engine::Task<> InitAsync() override;

  bool canShowAfterBattle() const { return isReached("RateUsWinsBetweenAuto"); }
  bool canShowAfterSpend() const { return isReached("RateUsWinsBetweenSpend"); }
  void DoRateUsDialogResult(RateRestult result);

  DueOrder order() const override { return DueOrder::Rating; }
  bool isDue() const override { return m_IsDue; }
  engine::Task<bool> Show() override;

 private:
  int wins() const { return m_PlayerManager->data.battleAnalytics().GetTotalWins(); }
  // Whether the player has won often enough to be asked again. `gaps` is a row of StringConstants with the numbers of
  // wins from one question to the next.
  bool isReached(const char* gaps) const;

  engine::Ref<PlayerManager> m_PlayerManager;
  engine::Ref<ServerModule> m_ServerModule;
  engine::Ref<TablesModule> m_Tables;
  engine::Ref<ClientVersion> m_Version;
  bool m_IsDue = false;
};

}  // namespace QV::Meta
