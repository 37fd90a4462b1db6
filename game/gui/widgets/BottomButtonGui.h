#pragma once
#include "game/gui/widgets/NumberBadgeGui.h"

namespace QV {
class SettingsManager;
}

namespace QV::Gui {

// A button in the bar at the bottom of the menu, which leads to a screen. A feature that opens later, or has something
// new, brings a class of its own:
//
//   Tasks nav-button TasksNavButton screen=TasksScreen
//
//   class TasksNavButton : public BottomButtonGui {
//     void ConnectEvents() override { BottomButtonGui::ConnectEvents(), refreshOn<AssignmentsChanged>(); }
//     bool isUnlocked() const override { return m_Assignments->isAssignmentsUnlocked(); }
//     int news() const override { return m_Assignments->news(); }
class BottomButtonGui : public GUIElement {
 public:
  NEEDS(m_Settings)
  void FirstInitialize() override;
  void Initialize() override;
  void ConnectEvents() override;
  FIELDS(m_Screen, m_Glow, m_Icon, m_Caption, m_Lock, m_News)

 protected:
  virtual bool isUnlocked() const { return true; }
  virtual int news() const { return 0; }
  // Called when the icon moves to its place, which is higher while the button's screen is shown.
  virtual void moveWithIcon(bool /*isChosen*/, float /*seconds*/) {}

  Ref<Image> m_Icon;
  Ref<NumberBadgeGui> m_News;

 private:
  void SetHighlight(float seconds);
  void press();

  OptionalRef<SettingsManager> m_Settings;
  std::string m_Screen;  // the screen that the button opens; if the menu has no such screen, the button is hidden
  Ref<Group> m_Glow;
  Ref<Label> m_Caption;
  Ref<Object> m_Lock;
};

}  // namespace QV::Gui
