#pragma once
// How much experience is left in the battery. Until it is empty, battles bring extra experience.

#include "framework/gui/WindowKit.h"
#include "game/gui/widgets/SpecialElementsOverlay.h"
#include "game/progression/XpPoolManager.h"

namespace QV::Gui {

class XpBatteryGui : public Component {
 public:
  NEEDS(m_XpPoolManager, m_Vip, m_Localization, m_GuiModule, m_Elements)
  void Initialize(int xp);
  Tween changeTween(int newXp);
  void ShowTooltipIfNeeded() { start(tell()); }  // shows a tooltip if the battery is empty, and hides it if not
  FIELDS(m_Bar, m_Filled, m_BarText, m_TooltipID)

 private:
  Routine tell();
  void SetXp(int xp);
  OptionalRef<Meta::XpPoolManager> m_XpPoolManager;
  OptionalRef<Meta::IVip> m_Vip;
  Ref<Bar> m_Bar;
  Ref<Image> m_Filled;
  Ref<Label> m_BarText;
  Ref<LocalizationModule> m_Localization;
  Ref<GUIModule> m_GuiModule;
  GUIReference<SpecialElementsOverlay> m_Elements;
  std::string m_TooltipID;
  int m_CurrentXp = 0;
};

}  // namespace QV::Gui
