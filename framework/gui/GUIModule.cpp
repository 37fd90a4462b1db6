/*
 * Runs the changes of screens and dialogs as two separate state machines, each of which starts a
 * change only from the idle state. A request fills the lists or references of a state and then
 * enters it: Enter() starts the animations, DoUpdate() waits until no window is busy, and Exit()
 * settles the result. A screen request during a change is refused, while a dialog request waits as
 * a coroutine. Overlays and widgets have no state machine and are changed directly. The order of
 * visibleDialogs and m_ShownOverlays also decides who gets the back key.
 */
#include "framework/gui/GUIModule.h"

#include "engine/core/ClassName.h"
#include "engine/core/ComponentClass.h"
#include "engine/core/Input.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "framework/gui/GUIMenu.h"
#include "framework/gui/GenericDialog.h"

namespace Corvane::Core {

using engine::Ref;

COMPONENT(GUIModule)

namespace {
std::string nameOf(const engine::Component* window) { return window ? window->object().name() : "null"; }
void warn(const std::string& what) { engine::logWarning("GuiModule " + what); }

// Compares addresses, so a null entry would match an empty reference.
template <class List> bool isIn(const List& list, const engine::Component* entry) {
  return std::any_of(list.begin(), list.end(), [&](auto& other) { return other.get() == entry; });
}
template <class T> void removeFirst(std::vector<Ref<T>>& list, const T* entry) {
  auto found = std::find_if(list.begin(), list.end(), [&](auto& other) { return other.get() == entry; });
  if (found != list.end()) list.erase(found);
}
}  // namespace

void GUIModule::Init(ModuleManager& moduleManager) {
  BaseModule::Init(moduleManager);
  // Both machines must enter the idle state here, because ShowScreen() and changeDialogs() start
  // nothing from another one.
  screenStateMachine.ChangeState(m_IdleState);
  dialogStateMachine.ChangeState(m_IdleState);
  WindowOpener::connectAll(*this, m_Core->eventAggregator);
  hear<LanguageChangedEvent>([this](auto&) { ReinitializeGui(); });
}

void GUIModule::DoUpdate() {
  // The machines go first, so that destroyed dialogs are forgotten and the back key is handled
  // with the state that this frame's update has reached.
  screenStateMachine.DoUpdate();
  dialogStateMachine.DoUpdate();
  forgetDestroyedDialogs();
  if (engine::Input::wentDown(engine::Key::Back)) goBack();
}

// ---- Screens

void GUIModule::ShowScreen(GUIScreen* screen) {
  if (!isScreenStateMachineInIdleState())
    return warn("Trying to show screen '" + nameOf(screen) + "' when GUIModule is busy! " +
                screenStateMachine.current()->text());
  // Also covers null while there is no screen, as both sides are then null.
  if (screen == currentScreen.get()) return;
  newScreen = screen;
  engine::logInfo("GuiModule Showing screen " + nameOf(screen));
  // The state keeps its own pair of references. The module's currentScreen stays the old screen
  // until Exit() replaces it.
  m_StateShowScreen.current = currentScreen;
  m_StateShowScreen.newScreen = screen;
  screenStateMachine.ChangeState(m_StateShowScreen);
}

void GUIModule::FastForwardShowScreen() {
  if (!isScreenStateMachineInIdleState()) m_StateShowScreen.FastForward();
}

void GUIModule::ShowingScreenState::Enter() {
  // Either side may be missing: there is no old screen at first, and no new one after
  // ShowScreen(nullptr). In the latter case the empty list hides the remaining widgets.
  if (current) current->Hide();
  if (newScreen) newScreen->Show();
  else if (current) module.ShowHideWidgets({}, current->menu());
}

void GUIModule::ShowingScreenState::DoUpdate() {
  // A screen destroyed meanwhile leaves an empty reference and no longer holds up the change.
  bool isBusy = (current && current->isBusy()) || (newScreen && newScreen->isBusy());
  if (!isBusy) module.screenStateMachine.ChangeState(module.m_IdleState);
}

void GUIModule::ShowingScreenState::FastForward() {
  if (current) current->EndHideAnimation();
  if (newScreen) newScreen->EndShowAnimation();
  // Leaves the state at once instead of in the next DoUpdate(); Exit() then makes newScreen the
  // current one.
  module.screenStateMachine.ChangeState(module.m_IdleState);
}

std::string GUIModule::ShowingScreenState::text() const {
  return "[ShowingScreenState]: screen " + nameOf(current) + " => " + nameOf(newScreen);
}

void GUIModule::ScreenDestroy(GUIScreen& screen) {
  const bool isReplaced = newScreen && &newScreen->object().scene() != &screen.object().scene();
  if (isReplaced) return;  // a change to a screen of another scene is under way, and goes on
  if (currentScreen.get() == &screen) currentScreen = newScreen = nullptr;
  // Emptied before the machines change to idle, because the Exit() of a running state still uses
  // these: one copies newScreen to currentScreen, the other calls StopRendering() on the dialogs
  // in toStopRendering.
  m_StateShowScreen.current = m_StateShowScreen.newScreen = nullptr;
  m_SwitchMoreDialogsState.toShow.clear();
  m_SwitchMoreDialogsState.toHide.clear();
  m_SwitchMoreDialogsState.toStopRendering.clear();
  screenStateMachine.ChangeState(m_IdleState);
  dialogStateMachine.ChangeState(m_IdleState);
  m_Widgets.clear();
  engine::logInfo("GuiModule Resetting GUIModule");
}

// ---- Dialogs

// Waits until no change of dialogs runs. If several callers wait, the first to wake up starts its change, and the
// others go on waiting.
engine::Task<bool> GUIModule::dialogsAreIdle() {
  constexpr float LONGEST = 2;  // seconds that a change may take
  // The idle check comes before the limit. With frames of 0.5 s, a change still running when
  // waited reaches 2 gives false, but one that has ended by then gives true.
  for (float waited = 0; !isDialogInIdleState(); waited += engine::Time::delta()) {
    if (waited >= LONGEST) co_return false;
    co_await engine::nextFrame();
  }
  co_return true;
}

// The parameters are passed by value, since the coroutine can go on after its caller has returned.
engine::Task<> GUIModule::changeDialogs(Dialogs hide, Dialogs show, std::string refusal) {
  bool isIdle = co_await dialogsAreIdle();
  if (!isIdle) {
    warn(refusal + ", GUI module is not idle!");
    for (auto& dialog : show)
      if (auto* question = dynamic_cast<QV::Gui::GenericDialog*>(dialog.get());
          question && !isIn(visibleDialogs, question))
        question->close();  // somebody may wait for its answer
    co_return;
  }
  // Dialogs may have been destroyed during the wait. This also drops a null argument, so
  // SwitchDialog(b, nullptr) just shows b.
  auto isGone = [](auto& dialog) { return !dialog; };
  std::erase_if(hide, isGone);
  std::erase_if(show, isGone);
  // A request is carried out as a whole or not at all. If a isn't visible, SwitchDialog(b, a)
  // doesn't show b either.
  bool isNew = std::none_of(show.begin(), show.end(), [&](auto& dialog) { return isIn(visibleDialogs, dialog); });
  bool isThere = std::all_of(hide.begin(), hide.end(), [&](auto& dialog) { return isIn(visibleDialogs, dialog); });
  if (!isNew || !isThere || (hide.empty() && show.empty())) co_return;
  // Enter() reads these lists, so they must be filled before the state changes.
  m_SwitchMoreDialogsState.toShow = show;
  m_SwitchMoreDialogsState.toHide = hide;
  dialogStateMachine.ChangeState(m_SwitchMoreDialogsState);
}

void GUIModule::ShowDialog(GUIDialog* dialog) {
  (void)changeDialogs({}, {dialog}, "ShowDialog - can't show dialog " + nameOf(dialog));
}
void GUIModule::HideDialog(GUIDialog* dialog) {
  (void)changeDialogs({dialog}, {}, "HideDialog - can't hide dialog " + nameOf(dialog));
}
void GUIModule::SwitchDialog(GUIDialog* showDialog, GUIDialog* hideDialog) {
  (void)changeDialogs(
      {hideDialog}, {showDialog},
      "ShowAndHideDialog - can't show dialog " + nameOf(showDialog) + " and hide dialog " + nameOf(hideDialog));
}

// Waits first, so that it also hides dialogs that were asked for before but aren't shown yet.
static engine::Task<> hideAll(GUIModule& module, engine::Task<bool> dialogsAreIdle) {
  bool isIdle = co_await dialogsAreIdle;
  // visibleDialogs is read only after the wait. The parameter is a copy, so Enter() can remove
  // dialogs from the stack while it goes through those to hide.
  if (isIdle) module.HideAndShowDialogs(module.visibleDialogs, {});
  else warn("HideAllDialogs - can't hide dialogs, GUI module is not idle!");
}
void GUIModule::HideAllDialogs() { (void)hideAll(*this, dialogsAreIdle()); }

void GUIModule::HideAndShowDialogs(Dialogs hideDialogs, Dialogs showDialogs) {
  (void)changeDialogs(std::move(hideDialogs), std::move(showDialogs),
                      "HideAndShowDialogs - can't hide and show dialogs");
}

void GUIModule::AddShownDialog(GUIDialog& dialog) {
  // A dialog may be in the stack only once, as removeFirst() takes out a single entry.
  if (!isIn(visibleDialogs, &dialog)) visibleDialogs.push_back(dialog);
}

void GUIModule::InstantHideDialogs(const Dialogs& dialogs) {
  for (auto& dialog : dialogs) {
    if (!dialog || !isIn(visibleDialogs, dialog)) continue;
    removeFirst(visibleDialogs, dialog.get());
    dialog->ResumeRendering();
    dialog->EndHideAnimation();
  }
  // With a, b and c in the stack, a isn't rendered. Once c is gone, a is one of the two uppermost
  // and must be seen again.
  showUpperDialogs();
}

void GUIModule::showUpperDialogs() {
  for (size_t i = 0; i < visibleDialogs.size(); i++) {
    if (!visibleDialogs[i]) continue;
    // Adding on the left avoids size() - 2, which would wrap around for a single dialog. With
    // three dialogs, 0 + 2 >= 3 is false and 1 + 2 >= 3 is true, so the last two are upper.
    bool isUpper = i + MAX_NUMBER_OF_DIALOGS_ON_SCREEN >= visibleDialogs.size();
    visibleDialogs[i]->m_Look->InstantEndState(isUpper);
    isUpper ? visibleDialogs[i]->ResumeRendering() : visibleDialogs[i]->StopRendering();
  }
}

void GUIModule::forgetDestroyedDialogs() {
  // Not done during a change, which settles the dialogs itself. The stack is arranged anew only if
  // something was erased.
  if (isDialogInIdleState() && std::erase_if(visibleDialogs, [](auto& dialog) { return !dialog; })) showUpperDialogs();
}

void GUIModule::FastForwardDialogs() {
  if (!isDialogInIdleState()) m_SwitchMoreDialogsState.FastForward();
}

// Takes the old dialogs out of the stack and puts the new ones on top, then decides by position
// what each dialog does. If c is added to a and b, a fades out, b stays as it is and c is shown
// with its animation. If c is hidden again, a comes back by fading in.
void GUIModule::SwitchMoreDialogsState::Enter() {
  Dialogs& stack = module.visibleDialogs;
  for (auto& dialog : toHide) {
    dialog->ResumeRendering();  // undoes the StopRendering() of a dialog that lies below the two uppermost
    dialog->Hide();
  }
  for (auto& dialog : toHide) removeFirst(stack, dialog.get());
  for (auto& dialog : toShow) {
    stack.push_back(dialog);
    dialog->SetAsCorrectSibling();
    dialog->m_Look->EndShowAnimation();  // undoes the fade-out of a dialog that was closed while it lay below others
  }
  Dialogs all = stack;  // showing a dialog may open others
  for (size_t i = 0; i < all.size(); i++) {
    GUIDialog* dialog = all[i];
    if (!dialog) continue;
    // Must be read before ResumeRendering(), or a dialog that comes up from below could not be
    // told from one that was seen all along.
    bool wasRendering = dialog->isRendering();
    if (i + MAX_NUMBER_OF_DIALOGS_ON_SCREEN >= all.size()) {
      dialog->ResumeRendering();
      if (isIn(toShow, dialog)) dialog->Show();
      else if (!wasRendering) dialog->FadeInDialogLook();
    } else if (isIn(toShow, dialog)) {
      // Happens when more than two dialogs are shown at once: the lower ones are open but not
      // seen.
      dialog->ShowWithoutAnimation();
      dialog->StopRendering();
    } else if (wasRendering) {
      dialog->FadeOutDialogLook();
      toStopRendering.push_back(dialog);
    }
  }
}

void GUIModule::SwitchMoreDialogsState::DoUpdate() {
  // Dialogs that fade out count too, so the next change can't start before they are done.
  for (const Dialogs* list : {&toShow, &toHide, &toStopRendering})
    for (auto& dialog : *list)
      if (dialog && dialog->isBusy()) return;
  module.dialogStateMachine.ChangeState(module.m_IdleState);
}

void GUIModule::SwitchMoreDialogsState::Exit() {
  // Rendering stops only now, so that the fade-out can be seen to its end.
  for (auto& dialog : toStopRendering)
    if (dialog) dialog->StopRendering();
  toShow.clear();
  toHide.clear();
  toStopRendering.clear();
}

void GUIModule::SwitchMoreDialogsState::FastForward() {
  // Doesn't leave the state, unlike the fast forward of screens. DoUpdate() does so once no dialog
  // in the three lists is busy.
  for (auto& dialog : toShow)
    if (dialog) dialog->EndShowAnimation();
  for (auto& dialog : toHide)
    if (dialog) dialog->EndHideAnimation();
}

// ---- Overlays

void GUIModule::ShowOverlay(GUIOverlay& overlay) {
  // A busy overlay that counts as shown is left to finish. Otherwise its hiding is ended at once,
  // so that Show() starts from a hidden overlay.
  if (overlay.isBusy()) {
    if (overlay.isOverlayShown()) return;
    overlay.InstantHide();
  }
  overlay.Show();
  m_ShownOverlays.push_back(overlay);
}

void GUIModule::HideOverlay(GUIOverlay& overlay) {
  if (!overlay.object().isActive()) return;
  if (overlay.isBusy()) {
    if (!overlay.isOverlayShown()) return;
    // The reverse of ShowOverlay(): a running show is completed before the hiding starts.
    overlay.InstantShow();
  }
  overlay.Hide();
  removeFirst(m_ShownOverlays, &overlay);
}

void GUIModule::InstantShowOverlay(GUIOverlay& overlay) {
  if (!overlay.isOverlayShown() || overlay.isBusy()) overlay.InstantShow();
  // Moves an overlay that is already listed to the end, where whoGoesBack() looks first.
  removeFirst(m_ShownOverlays, &overlay);
  m_ShownOverlays.push_back(overlay);
}

void GUIModule::InstantHideOverlay(GUIOverlay& overlay) {
  if (overlay.isOverlayShown() || overlay.isBusy()) overlay.InstantHide();
  removeFirst(m_ShownOverlays, &overlay);
}

void GUIModule::HideOtherOverlays(const GUIOverlay* overlayToKeepShown) {
  // A copy, because HideOverlay() removes entries from m_ShownOverlays. The latest overlay is
  // hidden first.
  auto shown = m_ShownOverlays;
  for (auto overlay = shown.rbegin(); overlay != shown.rend(); ++overlay)
    if (*overlay && overlay->get() != overlayToKeepShown) HideOverlay(**overlay);
}

// ---- Widgets

void GUIModule::ShowHideWidgets(const std::vector<WindowName>& widgets, GUIMenu& menu) {
  std::vector<Ref<GUIWindow>> wanted;
  for (const WindowName& widget : widgets)
    if (GUIWindow* window = menu.Get(widget.name)) wanted.push_back(window);
  // If a and b were shown and b and c are wanted, a is hidden, b is left alone and c is shown. A
  // name for which the menu has no window is left out.
  auto shown = std::exchange(m_Widgets, wanted);
  for (auto& widget : shown)
    if (widget && widget->object().isActive() && !isIn(wanted, widget)) widget->Hide();
  for (auto& widget : wanted) {
    if (widget->object().isActive() && isIn(shown, widget)) continue;
    widget->Show();
    widget->SetAsCorrectSibling();
  }
}

void GUIModule::FastForwardWidgetAnimations() {
  if (!newScreen) return;
  // Goes through all windows of the menu, because widgets being hidden are no longer in m_Widgets.
  for (auto& window : newScreen->menu().windows()) {
    auto* widget = dynamic_cast<GUIWidget*>(window.get());
    if (!widget || !widget->isBusy()) continue;
    isIn(m_Widgets, widget) ? widget->EndShowAnimation() : widget->EndHideAnimation();
  }
}

// ---- The back key and the language

GUIWindow* GUIModule::whoGoesBack() {
  // Erasing first makes it possible to use the remaining entries below without checking them.
  std::erase_if(m_ShownOverlays, [](auto& overlay) { return !overlay || !overlay->object().isActive(); });
  for (auto overlay = m_ShownOverlays.rbegin(); overlay != m_ShownOverlays.rend(); ++overlay) {
    if (!(*overlay)->isIncludedInBackButtonSystem()) continue;
    if (!(*overlay)->isBusy()) return *overlay;
    // If the uppermost overlay that takes part is busy, those under it aren't asked, and the
    // choice passes to the dialogs and the screen.
    break;
  }
  std::erase_if(visibleDialogs, [](auto& dialog) { return !dialog || !dialog->object().isActive(); });
  if (!visibleDialogs.empty()) return visibleDialogs.back();
  return currentScreen;
}

void GUIModule::goBack() {
  GUIWindow* window = whoGoesBack();
  // A press that comes while the window is busy or its menu waits is dropped, not kept for later.
  if (window && !window->isBusy() && !window->menu().isWaiting()) window->OnBack();
}

void GUIModule::ReinitializeGui() {
  std::vector<Ref<GUIWindow>> all{currentScreen.get()};
  // After a change both references name the same screen, which should be filled only once.
  if (newScreen != currentScreen.get()) all.push_back(newScreen.get());
  all.insert(all.end(), m_Widgets.begin(), m_Widgets.end());
  all.insert(all.end(), visibleDialogs.begin(), visibleDialogs.end());
  all.insert(all.end(), m_ShownOverlays.begin(), m_ShownOverlays.end());
  for (auto& window : all)
    if (window) window->ReTranslate();
}

// ---- Menus

void GUIModule::addMenu(GUIMenu& menu) {
  std::erase_if(m_Menus, [](auto& other) { return !other; });
  m_Menus.push_back(menu);
}

GUIMenu* GUIModule::menu(bool isSystem) const {
  // Searched from the end, as addMenu() appends the latest menu.
  for (auto menu = m_Menus.rbegin(); menu != m_Menus.rend(); ++menu)
    if (*menu && (*menu)->object().isActive() && (*menu)->isSystem() == isSystem) return *menu;
  // Without an active system menu, an ordinary one takes its place; if there is none either, the
  // result is null.
  return isSystem ? this->menu(false) : nullptr;
}

}  // namespace Corvane::Core
