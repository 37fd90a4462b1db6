#include "engine/core/ComponentClass.h"
#include "game/match/reports/GameResultHolder.h"
#include "lockstep/session/Session.h"
#include "simulation/model/Events.h"

namespace QV::Game {

// Counts what the player does in a battle, for his record.
class BattleUsageCounter : public Corvane::Core::GameManager {
 public:
  engine::Task<> InitAsync() override {
    Hear<Events::GameStart>([this](auto&) {
      m_Abilities = m_Dashes = m_Gadgets = m_Npcs = 0;
      hear(*Session::Default());
    });
    // Whoever comes back goes on in a new session.
    Hear<Events::GameReconnected>([this](auto&) { hear(*Session::Default()); });
    Hear<BattleEndDataCollector>([this](const BattleEndDataCollector& end) {
      end.action->FillStats(m_Abilities, m_Dashes, m_Gadgets, m_Npcs);
      end.endEvent->killedNPCs = m_Npcs;
    });
    co_return;
  }

 private:
  void hear(Session& game) {
    const PlayerRef local(game.localSlot(0));
    m_Heard = {
        game.events.Subscribe<EventUsedPlayerAbility>(
            [=, this](auto& event, int32_t) { m_Abilities += event.player == local; }),
        game.events.Subscribe<EventDashUsed>([=, this](auto& event, int32_t) { m_Dashes += event.player == local; }),
        game.events.Subscribe<EventUseGadgetEvent>(
            [=, this](auto& event, int32_t) { m_Gadgets += event.player == local; }),
        game.events.Subscribe<EventKilled>([=, this](const EventKilled& killed, int32_t) {
          const bool isNpc = killed.killedType == EntityTypes::Zombie || killed.killedType == EntityTypes::SimpleNPC;
          m_Npcs += isNpc && killed.damageData.origin == local;
        })};
  }

  int m_Abilities = 0, m_Dashes = 0, m_Gadgets = 0, m_Npcs = 0;
  std::vector<::Subscription> m_Heard;
};
COMPONENT(BattleUsageCounter)

}  // namespace QV::Game
