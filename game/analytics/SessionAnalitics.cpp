// Reports sessions. A session begins when the player's data first arrive after the program's start. It ends when the
// player leaves the game, but goes on if he returns within ten minutes.
#include <ctime>

#include "engine/core/ComponentClass.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/core/Time.h"
#include "framework/modules/PersistenceModule.h"
#include "framework/tables/TablesModule.h"
#include "game/analytics/AnalyticsManager.h"
#include "game/analytics/SessionAnalyticsData.h"
#include "game/flow/events/BattleEndRecords.h"
#include "game/flow/events/FlowEvents.h"
#include "game/flow/player/BattleAnalyticsData.h"
#include "game/match/builders/GameModeSetting.h"
#include "game/progression/XpPoolManager.h"
#include "game/requests/PlayerDataRequest.h"
#include "game/social/clans/ClanManager.h"

namespace QV::Analytics {

// The session id held by m_AnaliticsManager is the sign that a session exists. The first download
// of the player's data creates it, and until then onAppPaused reports nothing. From then on each
// pause sends session_end and each return sends session_started, so one id can carry several such
// pairs.
class SessionAnalitics : public Corvane::Core::GameManager {
 public:
  NEEDS(m_AnaliticsManager, m_Sites, m_PlayerManager, m_ClanManager, m_XpPoolManager, m_Tables, m_PersistenceModule)
  engine::Task<> InitAsync() override {
    // Loaded before the handlers are registered, because an installTimestamp still at 0 would make
    // checkInstall report an installation.
    m_SavedData = m_PersistenceModule->Load<SessionAnalyticsData>();
    hear<Meta::GetQuasarVolleyDataServerAction>([this](auto&) { downloaded(); });
    // Battles without a mode are left out of the session's tallies, since the mode supplies the
    // name under which a battle is counted.
    hear<Events::BattleEndForMeEvent>([this](const Events::BattleEndForMeEvent& end) {
      if (end.gameMode)
        m_BattleAnalyticsData.SetBattleEnd(end.gameMode->analyticName(), end.playerPosition, end.consideredAsWin);
    });
    co_return;
  }
  void onAppPaused(bool isPaused) override {
    constexpr int64_t REST = 600;  // seconds; after a shorter pause the session goes on, though its end was reported
    if (!m_AnaliticsManager || !m_AnaliticsManager->haveSessionId())
      return engine::logError(std::string("#ANALYTICS# session analitics is on wrong state durign ") +
                              (isPaused ? "pause" : "unpause"));
    if (isPaused) {
      // Set before reportEnd, which computes the session's length from it.
      m_SuspendTime = now();
      return reportEnd();
    }
    // With a pause at 1000, a return at 1600 keeps the session, while one at 1601 gets a new id
    // and empty tallies.
    if (m_SuspendTime + REST < now()) start();
    reportStart();
  }

 private:
  // Whole seconds, as gmtime_r, localtime_r and the day arithmetic below need them.
  static int64_t now() { return int64_t(engine::Time::date()); }

  void downloaded() {
    if (!m_AnaliticsManager->haveSessionId()) {
      // Must precede reportStart: on a first start the timestamp is still 0, and
      // days_since_install would come out near 20000 instead of 0.
      checkInstall();
      start();
      reportStart();
    }
    // Unlike the block above, this runs on each download, so the reported configuration follows
    // the tables that are loaded now.
    const auto& tables = m_Tables->loaded();
    m_Sites->setUserProperty("config_version", std::to_string(tables.timestamp));
    m_Sites->setUserProperty("config_variant", tables.variant);
    report("config_variant_received", {{"config_variant", tables.variant}, {"version", int64_t(tables.timestamp)}});
  }
  void checkInstall() {
    using enum Events::DefaultParameters;
    if (m_SavedData.installTimestamp != 0) return;
    // Names its sites and default parameters itself, while report() leaves both to the defaults of
    // AnalyticsEvent. On a first start it goes out before start() has set the session id.
    m_EventAggregator->Publish(
        Events::AnalyticsEvent{"app_installed", {}, Events::AnalyticSites::Firebase, PlayerId | Os | Timestamp});
    m_SavedData.installTimestamp = now();
    // Saved at once, so that the next start finds a timestamp other than 0 and returns early.
    m_PersistenceModule->Save(m_SavedData);
  }
  // The session's id is like 20261224-33300-004711: the date, the second of that day and a random number.
  void start() {
    constexpr int64_t DAY = 86400;
    constexpr int DRAWS = 1000000;
    m_SessionStart = now();
    const std::time_t time = m_SessionStart;
    std::tm day{};
    gmtime_r(&time, &day);
    char id[64];
    // Both parts of the time are in UTC: gmtime_r gives the date, and the remainder by DAY gives
    // the second, so 33300 means 09:15:00. The random number tells apart sessions that begin in
    // the same second.
    std::snprintf(id, sizeof id, "%04d%02d%02d-%05d-%06d", day.tm_year + 1900, day.tm_mon + 1, day.tm_mday,
                  int(m_SessionStart % DAY), engine::Random::between(0, DRAWS));
    m_AnaliticsManager->sessionId = id;
    m_BattleAnalyticsData = {};
    Events::SessionStarted started;
    started.serverTime = int64_t(m_PlayerManager->serverTime.currentTimeStamp());
    // Published last, when the id, the start time and the empty tallies already belong to the new
    // session.
    m_EventAggregator->Publish(started);
  }

