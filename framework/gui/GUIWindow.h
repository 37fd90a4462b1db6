#pragma once
// The kinds of windows. Each window has a template below content/ with the name of its class, and is made when it is
// first asked for (GUIMenu.h). Windows fade in and out, unless their template names another animator.

#include "engine/core/Value.h"
#include "engine/interface/Canvas.h"
#include "framework/gui/GUIAnimator.h"
#include "framework/gui/GUIElement.h"
#include "framework/texts/Localize.h"

namespace Corvane::Core {

class GUIWindow;
struct GuiWindowShownEvent {  // the window begins to appear
  GUIWindow& window;
};
struct GuiWindowHiddenEvent {  // the window begins to disappear
  GUIWindow& window;
};

// Names a window's template. Reading it fails if there is no such template.
struct WindowName {
  std::string name;
};
void read(const engine::Value& from, WindowName& to);

class GUIWindow : public GUIElement, public ILocalizedContainer {
 public:
  virtual bool isBusy() const { return windowAnimator && windowAnimator->isBusy(); }  // it is appearing or disappearing
  virtual void OnBack() {}  // called when the device's back key is pressed
  virtual void ReTranslate();
  virtual void SetAsCorrectSibling();

  // For templates: `clicked=close`, `clicked=open(TrailsDialog)`
  virtual void close() { OnBack(); }
  void open(WindowName window);

  GUIMenu& menu() const;
  LocalizationModule* localization() const override { return m_Localization; }
  void onFilled() override;
  void onDisabled() override;
  engine::OptionalRef<GUIAnimator> windowAnimator;
  FIELDS(windowAnimator)

 protected:
  friend class GUIModule;
  virtual void Show();
  virtual void Hide();
  virtual void EndShowAnimation() { windowAnimator->EndShowAnimation(); }
  virtual void EndHideAnimation() { windowAnimator->EndHideAnimation(); }
  // Called when the window has disappeared. If Initialize forgets to fill a text, the text is then missing the next
  // time, which is noticed sooner than an old text.
  virtual void emptyTexts();
};

// One screen is seen at a time. Its template names the widgets that are seen with it:
// `MainScreen screen widgets=[PurseWidget]`
class GUIScreen : public GUIWindow {
 public:
  void ShowScreen();
  void SetAsCorrectSibling() override;
  void onDestroyed() override;
  FIELDS(m_Widgets)

 protected:
  friend class GUIModule;
  void Show() override;
  void EndShowAnimation() override;

 private:
  std::vector<WindowName> m_Widgets;
};

// Lies over the screen and other dialogs. Only the two uppermost dialogs are drawn.
class GUIDialog : public GUIWindow {
 public:
  void ShowDialog();
  void HideDialog();
  bool isRendering() const { return m_IsRendering; }
  bool isBusy() const override { return GUIWindow::isBusy() || (m_Look && m_Look->isBusy()); }
  void OnBack() override { HideDialog(); }
  virtual bool closesBeside() const { return true; }  // whether a tap beside the window does what its cross does
  void onFilled() override;

 protected:
  friend class GUIModule;
  virtual void ShowWithoutAnimation();
  virtual void FadeInDialogLook() { m_Look->AnimateShow(); }
  virtual void FadeOutDialogLook() { m_Look->AnimateHide(); }
  virtual void StopRendering();
  virtual void ResumeRendering();

 private:
  engine::Ref<engine::Canvas> m_Canvas;
  engine::Ref<GUIAnimator> m_Look;  // fades the dialog out while it isn't one of the two uppermost
  bool m_IsRendering = true;
};

// Lies over screens and dialogs, which stay as they are when it appears or disappears: for loading, the lobby,
// tutorials.
class GUIOverlay : public GUIWindow {
 public:
  void ShowOverlay();
  void HideOverlay();
  bool isOverlayShown() const { return m_IsOverlayShown; }
  virtual bool isIncludedInBackButtonSystem() const { return true; }

 protected:
  friend class GUIModule;
  void Show() override;
  void Hide() override;
  void InstantShow();
  void InstantHide();

 private:
  bool m_IsOverlayShown = false;
};

// A part that several screens share, such as the purse. Widgets with a higher order lie further in front.
class GUIWidget : public GUIWindow {
 public:
  void onFilled() override;
  void SetAsCorrectSibling() override;
  FIELDS(m_WidgetOrder)

 private:
  friend class GUIModule;
  int m_WidgetOrder = 0;
};

}  // namespace Corvane::Core
