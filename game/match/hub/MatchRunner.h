#pragma once
// Lets a match go on with the pictures, and tells those who show it:
//
//   void Construct(MatchRunner& runner) { runner.viewUpdated.add(this, [this](const Moment& moment) { ... }); }
//
// Whoever starts a match makes its session and says `runner.run(session)`; it must live until gameDestroyed.

#include "engine/core/Event.h"
#include "engine/core/Object.h"
#include "game/match/hub/Moment.h"

namespace QV::Game {

class MatchRunner : public engine::Component {
 public:
  void run(Session& session);  // from the next picture on, until the session has ended
  void stop();                 // sooner, so that the session may go
  Session* running() const { return m_Session; }

  engine::Event<Session&> gameStarted;       // its first frame is there
  engine::Event<const Moment&> viewUpdated;  // once for each picture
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
