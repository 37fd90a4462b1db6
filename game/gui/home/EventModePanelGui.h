#pragma once
#include "game/gui/home/ModeSelectPanelBase.h"

namespace QV::Gui {

// The panel for the mode of an event. Each battle in the mode fills a slot with a reward. When all slots are full, the
// player claims their rewards together, and new slots come after some hours.
class EventModePanelGui : public ModeSelectPanelBase {
 public:
  bool isThere(bool isForParty) const;
  void Initialize() override;
  void ConnectEvents() override;
  void onFrame() override;
  void press() override;
  FIELDS(m_RewardSlots, m_ClaimRewardsPart, m_BottomNoteText, m_NewRewardsInTime)

 private:
  Task<> ClaimRewards();

  int64_t m_ReInitTime = -1;  // when new rewards come; -1: the rewards are there
  Ref<Tiles> m_RewardSlots;
  Ref<Object> m_ClaimRewardsPart;
  Ref<Label> m_BottomNoteText;
  Ref<TimeUpdater> m_NewRewardsInTime;
};

}  // namespace QV::Gui
