#pragma once
// Follows the events of each battle, and compares what the game reports of it with what happened.

#include <set>

#include "framework/events/EventAggregator.h"
#include "game/flow/events/BattleEndRecords.h"
#include "lockstep/session/Session.h"

class Witness : public engine::Referable {
 public:
  explicit Witness(Corvane::Core::EventAggregator& events);
  std::set<std::string> found;  // in words: where a report differs from what happened

 private:
  void begin(const std::string& mode);
  void compare(const char* what, int seen, int reported);

  std::string m_Mode;
  int m_Kills = 0, m_Assists = 0, m_Reports = 0, m_Unknown = 0;
  int32_t m_EndTick = 0;  // when the battle ended for the player: later deeds aren't reported
  QV::Events::BattleEndForMeEvent m_Result;
  std::vector<EventSubscription> m_Seen;
};
