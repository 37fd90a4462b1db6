#pragma once
// Advances a match with each frame that is drawn, and tells those who show it:
//
//   void Construct(MatchRunner& runner) { runner.viewUpdated.add(this, [this](const Moment& moment) { ... }); }
//
// Code that starts a match makes its session and calls `runner.run(session)`; the session must live until
// gameDestroyed.

#include "engine/core/Event.h"
#include "engine/core/Object.h"
#include "game/match/hub/Moment.h"

namespace QV::Game {

class MatchRunner : public engine::Component {
 public:
  void run(Session& session);  // from the next drawn frame on, until the session has ended
  void stop();                 // ends it sooner, so that the session can be destroyed
  Session* running() const { return m_Session; }

  engine::Event<Session&> gameStarted;       // the match has its first frame
  engine::Event<const Moment&> viewUpdated;  // once for each frame that is drawn
  engine::Event<Session&> gameDestroyed;     // it has ended, for whatever reason

  void onCreated() override;
  void onDestroyed() override { stop(); }

 private:
  void update();
  bool isShared() const { return m_Session->gameMode() == GameMode::Multiplayer; }

  Session* m_Session = nullptr;
  bool m_HasStarted = false;
};

}  // namespace QV::Game
