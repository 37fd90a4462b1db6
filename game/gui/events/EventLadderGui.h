#pragma once
#include "game/gui/widgets/PriceButtonGui.h"
#include "game/gui/widgets/ProgressScroll.h"
#include "game/liveevents/LadderEvent.h"

namespace QV::Gui {

// The tiers of an event, where players claim the rewards, and the pass that brings more rewards. To add it, write in a
// .template file: `Ladder event-ladder`
class EventLadderGui : public GUIElement {
 public:
  void show(Meta::LadderEvent& event);
  void buyPass() { (void)buy(); }
  FIELDS(m_View, m_Track, m_Column, m_PassTag, m_Strip, m_Value, m_Price)

 private:
  Task<> buy();
  Task<> claim(int tier, bool isPass);
  void showTiers();
  void showPass();

  Ref<Meta::LadderEvent> m_Event;
  Ref<Rect> m_View;
  Ref<ProgressScrollCore> m_Track;
  Ref<Object> m_Column, m_PassTag, m_Strip;  // for the pass; hidden if the event has none
  Ref<Label> m_Value;
  Ref<PriceButtonGui> m_Price;
};

}  // namespace QV::Gui
