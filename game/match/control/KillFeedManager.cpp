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
  hear<Events::NewRoundStarted>([this](auto&) { killFeedDataQueue.clear(); });  // the dead of the last round live again
  co_return;
}

}  // namespace QV::Game
