#pragma once
#include "framework/content/tables/ProgressTables.h"
#include "framework/device/SoundEntry.h"
#include "game/gui/home/ModeSelectPanelBase.h"

namespace QV::Meta {
class TrophyRoadManager;
}

namespace QV::Gui {

// The panel of a slot, with the slot's present mode. A new mode is hidden until the player reveals it, which brings a
// small reward.
class ModeSelectSlotPanelGui : public ModeSelectPanelBase {
 public:
  enum class State { Loading, TapToReveal, Lock, Normal };
  NEEDS(m_TrophyRoadManager)
  void show(const ModeSlotsRow& row);
  void onFrame() override;
  void press() override;
  FIELDS(m_Loading, m_New, m_OtherThanChosen, m_Words, m_Tap, m_Locked, m_Padlock, m_Gift, m_Unlock, m_Modes, m_Flash,
         m_Gained, m_Gain, m_RevealSound)

 private:
  State DecideState() const;
  std::string modesOf(const ModeSlotsRow& row) const;
  void DoTapToReveal();

  Ref<Meta::TrophyRoadManager> m_TrophyRoadManager;
  std::optional<ModeSlotsRow> m_CfgRow;
  State m_CurrentState = State::Loading;
  Sequence m_Revealing;
  Ref<Object> m_Loading, m_Words, m_Locked, m_Gained;
  Ref<Object> m_Padlock, m_Gift;  // m_Gift takes the padlock's place once the player has enough trophies
  Ref<Group> m_New, m_Flash;
  Ref<Object> m_OtherThanChosen;  // by this, the guide finds a new mode that isn't the chosen one
  Ref<Label> m_Tap, m_Unlock, m_Modes, m_Gain;
  Ref<SoundEntryBase> m_RevealSound;
};

}  // namespace QV::Gui
