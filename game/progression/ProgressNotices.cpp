/*
 * Opens two notices by publishing events, and differs in the waiting: the level-up reports the
 * claim's outcome, the new season returns at once.
 */
#include "game/progression/ProgressNotices.h"

#include "engine/core/ComponentClass.h"
#include "game/progression/TrophyManager.h"

namespace QV::Meta {

COMPONENT(LevelUpNotice)
COMPONENT(NewSeasonNotice)

engine::Task<bool> LevelUpNotice::Show() {
  // Shared with the event's receiver, who must complete it: until then Show() stays suspended.
  auto end = std::make_shared<engine::Completion<bool>>();
  m_EventAggregator->Publish(Events::OpenPlayerLevelUp{end});
  const bool isClaimed = co_await end->task();
  co_return isClaimed;
}

engine::Task<> NewSeasonNotice::InitAsync() {
  hear<Events::SeasonRewardsClaimed>([this](auto&) { m_IsDue = true; });
  co_return;
}
engine::Task<bool> NewSeasonNotice::Show() {
  m_IsDue = false;
  m_EventAggregator->Publish(Events::OpenNewSeason{});
  co_return true;
}

}  // namespace QV::Meta
