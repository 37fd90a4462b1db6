// Reports what happens in a match as a whole. If several players are in it, only the room's master reports.
#include "engine/core/ComponentClass.h"
#include "game/analytics/AnalyticsManager.h"
#include "game/analytics/BattleTexts.h"
#include "game/flow/player/BattleAnalyticsData.h"
#include "game/heroes/LegendsManager.h"
#include "game/match/builders/GameModeSetting.h"
#include "game/match/networking/RealtimeConnection.h"
#include "game/match/reports/GameResultHolder.h"
#include "lockstep/session/Session.h"
#include "simulation/model/Events.h"
#include "simulation/model/Frame.h"
#include "simulation/model/RuntimeConfig.h"

namespace QV::Analytics {
using namespace Events;

// Combines two sources: events of the game, heard from InitAsync on, and events of the running
// simulation, to which follow() subscribes anew at each start or reconnect. Both go through
// report(), which adds the battle's id and decides whether this device may send. tellFirstBattle()
// goes its own way, as it concerns this player and not the room.
class BattleMasterInfo : public Corvane::Core::GameManager {
 public:
  NEEDS(m_AnalyticsManager, m_PlayerManager, m_LegendsManager, m_Results, m_RealtimeConnection)
  engine::Task<> InitAsync() override {
    hear<ConnectedToBattle>([this](const ConnectedToBattle& battle) {
      // Both members must be set before the report below, since report() takes the id from one and
      // needRepors() reads the other.
      m_BattleId = battle.battleId;
      m_IsLocal = battle.isLocal;
      report("battle_info", {{"map", battle.mapName},
                             {"no_players", battle.playerCount},
                             {"no_bots", battle.botCount},
                             {"mode", battle.modeAnalyticsName}});
    });
    // A new match starts the count of reported seconds afresh. A reconnect keeps it, so that
    // seconds already reported aren't sent again, and just renews the subscriptions.
    hear<GameStart>([this](auto&) {
      m_LastTold = 0;
      follow();
    });
    hear<GameReconnected>([this](auto&) { follow(); });
    hear<CrateOpenedEvent>([this](const CrateOpenedEvent& crate) {
      report(crate.eventType,
             {{"time", crate.onTime}, {"coordinates", coordinates(crate.position)}, {"how", crate.openType}});
    });
    hear<SomeoneDiedEvent>([this](const SomeoneDiedEvent& death) {
      if (!death.killed.isBot) return;
      AnalyticsParameters known{{"time", death.dieTime},
                                {"bot_type", death.botPreset},
                                {"hero", m_LegendsManager->GetLegend(death.killed.legendLink).definitionName()}};
      // The cast gives null for other modes and for a death without such data; the place is then
      // left out.
      if (const auto* place = dynamic_cast<const DeathmatchDieData*>(death.modeSpecificData.get()))
        known.emplace_back("place", std::to_string(place->place));
      report("bot_die", std::move(known));
    });
    co_return;
  }
  // Without subscriptions no match has been followed yet, so the session isn't even looked up. It
  // must have frames before its verified one is read.
  void onFrame() override {
    if (const Session* game = m_SimEvents.empty() ? nullptr : Session::Default(); game && game->hasFrames())
      tellFirstBattle(*game);
  }

 private:
  bool needRepors() const {
    // A local battle needs no room. Otherwise the connection is checked first, because the room is
    // reached through it.
    return m_IsLocal || (m_RealtimeConnection->isOnline() && m_RealtimeConnection->client().room()->isMaster());
  }
  // Every device in the room gets these events; without the check each of them would send the same
  // report.
  void report(const std::string& name, AnalyticsParameters known) {
    known.emplace(known.begin(), "battle_id", m_BattleId);
    if (needRepors())
      m_AnalyticsManager->ReportEvent({name, std::move(known), AnalyticSites::Firebase, DefaultParameters::Timestamp});
  }
  static int32_t secondsAt(const Session& game, int32_t frame) {
    // Frames within the rollback window don't count as match time. With a window of 60 frames and
    // 0.05 seconds per frame, frame 660 is second 30.
    return (game.deltaTime() * (frame - game.config().rollbackWindow)).round();
  }

