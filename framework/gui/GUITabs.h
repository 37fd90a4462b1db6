#pragma once
// A window whose body is one of several tabs. Tabs and their buttons are paired in their order:
//
//   ClanDialog dialog GUIDialog + GUITabs
//     Window 960x1500
//       TabButtons Row top=0,-150 880x90
//         Members  page-tab "ID_Members"
//         Wars     page-tab "ID_ClanWars"
//       Tabs       fill=40,40,40,260
//         Members  ClanMembersTab                 class ClanMembersTab : GUITab, in a template of its own
//         Wars     ClanWarsTab
//
// A swipe leads to the next tab. The window opens again with the tab that was shown last.

#include "engine/core/Tween.h"
#include "framework/gui/GUIWindow.h"

namespace engine {
class Button;
}

namespace Corvane::Core {

class GUITab;
struct GuiTabHiddenEvent {
  GUITab& tab;
};

class GUITab : public GUIElement {
 public:
  void Show();
  void Hide();
  void comeFrom(float way);  // slides in from this far to the right of its place
  void onFilled() override;

 private:
  engine::Ref<GUIAnimator> m_Animator;
  engine::Tween m_Slide;
};

// The button of a tab. Its part called Chosen is switched on while the tab is shown.
class GUITabButton : public engine::Component {
 public:
  virtual void SetState(bool isChosen);
  void slideOnFrom(const GUITabButton& former);  // moves the mark of the chosen tab here
  FIELDS(m_Button, m_Chosen)

 private:
  friend class GUITabs;
  engine::Ref<engine::Button> m_Button;
  engine::Ref<engine::Object> m_Chosen;
  engine::Tween m_Slide;
};

class GUITabs : public GUIElement {
 public:
  void FirstInitialize() override;
  void Initialize() override { show(m_Index); }
  int currentIndex() const { return m_Index; }
  void OpenTab(int index);  // may be called before the window is first shown
  FIELDS(m_TabButtons, m_Tabs, m_Index)

 private:
  void show(int index);
  std::vector<engine::Ref<GUITabButton>> m_TabButtons;
  std::vector<engine::Ref<GUITab>> m_Tabs;
  int m_Index = 0;
};

}  // namespace Corvane::Core
