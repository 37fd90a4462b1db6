#pragma once
// Which windows are seen: one screen with its widgets, a stack of dialogs over it, and overlays. One change of screens
// and one of dialogs run at a time, each until its windows have come and gone. Also passes on the back key and changes
// of the language.

#include "framework/gui/GUIWindow.h"
#include "framework/gui/StateMachine.h"
#include "framework/modules/BaseModule.h"

namespace Corvane::Core {

class GUIModule : public BaseModule {
 public:
  using Dialogs = std::vector<engine::Ref<GUIDialog>>;
  static constexpr size_t MAX_NUMBER_OF_DIALOGS_ON_SCREEN = 2;

  void Init(ModuleManager& moduleManager) override;
  void DoUpdate() override;

  void ShowScreen(GUIScreen* screen);  // none: only leaves the present one. Refused while another change runs
  void FastForwardShowScreen();        // ends a running change at once

  // These wait for a running change of dialogs, two seconds at most. To show a shown dialog or hide a hidden one does
  // nothing.
  void ShowDialog(GUIDialog* dialog);
  void HideDialog(GUIDialog* dialog);
  void SwitchDialog(GUIDialog* showDialog, GUIDialog* hideDialog);
  void HideAllDialogs();
  void HideAndShowDialogs(Dialogs hideDialogs, Dialogs showDialogs);
  void InstantHideDialogs(const Dialogs& dialogs);  // at once, also during a change
  void FastForwardDialogs();
  void AddShownDialog(GUIDialog& dialog);  // one that its scene shows from the start

  void ShowOverlay(GUIOverlay& overlay);
  void HideOverlay(GUIOverlay& overlay);
  void InstantShowOverlay(GUIOverlay& overlay);
  void InstantHideOverlay(GUIOverlay& overlay);
  void HideOtherOverlays(const GUIOverlay* overlayToKeepShown);
  void HideAllOverlays() { HideOtherOverlays(nullptr); }
  int shownOverlaysCount() const { return int(m_ShownOverlays.size()); }

  void ShowHideWidgets(const std::vector<WindowName>& widgets, GUIMenu& menu);  // shows these, and hides all others
  void FastForwardWidgetAnimations();

  bool isScreenStateMachineInIdleState() const { return screenStateMachine.IsActive(m_IdleState); }
  bool isDialogInIdleState() const { return dialogStateMachine.IsActive(m_IdleState); }
  StateMachine screenStateMachine, dialogStateMachine;
  engine::Ref<GUIScreen> currentScreen, newScreen;  // during a change, currentScreen is still the old one
  Dialogs visibleDialogs;                           // the last one lies on top

  void ReinitializeGui();  // fills all that is seen again, as a change of the language does

  // Scenes with windows have a menu each. That of the system stays while others come and go.
  void addMenu(GUIMenu& menu);
  GUIMenu* menu(bool isSystem = false) const;  // the latest active one; isSystem: the system's, or else any
  void ScreenDestroy(GUIScreen& screen);       // a shown screen is destroyed with its scene

 private:
  struct IdleState : StateMachineState {
    std::string text() const override { return "[IdleState]"; }
  };
  struct ShowingScreenState : StateMachineState {
    explicit ShowingScreenState(GUIModule& module) : module(module) {}
    void Enter() override;
    void DoUpdate() override;
    void Exit() override { module.currentScreen = newScreen; }
    void FastForward();
    std::string text() const override;
    GUIModule& module;
    engine::Ref<GUIScreen> current, newScreen;
  };
  struct SwitchMoreDialogsState : StateMachineState {
    explicit SwitchMoreDialogsState(GUIModule& module) : module(module) {}
    void Enter() override;
    void DoUpdate() override;
    void Exit() override;
    void FastForward();
    std::string text() const override { return "[SwitchMoreDialogsState]"; }
    GUIModule& module;
    Dialogs toShow, toHide, toStopRendering;
  };

  engine::Task<> changeDialogs(Dialogs hide, Dialogs show, std::string refusal);
  engine::Task<bool> dialogsAreIdle();
  void showUpperDialogs();
  void forgetDestroyedDialogs();
  void goBack();
  GUIWindow* whoGoesBack();

  IdleState m_IdleState;
  ShowingScreenState m_StateShowScreen{*this};
  SwitchMoreDialogsState m_SwitchMoreDialogsState{*this};
  std::vector<engine::Ref<GUIOverlay>> m_ShownOverlays;  // in the order of showing
  std::vector<engine::Ref<GUIWindow>> m_Widgets;         // those of the present screen
  std::vector<engine::Ref<GUIMenu>> m_Menus;
};

}  // namespace Corvane::Core
