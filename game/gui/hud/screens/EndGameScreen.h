#pragma once
#include "game/gui/hud/screens/EndScreen.h"

namespace QV::Gui {

// The end screen of modes in which players fight alone, or in which teams fight until only one is left.
class EndGameScreen : public EndScreen {
 public:
  void Initialize() override;
  void onDisabled() override;
  FIELDS(m_Title, m_Wings, m_Subtitle, m_Players, m_Team, m_Killer, m_KilledBy)

 protected:
  void OnContinueClick() override;

 private:
  void arrive();
  Ref<Label> m_Title, m_Subtitle;
  Ref<TitleWings> m_Wings;
  Ref<Tiles> m_Players, m_Team;  // m_Team has narrower cards, for more than two winners
  Ref<PlayerAndHeroInfoGui> m_Killer;
  Ref<EndScreenKilledByGui> m_KilledBy;
  Sequence m_Arrival;
};

}  // namespace QV::Gui
