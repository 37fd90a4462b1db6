/*
 * Shows how near the player's trophies are to one level of the road, and exchanges the bar for a
 * button once they suffice. show() keeps the level for openRoad() to publish.
 */
#include "game/gui/widgets/RoadGoalGui.h"

#include "game/flow/events/OpenProgressWindows.h"

namespace QV::Gui {

COMPONENT(RoadGoalGui)
OPERATION(RoadGoalGui, openRoad)

void RoadGoalGui::show(int level) {
  m_Level = level;
  const int needed = m_Road && level >= 0 ? m_Road->TrophiesForLevel(level) : -1;
  // No road, a negative level and a level that needs 0 trophies all hide the part, which also
  // keeps the division below from a zero.
  object().setActive(needed > 0);
  if (needed <= 0) return;
  const int trophies = m_Road->currentTrophies();
  m_Way->object().setActive(trophies < needed);
  m_Way->setAmount(std::clamp(float(trophies) / float(needed), 0.f, 1.f));
  m_Trophies->setText(NumberFormatting::Format(trophies) + " / " + NumberFormatting::Format(needed));
  m_ToRoad->setActive(trophies >= needed);
}

void RoadGoalGui::openRoad() { m_EventAggregator->Publish(Events::OpenTrophyRoad{m_Level}); }

}  // namespace QV::Gui
