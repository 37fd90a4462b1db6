#pragma once
#include "framework/gui/WindowKit.h"

namespace QV::Gui {

// How many new things wait behind a button. To add it, write in a .template file: `News count-badge`
class NumberBadgeGui : public GUIElement {
 public:
  void Set(int number);  // 0: the badge is hidden
  static std::string FormatCount(int count, const LocalizationModule& texts);
  void Initialize() override;

 private:
  int m_Number = 0;
};

}  // namespace QV::Gui
