#pragma once
#include <deque>

#include "framework/modules/Scene.h"
#include "game/flow/events/MatchEvents.h"

namespace QV::Game {

// A kill that waits to be shown: who killed whom.
struct KillFeedLine {
  Events::PlayerInfo killer, killed;
  double at = 0;  // seconds, of Time::now
};

class KillFeedManager : public Corvane::Core::GameManager {
 public:
  engine::Task<> InitAsync() override;
  std::deque<KillFeedLine> killFeedDataQueue;  // the oldest first

 private:
  static constexpr size_t MOST_WAITING = 20;  // kills; older ones are dropped, as some screens never show them
};

}  // namespace QV::Game
