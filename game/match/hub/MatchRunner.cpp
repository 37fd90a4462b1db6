#include "game/match/hub/MatchRunner.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Engine.h"
#include "engine/core/Log.h"

namespace QV::Game {

COMPONENT(MatchRunner)

void MatchRunner::onCreated() {
  engine::Engine::current().at(engine::Stage::Match).add(this, [this] { update(); });
}

void MatchRunner::run(Session& session) {
  stop();
  m_Session = &session;
  engine::Engine::current().isAwaited = isShared();
  session.events.log = [](const std::string& text) { engine::logError(text); };
  m_HasStarted = false;
}

void MatchRunner::update() {
  if (!m_Session) return;
  // A match with others goes on while this device's game is paused or its window is hidden: the others don't wait for
  // it.
  if (engine::Engine::current().isPaused() && !isShared()) return;
  const float seconds = isShared() ? engine::Time::unscaledDelta() : engine::Time::delta();
  // Listeners of gameStarted subscribe to the match's events, so a local match doesn't advance before gameStarted.
  const bool isBeginning = !m_HasStarted && !isShared();
  m_Session->update(isBeginning ? 0 : int64_t(double(seconds) * 1e6 + 0.5));
  if (!m_Session->hasFrames() || m_Session->isCatchingUp()) {
    if (!m_Session->isRunning()) stop();
    return;
  }
  if (!m_HasStarted) {
    m_HasStarted = true;
    gameStarted(*m_Session);
  }
  if (m_Session) viewUpdated(Moment(*m_Session));
  if (m_Session && !m_Session->isRunning()) stop();
}

void MatchRunner::stop() {
  if (!m_Session) return;
  engine::Engine::current().isAwaited = false;
  gameDestroyed(*std::exchange(m_Session, nullptr));
}

}  // namespace QV::Game