  // The battle figures here are the totals from the player's data, whereas reportEnd sends the
  // tallies of this session. Both need the downloaded data, which is why neither runs before a
  // session exists.
  void reportStart() {
    const Meta::PlayerData& data = m_PlayerManager->data;
    const BattleAnalyticsData& battles = data.battleAnalytics();
    report("session_started", {{"days_since_install", GetDaysSinceInstall()},
                               {"days_since_install_local", GetDaysSinceInstallLocal()},
                               {"xp", int64_t(data.playerXp())},
                               {"player_level", data.playerLevel()},
                               {"battles_total", battles.GetAnalyticsBattles()},
                               {"wins_total", battles.GetAnalyticsWins()},
                               {"average_finish_total", battles.GetAnalyticsAvargePlace()},
                               {"in_clan", m_ClanManager->isInClan()},
                               {"currency_balance", data.wallet.GetAnalyticsJson()}});
  }
  void reportEnd() {
    // The length runs from the session's first start, time away included. Started at 1000, paused
    // at 1300, resumed at 1500 and paused at 1900, it reports 300 and then 900.
    report("session_end", {{"session_length", int32_t(m_SuspendTime - m_SessionStart)},
                           {"battles", m_BattleAnalyticsData.GetAnalyticsBattles()},
                           {"wins", m_BattleAnalyticsData.GetAnalyticsWins()},
                           {"average_finish", m_BattleAnalyticsData.GetAnalyticsAvargePlace()},
                           {"currency_balance", m_PlayerManager->data.wallet.GetAnalyticsJson()},
                           {"xpInPool", m_XpPoolManager->GetValuesForUI().xp}});
  }
  void report(const char* name, Events::AnalyticsParameters parameters) {
    m_EventAggregator->Publish(Events::AnalyticsEvent{name, std::move(parameters)});
  }

  // Full periods of 24 hours, rounded down: 30 hours after the installation this is 1.
  int32_t GetDaysSinceInstall() const { return int32_t((now() - m_SavedData.installTimestamp) / 86400); }
  // How many midnights of the player's local time have passed since the installation.
  int32_t GetDaysSinceInstallLocal() const {
    const auto minuteOfDay = [](std::time_t time) {
      std::tm local{};
      localtime_r(&time, &local);
      return local.tm_hour * 60 + local.tm_min;
    };
    // An earlier time of day than at the installation means that one more midnight has passed than
    // full days. Installed at 22:00 and opened at 08:00 the next day: 0 full days, 480 < 1320 adds
    // 1. At 23:00 that day it is 1 full day and nothing is added.
    return GetDaysSinceInstall() + (minuteOfDay(now()) < minuteOfDay(m_SavedData.installTimestamp));
  }

  engine::Ref<AnalyticsManager> m_AnaliticsManager;
  engine::Ref<Corvane::Core::AnalyticsSites> m_Sites;
  engine::Ref<Meta::PlayerManager> m_PlayerManager;
  engine::Ref<Meta::ClanManager> m_ClanManager;
  engine::Ref<Meta::XpPoolManager> m_XpPoolManager;
  engine::Ref<Corvane::Core::TablesModule> m_Tables;
  engine::Ref<Corvane::Core::PersistenceModule> m_PersistenceModule;
  SessionAnalyticsData m_SavedData;
  BattleAnalyticsData m_BattleAnalyticsData;  // of this session alone
  // Both come from now(). m_SuspendTime is the moment of the last pause, and serves for the
  // session's length as well as for the ten minutes' limit.
  int64_t m_SessionStart = 0, m_SuspendTime = 0;
};
COMPONENT(SessionAnalitics)

}  // namespace QV::Analytics
