#include "game/gui/widgets/RoadGoalGui.h"

namespace QV::Gui {

COMPONENT(RoadGoalGui)

void RoadGoalGui::show(int level) {
  const int needed = m_Road && level >= 0 ? m_Road->TrophiesForLevel(level) : -1;
  object().setActive(needed > 0);
  if (needed <= 0) return;
  const int trophies = m_Road->currentTrophies();
  get<Bar>()->setAmount(std::clamp(float(trophies) / float(needed), 0.f, 1.f));
  m_Trophies->setText(NumberFormatting::Format(trophies) + " / " + NumberFormatting::Format(needed));
}

}  // namespace QV::Gui
