#pragma once
// Tells the server that a battle began and how it ended, and keeps its answer for the end screens:
//
//   m_Results->SimpleGameEnd(result);   // once, when the battle is over for the player
//   OnEvent<GameResultEvent>() ...      // the server has answered, and the player's record has the rewards
//
// Until the server has answered, the report is kept on the device, and the next session sends it again. The server
// counts each battle once.

#include "game/flow/events/MatchEvents.h"
#include "game/flow/events/TriggerEvent.h"
#include "game/flow/player/PlayerManager.h"

namespace Corvane::Core {
class PersistenceModule;
}
namespace QV::Analytics {
class GameTime;
}
namespace QV::Meta {
class LegendsManager;
class ModeSlotsManager;
}  // namespace QV::Meta

namespace QV {
class IGameFlow;
}
namespace QV::Networking {
class RealtimeConnection;
}

namespace QV::Game {
class GameResultHolder;

// Comes before the result is sent: listeners add what they know of the battle.
struct BattleEndDataCollector {
  Server::BattleEndServerAction* action;
  Events::BattleEndForMeEvent* endEvent;
};

// Published when the server has answered the report of a battle. It may open a special offer about a hero who killed
// the player.
struct GameResultEvent : Events::TriggerEventBase {
  explicit GameResultEvent(const GameResultHolder& holder) : dataHolder(&holder) { ResetHeroPointer(); }
  bool isValid() const override;
  void ResetHeroPointer() const override { m_Hero = 0; }
  std::string GetEventHero() const override;
  bool MoveToNextHero() const override;
  const GameResultHolder* dataHolder;

 private:
  mutable size_t m_Hero = 0;  // which killer GetEventHero() names: 0 is the last one, 1 the one before
};
// Published when the server has answered the report of a battle. It may open a special offer about the hero whom the
// player played.
struct FinishBattleEvent : Events::TriggerEventBase {
  explicit FinishBattleEvent(const GameResultHolder& holder) : dataHolder(&holder) {}
  bool isValid() const override;
  std::string GetEventHero() const override;
  const GameResultHolder* dataHolder;
};

class GameResultHolder : public Corvane::Core::GameManager, public Meta::IBattleReport {
 public:
  enum class DataState { NoData, WaitingForServer, ServerResponseData };
  using Result = Events::BattleEndForMeEvent;
  NEEDS(m_ServerModule, m_PlayerManager, m_LegendsManager, m_ModeSlotsManager, m_GameTime, m_PersistenceModule,
        m_Authentication, m_GameFlow, m_RealtimeConnection)
  void Construct();
  engine::Task<> InitAsync() override;

  DataState dataState() const { return m_State; }
  bool hasResult() const { return m_State == DataState::ServerResponseData; }
  std::string modeInReport() const override;
  engine::Task<bool> sendUnanswered() override;
  void ClearData();

  void RegisterKillMe(const Meta::LegendLink& killer);
  const Meta::PlayerData::KilledBy& killedBy() const { return m_KilledBy; }  // the latest killer last
  void SimpleGameEnd(const Result& result) { report(result); }

  // ---- Of the last battle
  const std::string& heroId() const { return m_HeroId; }
  const std::string& lastBattleId() const { return m_LastBattleId; }
  std::shared_ptr<const GameModeSetting> startedGame() const { return m_StartedGame; }

  // ---- What the server answered, once hasResult()
  const Server::BattleEndServerResult& response() const { return m_ServerResponce; }
  const Result& result() const { return m_Result; }
  Server::BattleEndTrophyData trophies() const {
    return m_ServerResponce.trophyAndRank.value_or(Server::BattleEndTrophyData{});
  }
  int trophiesGained() const { return trophies().totalAddedTrophies(); }
  int trophiesAftermatch() const { return trophies().lastTrophies + trophiesGained(); }
  int gainedXpTotal() const;  // the battle's experience: from the pool, from a doubler, and from the hero of the week
  int xpPoolAfter() const;
  int xpPoolBefore() const { return xpPoolAfter() + m_ServerResponce.xpFromPool; }
  bool isConsideredAsWin() const { return m_ServerResponce.winLoseCode > 0; }
  bool wasInClan() const { return bool(m_ServerResponce.clanData); }
  int crateTokens() const;
  bool crateTokensLimited() const;  // the player got fewer tokens, because he had no room for more

 private:
  void report(const Result& result);
  engine::Task<> SendBattleStartToServer();
  engine::Task<> SendBattleResultToServer();
  std::string recordName() const;
  struct UnansweredReport kept() const;
  void keep(const Server::BattleEndServerAction& action);
  engine::Task<> deliver(std::shared_ptr<Server::BattleEndServerAction> action);
  void take(const Server::BattleEndServerAction& action);
  std::string heroOf(const Meta::LegendLink& link) const;

  engine::Ref<Corvane::Core::ServerModule> m_ServerModule;
  engine::Ref<Meta::PlayerManager> m_PlayerManager;
  engine::Ref<Meta::LegendsManager> m_LegendsManager;
  engine::Ref<Meta::ModeSlotsManager> m_ModeSlotsManager;
  engine::Ref<Analytics::GameTime> m_GameTime;
  engine::Ref<Corvane::Core::PersistenceModule> m_PersistenceModule;
  engine::Ref<Corvane::Core::Authentication> m_Authentication;
  engine::OptionalRef<IGameFlow> m_GameFlow;
  engine::OptionalRef<Networking::RealtimeConnection> m_RealtimeConnection;

  DataState m_State = DataState::NoData;
  std::shared_ptr<const GameModeSetting> m_StartedGame;
  std::string m_LastBattleId, m_HeroId;
  Meta::PlayerData::KilledBy m_KilledBy;
  Result m_Result;
  Server::BattleEndServerResult m_ServerResponce;
};

}  // namespace QV::Game
