/*
 * Shows a hero's label if the manager of the week exists and names him; a press publishes an event
 * that opens his week.
 */
#include "game/gui/heroes/HotWLabelGui.h"

#include "game/flow/events/OpenLiveEvents.h"

namespace QV::Gui {

COMPONENT(HotWLabelGui)
OPERATION(HotWLabelGui, press)

void HotWLabelGui::show(const Meta::PlayerLegend& hero) {
  object().setActive(m_Week && m_Week->isHeroOfTheWeek(hero));
  m_Claim->setActive(m_Week && m_Week->CanClaimAnything());
}
void HotWLabelGui::press() { m_EventAggregator->Publish(Events::OpenHeroOfTheWeek{}); }

}  // namespace QV::Gui
