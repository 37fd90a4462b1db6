#pragma once
// Which windows are seen: one screen with its widgets, a stack of dialogs over it, and overlays. Only one change of
// screens runs at a time, and only one of dialogs. A change is over when its old windows have disappeared and its new
// ones are fully shown. The module also passes the back key on to a window, and a change of the language to all of
// them.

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

  void ShowScreen(GUIScreen* screen);  // null: only leaves the present screen. Refused while another change runs
  void FastForwardShowScreen();        // ends a running change at once

  // These wait for a running change of dialogs, two seconds at most. To show a shown dialog or hide a hidden one does
  // nothing.
  void ShowDialog(GUIDialog* dialog);
  void HideDialog(GUIDialog* dialog);
  void SwitchDialog(GUIDialog* showDialog, GUIDialog* hideDialog);
  void HideAllDialogs();
  void HideAndShowDialogs(Dialogs hideDialogs, Dialogs showDialogs);
  void InstantHideDialogs(const Dialogs& dialogs);  // without animation, and without waiting for a running change
  void FastForwardDialogs();
  void AddShownDialog(GUIDialog& dialog);  // for a dialog that its scene shows from the start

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

  void ReinitializeGui();  // fills all visible elements anew, as a change of the language does

  // A GUIMenu holds the windows of one scene. The system menu stays when other scenes are loaded and unloaded.
  void addMenu(GUIMenu& menu);
  GUIMenu* menu(bool isSystem = false) const;  // the latest active one; isSystem: prefers the system's
  void ScreenDestroy(GUIScreen& screen);       // called when the scene of a shown screen is destroyed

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
