/*
 * Shows one of several tabs, chosen by a button or a swipe, and keeps the buttons' marks in step
 * with it. Both ways lead to OpenTab(), which hides the former tab, lets show() set all buttons
 * and show the new tab, and then starts the slides. m_Index outlives the closing of the window, so
 * Initialize() shows the same tab again.
 */
#include "framework/gui/GUITabs.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Palette.h"
#include "engine/interface/Button.h"
#include "engine/interface/Label.h"
#include "framework/gui/Touch.h"

namespace Corvane::Core {

COMPONENT(GUITab)
COMPONENT(GUITabButton)
COMPONENT(GUITabs)

void GUITab::onFilled() {
  GUIElement::onFilled();
  m_Animator = get<GUIAnimator>();
  if (!m_Animator) m_Animator = object().add<GUIAnimatorFade>();
}

void GUITab::Show() {
  // Read before AnimateShow(), which may change it.
  bool wasActive = isActive();
  m_Animator->AnimateShow();
  if (wasActive) Initialize();
}

void GUITab::Hide() {
  if (!isActive()) return;
  m_Animator->AnimateHide();
  m_EventAggregator->Publish(GuiTabHiddenEvent{*this});
}

static constexpr float SLIDES = 0.2f;  // seconds in which a tab moves to its place

static engine::Tween slideFrom(engine::Rect& rect, float way) {
  const float place = rect.anchoredPosition().x;
  rect.setAnchoredPosition(rect.anchoredPosition() + engine::Vector2{way, 0});
  return anchorXTo(rect, place, SLIDES).ease(engine::Ease::OutCubic).unscaled();
}

void GUITab::comeFrom(float way) {
  // Brings a running slide to its end first, or slideFrom() would take a point on the way for the
  // tab's place.
  m_Slide.complete();
  m_Slide = slideFrom(*object().rect(), way);
}

void GUITabButton::slideOnFrom(const GUITabButton& former) {
  m_Slide.complete();
  const float way = former.object().position().x - object().position().x;
  // Positions are divided by the scale to get units of the rectangle. From 300 to 500 at scale 2,
  // the mark starts at -100.
  m_Slide = slideFrom(*m_Chosen->rect(), way / object().scale().x);
}

void GUITabButton::SetState(bool isChosen) {
  m_Chosen->setActive(isChosen);
  if (auto* label = get<engine::Label>()) label->setColor(*engine::paletteColor(isChosen ? "friend" : "dim"));
}

void GUITabs::FirstInitialize() {
  assert(m_Tabs.size() == m_TabButtons.size() && !m_Tabs.empty() && "each tab has its button");
  for (size_t i = 0; i < m_Tabs.size(); i++) {
    m_Tabs[i]->object().setActive(false);
    m_TabButtons[i]->m_Button->clicked.add(this, [this, i] { OpenTab(int(i)); });
  }
  object().add<GUISwipeDetection>().OnSwipeEnd.add(this, [this](engine::Vector2 way) {
    // A swipe to the left leads to the next tab. Tabs with an inactive button are passed over, and
    // nothing happens beyond either end.
    const int step = way.x < 0 ? 1 : -1, count = int(m_Tabs.size());
    int next = m_Index + step;
    while (next >= 0 && next < count && !m_TabButtons[size_t(next)]->isActive()) next += step;
    if (next >= 0 && next < count) OpenTab(next);
  });
}

void GUITabs::OpenTab(int index) {
  constexpr float WAY = 160;
  if (index == m_Index) return;
  const int former = std::exchange(m_Index, index);
  // While the window is closed, only the index changes; Initialize() shows the tab later.
  if (!isActive()) return m_Tabs.at(size_t(former))->object().setActive(false);
  m_Tabs.at(size_t(former))->Hide();
  show(index);
  m_TabButtons[size_t(m_Index)]->slideOnFrom(*m_TabButtons[size_t(former)]);
  m_Tabs[size_t(m_Index)]->comeFrom(m_Index > former ? WAY : -WAY);
}

void GUITabs::show(int index) {
  // With three tabs, an index of 7 becomes 2.
  m_Index = std::clamp(index, 0, int(m_Tabs.size()) - 1);
  for (size_t i = 0; i < m_Tabs.size(); i++) m_TabButtons[i]->SetState(int(i) == m_Index);
  m_Tabs[size_t(m_Index)]->Show();
}

}  // namespace Corvane::Core
