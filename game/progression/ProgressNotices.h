#pragma once
// Windows about the player's progress that open by themselves on the main screen (IDueAtHome.h).

#include "game/flow/events/IDueAtHome.h"
#include "game/flow/player/PlayerManager.h"

namespace QV::Events {
struct OpenPlayerLevelUp {  // the dialog in which the player claims his next level
  std::shared_ptr<engine::Completion<bool>> isClaimed;
};
struct OpenNewSeason {};
}  // namespace QV::Events

namespace QV::Meta {

class LevelUpNotice : public GameManager, public IDueAtHome {
 public:
  NEEDS(m_PlayerManager)
  DueOrder order() const override { return DueOrder::Level; }
  bool isDue() const override { return m_PlayerManager->data.IsLevelUpAvailable(); }
  engine::Task<bool> Show() override;

 private:
  engine::Ref<PlayerManager> m_PlayerManager;
};

// Tells of the new season, once the player has claimed the rewards of the last one.
class NewSeasonNotice : public GameManager, public IDueAtHome {
 public:
  engine::Task<> InitAsync() override;
  DueOrder order() const override { return DueOrder::NewSeason; }
  bool isDue() const override { return m_IsDue; }
  engine::Task<bool> Show() override;

 private:
  bool m_IsDue = false;
};

}  // namespace QV::Meta
