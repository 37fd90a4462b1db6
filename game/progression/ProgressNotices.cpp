#include "game/progression/ProgressNotices.h"

#include "engine/core/ComponentClass.h"
#include "game/progression/TrophyManager.h"

namespace QV::Meta {

COMPONENT(LevelUpNotice)
COMPONENT(NewSeasonNotice)

template <class Open> static engine::Task<bool> openAndWait(EventAggregator& events) {
  auto end = std::make_shared<engine::Completion<bool>>();
  events.Publish(Open{end});
  co_return co_await end->task();
}

engine::Task<bool> LevelUpNotice::Show() { return openAndWait<Events::OpenPlayerLevelUp>(*m_EventAggregator); }

engine::Task<> NewSeasonNotice::InitAsync() {
  Hear<Events::SeasonRewardsClaimed>([this](auto&) { m_IsDue = true; });
  co_return;
}
engine::Task<bool> NewSeasonNotice::Show() {
  m_IsDue = false;
  return openAndWait<Events::OpenNewSeason>(*m_EventAggregator);
}

}  // namespace QV::Meta
