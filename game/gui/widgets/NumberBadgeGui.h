#pragma once
#include "framework/gui/WindowKit.h"

namespace QV::Gui {

// How many new things wait behind a button: `News count-badge`, m_News->Set(3)
class NumberBadgeGui : public GUIElement {
 public:
  void Set(int number);  // 0: the badge is hidden
  static std::string FormatCount(int count, const LocalizationModule& texts);
  void Initialize() override;

 private:
  int m_Number = 0;
};

}  // namespace QV::Gui
