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
  static constexpr size_t MOST_WAITING = 20;  // where nobody shows them, they don't pile up
};

}  // namespace QV::Game
