#pragma once
#include "game/gui/hud/screens/EndScreen.h"

namespace QV::Gui {

// For all who fight alone, and for teams of whom one side is left.
class EndGameScreen : public EndScreen {
 public:
  void Initialize() override;
  FIELDS(m_Title, m_Subtitle, m_Players, m_Team, m_Killer, m_KilledBy)

 protected:
  void OnContinueClick() override;

 private:
  Ref<Label> m_Title, m_Subtitle;
  Ref<Tiles> m_Players, m_Team;  // of more than two, narrower
  Ref<PlayerAndHeroInfoGui> m_Killer;
  Ref<EndScreenKilledByGui> m_KilledBy;
};

}  // namespace QV::Gui
