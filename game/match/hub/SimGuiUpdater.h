#pragma once
// Tells each part of a match's screen what to show. The part only has to register:
//
//   void Construct(Game::SimGuiUpdater& updater) { updater.Register(*this, &AmmoGui::OnUpdateGame); }
//   void OnUpdateGame(const Game::MatchView& match) { ... }
//
// From then on its function is called for each drawn frame while the part is active, and at once when it becomes
// active.

#include <deque>
#include <functional>

#include "engine/core/Object.h"
#include "game/match/hub/Moment.h"

namespace QV::Game {

enum class Hears { WhileActive, Always };  // Always: calls inactive parts as well, so that they can activate themselves

class SimGuiUpdater : public engine::Component {
 public:
  template <class T>
  void Register(T& part, void (T::*call)(const MatchView&), int intervalFrames = 0, Hears when = Hears::WhileActive) {
    m_Entries.push_back({&part, [&part, call](const MatchView& match) { (part.*call)(match); }, intervalFrames, when});
  }
  void GameTick(const MatchView& match);  // once for each drawn frame, when all heroes have moved

 private:
  struct Entry {
    engine::Ref<engine::Component> part;
    std::function<void(const MatchView&)> call;
    int intervalFrames;  // ticks of the match between two calls; 0: each drawn frame
    Hears when;
    int lastFrame = 0;
    bool wasActive = false;
  };
  std::deque<Entry> m_Entries;  // a deque: parts may register during a call
};

}  // namespace QV::Game