  void follow() {
    Session* game = Session::Default();
    // The old subscriptions go first, so the list holds those of the current session alone.
    // Without a session it stays empty, which also stops onFrame(). The handlers below keep a
    // plain pointer to the session and may be called only while it lives.
    m_SimEvents.clear();
    if (!game) return;
    m_SimEvents.push_back(
        game->events.Subscribe<EventCrateSpawnedEvent>([=, this](const EventCrateSpawnedEvent& crate, int32_t frame) {
          report("air_drop_spawn", {{"time", secondsAt(*game, frame)}, {"coordinates", coordinates(crate.position)}});
        }));
    m_SimEvents.push_back(game->events.Subscribe<EventCircleSet>([=, this](const EventCircleSet& zone, int32_t frame) {
      report("zone_circle", {{"time_start", secondsAt(*game, frame)},
                             {"time_end", secondsAt(*game, zone.fitTime)},
                             {"circle_coordinates", "{\"x_center\": " + zone.center.x.text() +
                                                        ", \"y_center\": " + zone.center.y.text() +
                                                        ", \"radius\":" + zone.radius.text() + "}"}});
    }));
  }

  // Reports twice a minute how a new player's first battle stands.
  void tellFirstBattle(const Session& game) {
    constexpr int32_t EACH = 30;  // seconds between two reports
    Frame& frame = static_cast<Frame&>(game.verified());
    const int32_t second = secondsAt(game, frame.Number);
    const auto mode = m_Results->startedGame();
    // Many frames fall into the same second. The comparison with m_LastTold lets the first frame
    // of second 30 through and stops the rest; it also stops second 0, as the count starts there.
    if (second % EACH != 0 || second <= m_LastTold || !mode || frame.Config().gameType == GameType::Tutorial ||
        !m_PlayerManager->data.battleAnalytics().firstBattleMissing())
      return;
    m_LastTold = second;
    AnalyticsParameters known{{"battle_id", m_Results->lastBattleId()}, {"mode", mode->analyticName()}};
    auto players = nlohmann::ordered_json::object();
    // Team battles give each player his kills, assists and deaths, as in
    // {"p0":{"k":2,"a":1,"d":3}}, and Plunder gives his coins, as in {"p0":12}. In other modes the
    // object stays empty and is left out of the report.
    for (const PlayerHolder& holder : frame.players()) {
      const std::string key = "p" + std::to_string(holder.player.slot());
      if (frame.Config().gameType == GameType::Teambattle) {
        const auto* team = holder.modeData.get<TeamBattleSpecific>();
        players[key] = {{"k", holder.killed}, {"a", holder.modeData.assists()}, {"d", team ? team->deaths : 0}};
      } else if (frame.Config().gameType == GameType::Plunder) {
        players[key] = holder.modeData.get<PlunderSpecific>()->coins;
      }
    }
    if (!players.empty())
      known.emplace_back(frame.Config().gameType == GameType::Teambattle ? "stats" : "coins", players.dump());
    // Sent without asking needRepors(): whether this is a first battle depends on the player, not
    // on who is master. The second is part of the name, as in FirstBattle_60.
    m_AnalyticsManager->ReportEvent({"FirstBattle_" + std::to_string(second), std::move(known)});
  }

  engine::Ref<AnalyticsManager> m_AnalyticsManager;
  engine::Ref<Meta::PlayerManager> m_PlayerManager;
  engine::Ref<Meta::LegendsManager> m_LegendsManager;
  engine::Ref<Game::GameResultHolder> m_Results;
  engine::Ref<Networking::RealtimeConnection> m_RealtimeConnection;
  std::vector<EventSubscription> m_SimEvents;
  std::string m_BattleId;
  bool m_IsLocal = false;
  int32_t m_LastTold = 0;  // second of the match at which tellFirstBattle reported last
};
COMPONENT(BattleMasterInfo)

}  // namespace QV::Analytics
