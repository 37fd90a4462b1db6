#pragma once
// How long the player is in menus and in battles. Some requests report the seconds since the last such request; the
// totals in the player's record grow by the same seconds.

#include "game/flow/events/IGameClock.h"
#include "game/flow/player/PlayerManager.h"
#include "game/requests/StoreServices.h"

namespace QV::Analytics {

class GameTime : public Corvane::Core::GameManager, public Server::IMenuTime, public IGameClock {
 public:
  NEEDS(m_ServerModule, m_PlayerManager)
  engine::Task<> InitAsync() override;
  void onAppPaused(bool isPaused) override;

  // Seconds that haven't been reported yet, for a request that is sent now. A battle's time is reported when it has
  // ended.
  int takeMenuSeconds() override { return take(false).menu; }
  struct Seconds {
    int menu = 0, battle = 0;
  };
  Seconds takeBattleSeconds() { return take(true); }
  int64_t GetTotalGameTime() const override;

 private:
  Seconds take(bool battleEnd);
  void join(bool isReconnect);
  void leave(bool canReconnect);
  bool isInBattle() const { return m_LastMenuTime <= m_LastBattleTime; }

  engine::Ref<Corvane::Core::ServerModule> m_ServerModule;
  engine::Ref<Meta::PlayerManager> m_PlayerManager;
  // In seconds since the program's start. The menu time since m_LastMenuTime is still to be reported. The battle time
  // since m_LastBattleTime is still to be added to m_LastInBattleTime.
  double m_LastMenuTime = 0, m_LastBattleTime = -1;
  int m_LastInBattleTime = 0;  // seconds of this battle that are counted, but not reported yet
};

}  // namespace QV::Analytics
