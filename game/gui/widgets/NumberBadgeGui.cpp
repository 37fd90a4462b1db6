#include "game/gui/widgets/NumberBadgeGui.h"

namespace QV::Gui {

COMPONENT(NumberBadgeGui)

void NumberBadgeGui::Set(int number) {
  m_Number = number;
  object().setActive(number > 0);
  Initialize();
}

void NumberBadgeGui::Initialize() { get<Label>()->setText(FormatCount(m_Number, *m_Localization)); }

std::string NumberBadgeGui::FormatCount(int count, const LocalizationModule& texts) {
  constexpr int MOST = 99;
  const std::string number = NumberFormatting::Format(std::clamp(count, 0, MOST));
  return count > MOST ? texts.LocalizeFormat("ID_XSymbolPlus", number) : number;
}

}  // namespace QV::Gui
