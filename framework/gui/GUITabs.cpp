#include "framework/gui/GUITabs.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Palette.h"
#include "engine/interface/Button.h"
#include "engine/interface/Label.h"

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
  bool wasActive = isActive();
  m_Animator->AnimateShow();
  if (wasActive) Initialize();
}

void GUITab::Hide() {
  if (!isActive()) return;
  m_Animator->AnimateHide();
  m_EventAggregator->Publish(GuiTabHiddenEvent{*this});
}

void GUITabButton::SetState(bool isChosen) {
  m_Chosen->setActive(isChosen);
  if (auto* label = get<engine::Label>()) label->setColor(*engine::paletteColor(isChosen ? "white" : "dim"));
}

void GUITabs::FirstInitialize() {
  assert(m_Tabs.size() == m_TabButtons.size() && !m_Tabs.empty() && "each tab has its button");
  for (size_t i = 0; i < m_Tabs.size(); i++) {
    m_Tabs[i]->object().setActive(false);
    m_TabButtons[i]->m_Button->clicked.add(this, [this, i] { OpenTab(int(i)); });
  }
}

void GUITabs::OpenTab(int index) {
  if (index == m_Index) return;
  if (isActive()) m_Tabs.at(size_t(m_Index))->Hide();
  m_Index = index;
  if (isActive()) show(index);
}

void GUITabs::show(int index) {
  m_Index = std::clamp(index, 0, int(m_Tabs.size()) - 1);
  for (size_t i = 0; i < m_Tabs.size(); i++) m_TabButtons[i]->SetState(int(i) == m_Index);
  m_Tabs[size_t(m_Index)]->Show();
}

}  // namespace Corvane::Core
