/*
 * Puts the discount of the best frenzy for a hero's upgrades on a badge, and hides the badge while
 * there is no such frenzy, no hero or no manager. Initialize keeps the key of that frenzy, and
 * press publishes it with OpenFrenzy.
 */
#include "game/gui/widgets/FrenzyBadgeGui.h"

#include "game/progression/frenzy/FrenzyManager.h"

namespace QV::Gui::Frenzy {

COMPONENT(HeroFrenzyBadgeHeadGui)
OPERATION(HeroFrenzyBadgeHeadGui, press)

void HeroFrenzyBadgeHeadGui::Initialize(const Meta::PlayerLegend& hero) {
  m_Hero = hero;
  Initialize();
}
void HeroFrenzyBadgeHeadGui::Initialize() {
  const Meta::FrenzyUpgrade* frenzy =
      m_FrenzyManager && m_Hero ? m_FrenzyManager->GetBestUpgradeFrenzy(&*m_Hero) : nullptr;
  m_Badge->object().setActive(frenzy);
  if (!frenzy) return;
  m_Key = frenzy->key;
  m_Badge->setText("−" + NumberFormatting::FormatPercent(frenzy->discount));
}
void HeroFrenzyBadgeHeadGui::ConnectEvents() { refreshOn<Events::FrenzyChangedEvent>(); }

void HeroFrenzyBadgeHeadGui::press() { m_EventAggregator->Publish(Events::OpenFrenzy{m_Key}); }

}  // namespace QV::Gui::Frenzy
