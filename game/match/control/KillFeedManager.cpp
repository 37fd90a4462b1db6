#include "game/match/control/KillFeedManager.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Time.h"

namespace QV::Game {

COMPONENT(KillFeedManager)

engine::Task<> KillFeedManager::InitAsync() {
  hear<Events::SomeoneDiedEvent>([this](const Events::SomeoneDiedEvent& event) {
    killFeedDataQueue.push_back({event.killer, event.killed, engine::Time::now()});
    if (killFeedDataQueue.size() > MOST_WAITING) killFeedDataQueue.pop_front();
  });
  // In a new round everybody lives again, so the kills of the last round aren't shown any more.
  hear<Events::NewRoundStarted>([this](auto&) { killFeedDataQueue.clear(); });
  co_return;
}

}  // namespace QV::Game
