#pragma once
#include "framework/gui/WindowKit.h"
#include "game/heroes/PlayerLegend.h"

namespace QV::Gui {

// A tab of a dialog about one hero. The dialog sets the hero before it opens.
class HeroTab : public GUITab {
 public:
  virtual void setHero(Meta::PlayerLegend& hero) { m_Hero = hero; }
  virtual bool goBack() { return false; }  // goes back one step within the tab; false: there was no step to go back

 protected:
  Ref<Meta::PlayerLegend> m_Hero;
};

}  // namespace QV::Gui
