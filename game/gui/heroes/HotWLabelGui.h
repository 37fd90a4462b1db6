#pragma once
#include "framework/gui/WindowKit.h"
#include "game/liveevents/HeroOfTheWeekManager.h"

namespace QV::Gui {

// A label for the hero of the week. A press opens his event.
class HotWLabelGui : public GUIElement {
 public:
  NEEDS(m_Week)
  void show(const Meta::PlayerLegend& hero);
  void press();
  FIELDS(m_Claim)

 private:
  OptionalRef<Meta::HeroOfTheWeekManager> m_Week;
  Ref<Object> m_Claim;
};

}  // namespace QV::Gui
