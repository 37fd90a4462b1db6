#pragma once
#include "framework/gui/WindowKit.h"
#include "game/gui/widgets/ShopGui.h"

namespace QV::Gui {

// A word on the edge of something that is sold, such as "Sale". To add it, write in a .template file: `Tag shop-tag`
class ShopTagGui : public GUIElement {
 public:
  using GUIElement::Initialize;
  void Initialize(ShopTag tag);
};

// Says how much more the player gets here than elsewhere for the same money, such as "500% value", or that a calendar
// unlocks something early.
class ShopValueHexaPartGui : public GUIElement {
 public:
  // With 0 or less, nothing is shown, but for RuningCalendar::EARLY_UNLOCK.
  void show(int percent, bool isGreen = false);
  FIELDS(m_Burst, m_Text)

 private:
  Ref<Image> m_Burst;
  Ref<Label> m_Text;
};

// The text on the strip that sells a pass: "130% value", or a gift icon if the pass has no such value.
std::string passSign(int percent, const LocalizationModule& texts);

}  // namespace QV::Gui
