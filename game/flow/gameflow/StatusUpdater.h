#pragma once
// Keeps the session with the server alive: after a while without any change to the player's data, it reports that the
// player is still there.

#include "framework/modules/Scene.h"

namespace Corvane::Core {
class ServerModule;
}
namespace QV {
class IGameFlow;
}

namespace QV::Meta {
class PlayerManager;

class StatusUpdater : public Corvane::Core::GameManager {
 public:
  // After so many seconds without a change, a report is due: in the menu, and in a battle.
  static constexpr double REFRESH_INTERVAL = 150, BATTLE_INTERVAL = 300;

  NEEDS(m_GameFlowManager, m_PlayerManager, m_ServerModule)
  engine::Task<> InitAsync() override;
  void DoUpdate() override;

 private:
  engine::Ref<IGameFlow> m_GameFlowManager;
  engine::Ref<PlayerManager> m_PlayerManager;
  engine::Ref<Corvane::Core::ServerModule> m_ServerModule;
  // When the player's data last changed. None: no report is due until they change again.
  std::optional<double> m_LastRefreshTime;
};

}  // namespace QV::Meta
