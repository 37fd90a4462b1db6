/*
 * Prepares windows when they are filled, starts their animations and sorts them among their
 * siblings. A request such as ShowDialog() goes to m_GuiModule; the protected Show() and Hide()
 * start windowAnimator and publish an event that names the window. onFilled() has to come first,
 * since it supplies the animators and the canvas that later calls use without a check. Texts are
 * emptied when a window is disabled, so Initialize() has to fill them before it is seen again.
 */
#include "framework/gui/GUIWindow.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Content.h"
#include "engine/core/Log.h"
#include "engine/interface/Label.h"
#include "engine/interface/RowList.h"
#include "engine/interface/ScrollView.h"
#include "framework/gui/GUIMenu.h"
#include "framework/gui/GUISafeAreaAnchor.h"
#include "framework/gui/PooledWithMoveShow.h"

namespace Corvane::Core {

COMPONENT(GUIWindow)
COMPONENT(GUIScreen)
COMPONENT(GUIDialog)
COMPONENT(GUIOverlay)
COMPONENT(GUIWidget)
OPERATION(GUIWindow, close)
OPERATION(GUIWindow, open)

void read(const engine::Value& from, WindowName& to) {
  engine::read(from, to.name);
  // The name is checked as it is read, so a misspelt one throws here, before open() or a screen's
  // m_Widgets can use it.
  if (!engine::Content::find(to.name, ".template")) throw std::runtime_error("there is no window " + to.name);
}

void GUIWindow::onFilled() {
  GUIElement::onFilled();
  if (!windowAnimator) windowAnimator = object().add<GUIAnimatorFade>();
  for (auto* list : object().all<engine::RowList>())
    if (!list->get<QV::Gui::PooledWithMoveShow>()) list->object().add<QV::Gui::PooledWithMoveShow>();
}

GUIMenu& GUIWindow::menu() const { return *engine::Ref<GUIMenu>(object().above<GUIMenu>()); }

void GUIWindow::open(WindowName window) { menu().open(window.name); }

void GUIWindow::Show() {
  // Read before AnimateShow(), which may switch the object on. Only a window that was active
  // already is filled again here.
  bool wasActive = object().isActive();
  windowAnimator->AnimateShow();
  if (wasActive) Initialize();
  m_EventAggregator->Publish(GuiWindowShownEvent{*this});
}

void GUIWindow::Hide() {
  if (!object().isActive()) engine::logWarning("Trying to hide " + object().name() + " that is already hidden");
  windowAnimator->AnimateHide();
  m_EventAggregator->Publish(GuiWindowHiddenEvent{*this});
}

void GUIWindow::onDisabled() {
  emptyTexts();
  GUIElement::onDisabled();
}

void GUIWindow::emptyTexts() {
  for (auto* label : object().all<engine::Label>()) label->setText("");
  for (auto* text : object().all<Localize>()) text->SetDirty();
}

// Called when the language has changed. It fills all parts anew, because code sets many of their texts. Labels whose
// template gives the id of a text change by themselves.
void GUIWindow::ReTranslate() {
  for (auto* element : object().all<GUIElement>(engine::Search::ActiveOnly)) element->Initialize();
}

void GUIWindow::SetAsCorrectSibling() { object().setSiblingIndex(-1); }

// GUIScreen::ShowScreen() and GUIDialog::ShowDialog() open a window at the top of its lists. GUIModule::ShowScreen()
// leaves the lists where they were: call it to lead the player back to a screen.
static void scrollToTop(const GUIWindow& window) {
  // A window that is still open keeps the place to which the player has scrolled. This has to run
  // before the module shows the window, which would make it active.
  if (window.isActive()) return;
  for (auto* view : window.object().all<engine::ScrollView>()) view->setPosition({0, 1});
}

// ---- Screens

void GUIScreen::ShowScreen() {
  scrollToTop(*this);
  m_GuiModule->ShowScreen(this);
}
void GUIScreen::SetAsCorrectSibling() { object().setSiblingIndex(0); }

void GUIScreen::Show() {
  SetAsCorrectSibling();
  GUIWindow::Show();
  m_GuiModule->ShowHideWidgets(m_Widgets, menu());
}

void GUIScreen::EndShowAnimation() {
  GUIWindow::EndShowAnimation();
  m_GuiModule->FastForwardWidgetAnimations();
}

void GUIScreen::onDestroyed() {
  GUIWindow::onDestroyed();
  // A screen that is destroyed while another one is current has nothing to report.
  if (m_GuiModule && m_GuiModule->currentScreen.get() == this) m_GuiModule->ScreenDestroy(*this);
}

// ---- Dialogs

void GUIDialog::ShowDialog() {
  scrollToTop(*this);
  m_GuiModule->ShowDialog(this);
}
void GUIDialog::HideDialog() { m_GuiModule->HideDialog(this); }

void GUIDialog::onFilled() {
  GUIWindow::onFilled();
  m_Look = get<GUIAnimatorSimpleFade>();
  if (!m_Look) m_Look = object().add<GUIAnimatorSimpleFade>();
  m_Canvas = get<engine::Canvas>();
  if (!m_Canvas) m_Canvas = object().add<engine::Canvas>();
  engine::Object* window = object().find("Window");
  if (!window || !window->rect()) return;
  const engine::Vector2 from = window->rect()->anchorMin(), to = window->rect()->anchorMax();
  // Anchors that meet in one point, such as (0.5, 0.5) twice, get a GUISafeAreaAnchor; anchors
  // from (0, 0) to (1, 1) get a SafeArea. A window stretched along one side only, such as (0, 0)
  // to (1, 0), gets neither. A component that the template gives is kept as it is.
  if (from == to && !window->get<GUISafeAreaAnchor>()) window->add<GUISafeAreaAnchor>();
  if (from == engine::Vector2{0, 0} && to == engine::Vector2{1, 1} && !window->get<engine::SafeArea>()) {
    constexpr float A_PHONE = 1080;
    auto& area = window->add<engine::SafeArea>();
    area.widest = A_PHONE;
    // The window takes the screen's whole height: the margins in its template keep it clear of the phone's camera.
    area.isTall = true;
  }
}

void GUIDialog::ShowWithoutAnimation() { EndShowAnimation(); }

void GUIDialog::StopRendering() {
  m_IsRendering = false;
  // Only the canvas is switched off, not the object, so the dialog keeps its texts while it is
  // covered.
  m_Canvas->setEnabled(false);
}

void GUIDialog::ResumeRendering() {
  m_IsRendering = true;
  m_Canvas->setEnabled(true);
}

// ---- Overlays

void GUIOverlay::ShowOverlay() { m_GuiModule->ShowOverlay(*this); }
void GUIOverlay::HideOverlay() { m_GuiModule->HideOverlay(*this); }

void GUIOverlay::Show() {
  GUIWindow::Show();
  m_IsOverlayShown = true;
  SetAsCorrectSibling();
}

void GUIOverlay::Hide() {
  GUIWindow::Hide();
  m_IsOverlayShown = false;
}

void GUIOverlay::InstantShow() {
  // Set before the event is published, so that a listener that asks isOverlayShown() gets the new
  // state.
  m_IsOverlayShown = true;
  windowAnimator->EndShowAnimation();
  SetAsCorrectSibling();
  m_EventAggregator->Publish(GuiWindowShownEvent{*this});
}

void GUIOverlay::InstantHide() {
  m_IsOverlayShown = false;
  windowAnimator->EndHideAnimation();
  m_EventAggregator->Publish(GuiWindowHiddenEvent{*this});
}

// ---- Widgets lie over all screens, in their order, and below the first dialog.

void GUIWidget::onFilled() {
  GUIWindow::onFilled();
  const engine::Rect& rect = *object().rect();
  const bool fills = rect.anchorMin() == engine::Vector2{} && rect.anchorMax() == engine::Vector2{1, 1};
  if (!fills && !get<engine::SafeArea>() && !get<GUISafeAreaAnchor>()) object().add<GUISafeAreaAnchor>();
}

// Finds the place behind the last window that may lie below this widget: screens, and widgets of a
// lower order. The search ends at the first dialog, overlay or widget of the same or a higher
// order. Siblings that aren't windows are passed over without moving the place.
void GUIWidget::SetAsCorrectSibling() {
  int place = 0;
  auto& siblings = object().parent()->children();
  for (int i = 0; i < int(siblings.size()); i++) {
    auto* window = siblings[size_t(i)]->get<GUIWindow>();
    if (!window || window == this) continue;
    auto* widget = dynamic_cast<GUIWidget*>(window);
    if (!dynamic_cast<GUIScreen*>(window) && (!widget || widget->m_WidgetOrder >= m_WidgetOrder)) break;
    place = i + 1;
  }
  // Taking the widget out moves later siblings down by one. With order 3 in [this, screen, order
  // 1, dialog], place is 3, but index 2 puts it right before the dialog.
  object().setSiblingIndex(place > object().siblingIndex() ? place - 1 : place);
}

}  // namespace Corvane::Core
