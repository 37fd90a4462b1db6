#include "game/match/control/KillFeedManager.h"

#include "engine/core/ComponentClass.h"

namespace QV::Game {

COMPONENT(KillFeedManager)

engine::Task<> KillFeedManager::InitAsync() {
  m_EventAggregator->GetEvent<Events::SomeoneDiedEvent>()
      .Subscribe(this,
                 [this](const Events::SomeoneDiedEvent& event) {
                   killFeedDataQueue.push_back({event.killer, event.killed});
                   if (killFeedDataQueue.size() > MOST) killFeedDataQueue.pop_front();
                 })
      .AddTo(disposables);
  co_return;
}

}  // namespace QV::Game
