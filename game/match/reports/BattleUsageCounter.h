#pragma once
#include <map>

#include "framework/modules/Scene.h"
#include "lockstep/session/Session.h"

namespace QV::Game {

// Counts what the player does in a battle, for his record and for events.
class BattleUsageCounter : public Corvane::Core::GameManager {
 public:
  engine::Task<> InitAsync() override;

 private:
  void hearSession(Session& game);
  int m_Abilities = 0, m_Dashes = 0, m_Gadgets = 0, m_Npcs = 0;
  std::map<std::string, int> m_Kills;  // killed NPCs, by kind: "Zombie-Green", "Mercenary-Sniper"
  std::vector<EventSubscription> m_Heard;
};

}  // namespace QV::Game
