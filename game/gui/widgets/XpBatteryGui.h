#pragma once
// How much experience waits in the player's store.

#include "framework/gui/Window.h"
#include "game/progression/XpPoolManager.h"

namespace QV::Gui {

class XpBatteryGui : public Component {
 public:
  void Construct(Meta::XpPoolManager* pool) { m_XpPoolManager = pool; }
  void Initialize(int xp) { SetXp(xp); }
  Tween changeTween(int newXp);
  FIELDS(m_Bar, m_BarText)

 private:
  void SetXp(int xp);
  Ref<Meta::XpPoolManager> m_XpPoolManager;
  Ref<Bar> m_Bar;
  Ref<Label> m_BarText;
  int m_CurrentXp = 0;
};

}  // namespace QV::Gui
