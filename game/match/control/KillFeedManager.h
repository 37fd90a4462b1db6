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
  // The most kills that wait. Beyond that the oldest are dropped, because some screens never show any.
  static constexpr size_t MOST_WAITING = 20;
};

}  // namespace QV::Game
