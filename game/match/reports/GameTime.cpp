/*
 * Divides the player's time into seconds in menus and in battles, and adds both to the totals in
 * his record. join() and leave() follow the connection, and take() settles the time since the last
 * marks and sets them anew. m_LastMenuTime marks where unsettled menu time begins and
 * m_LastBattleTime where the present stretch of battle begins, while m_LastInBattleTime sums up
 * earlier stretches of the same battle.
 */
#include "game/match/reports/GameTime.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Time.h"
#include "game/flow/events/MatchEvents.h"
#include "game/flow/player/BattleAnalyticsData.h"
#include "game/match/networking/ConnectionEvents.h"
#include "game/requests/AccountRequests.h"

namespace QV::Analytics {
using engine::Time;

COMPONENT(GameTime)

engine::Task<> GameTime::InitAsync() {
  hear<Events::ConnectedToBattle>([this](auto& battle) { join(battle.reconnect); });
  hear<Networking::GameDisconnected>([this](auto& disconnected) { leave(disconnected.canReconnect); });
  co_return;
}

void GameTime::join(bool isReconnect) {
  if (!isReconnect) m_LastInBattleTime = 0;
  m_LastBattleTime = Time::unscaledNow();
}

// The time in the menu before this battle is still reported later. The time in the battle is dropped if the player
// can't reconnect.
void GameTime::leave(bool canReconnect) {
  if (!isInBattle()) return;
  double now = Time::unscaledNow();
  m_LastInBattleTime = canReconnect ? m_LastInBattleTime + int(now - m_LastBattleTime) : 0;
  // Shifts the mark so that just the menu time stays due. Menu from 100, battle from 160, left at
  // 200: the mark becomes 200 - 60 = 140, and 60 seconds are still to be reported.
  m_LastMenuTime = now - (m_LastBattleTime - m_LastMenuTime);
  m_LastBattleTime = 0;
}

GameTime::Seconds GameTime::take(bool battleEnd) {
  double now = Time::unscaledNow();
  Seconds passed;
  if (isInBattle()) {
    passed.menu = int(m_LastBattleTime - m_LastMenuTime);
    m_LastInBattleTime += int(now - m_LastBattleTime);
    // Before the end of a battle its seconds are only gathered, and passed.battle isn't set. Both
    // marks move to now, so the next call in this battle finds no menu time.
    m_LastBattleTime = battleEnd ? -1 : now;
  } else passed.menu = int(now - m_LastMenuTime);
  if (battleEnd) passed.battle = std::exchange(m_LastInBattleTime, 0);
  m_LastMenuTime = now;

  Meta::GameTimeRaw& total = m_PlayerManager->data.battleAnalytics().gameTime;
  total.menuTimeAll += passed.menu;
  total.menuTimeSeason += passed.menu;
  total.battleTimeAll += passed.battle;
  total.battleTimeSeason += passed.battle;
  return passed;
}

// Time in the background counts neither for menus nor for battles.
void GameTime::onAppPaused(bool isPaused) {
  if (isPaused) {
    if (!m_PlayerManager->waitForPlayerData().isDone()) return;  // the player is logging in, for the first time or anew
    auto report = std::make_shared<Server::SessionReportServerAction>(takeMenuSeconds());
    (void)m_ServerModule->LoadRequest(report);
    return;
  }
  m_LastMenuTime = Time::unscaledNow();
  // A mark of 0 from leave() or -1 from take() must stay, or a battle would seem to be running.
  if (m_LastBattleTime > 0) m_LastBattleTime = m_LastMenuTime;
}

int64_t GameTime::GetTotalGameTime() const {
  const Meta::GameTimeRaw& total = m_PlayerManager->data.battleAnalytics().gameTime;
  double now = Time::unscaledNow();
  // The time since the marks isn't in the totals yet. It is added for the caller only, and no mark
  // moves.
  int64_t running = isInBattle() ? int64_t(m_LastBattleTime - m_LastMenuTime) + int64_t(now - m_LastBattleTime)
                                 : int64_t(now - m_LastMenuTime);
  return total.battleTimeAll + total.menuTimeAll + running;
}

}  // namespace QV::Analytics
