#pragma once
#include "framework/gui/WindowKit.h"

namespace QV::Gui {

// A feature's button at the side of the main screen. The feature's folder has the class, MainScreen.template the line:
//
//   Pass side-button MainScreenSeasonPassButton clicked=open(SeasonPassScreen)
//     Icon sprite=ticket
//     Caption "ID_Pass"
class MainScreenButtonBase : public GUIElement {
 public:
  // false: the button isn't there. The screen asks again at each MainScreenButtonsChanged (HomeEvents.h).
  virtual bool isUnlocked() const { return true; }
  void SetNotification(bool isActive) {
    if (m_Notification) m_Notification->setActive(isActive);
  }
  FIELDS(m_Notification)

 private:
  OptionalRef<Object> m_Notification;
};

}  // namespace QV::Gui
