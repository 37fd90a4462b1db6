/*
 * Draws a menu button as chosen, free or locked, and opens its screen when pressed. Initialize
 * sets the look at once; later screen changes animate it through SetHighlight, which compares the
 * name of newScreen with m_Screen. Subclasses take part through isUnlocked, news and moveWithIcon.
 */
#include "game/gui/widgets/BottomButtonGui.h"

#include "engine/core/Content.h"
#include "engine/core/Device.h"
#include "game/flow/player/SettingsManager.h"

namespace QV::Gui {

COMPONENT(BottomButtonGui)

void BottomButtonGui::FirstInitialize() {
  get<Button>()->clicked.add(this, [this] { press(); });
}

void BottomButtonGui::Initialize() {
  object().setActive(Content::find(m_Screen, ".template").has_value());
  // A locked button shows no news, whatever the subclass counts.
  m_News->Set(isUnlocked() ? news() : 0);
  SetHighlight(0);
}

void BottomButtonGui::ConnectEvents() {
  hear(m_GuiModule->screenStateMachine.StateChanged, [this] {
    constexpr float SECONDS = 0.2f;
    if (!m_GuiModule->isScreenStateMachineInIdleState()) SetHighlight(SECONDS);
  });
}

void BottomButtonGui::SetHighlight(float seconds) {
  GUIScreen* screen = m_GuiModule->newScreen;
  bool isChosen = screen && screen->object().name() == m_Screen, isLocked = !isUnlocked();
  m_Lock->setActive(isLocked);
  m_Icon->setAlpha(isLocked ? 0.5f : 1);
  // The button of the current screen can't be pressed either, so it doesn't open that screen
  // again.
  get<Button>()->setInteractable(!isLocked && !isChosen);
  fadeTo(*m_Glow, isChosen ? 1 : 0, seconds).unscaled();
  // The caption is at full strength when chosen, at half when free and at a quarter when locked.
  fadeTo(*m_Caption, isChosen ? 1 : isLocked ? 0.25f : 0.5f, seconds).unscaled();
  scaleTo(m_Caption->object(), isChosen ? 1.2f : 1, seconds).unscaled();
  anchorYTo(*m_Icon->object().rect(), isChosen ? 35 : 23, seconds).ease(Ease::OutBack).unscaled();
  anchorYTo(*m_News->object().rect(), isChosen ? 74 : 62, seconds).ease(Ease::OutBack).unscaled();
  moveWithIcon(isChosen, seconds);
}

void BottomButtonGui::press() {
  if (m_Settings && m_Settings->allowedIngameVibrations()) Device::get().vibrate(Device::Vibration::Pop);
  m_GuiModule->FastForwardShowScreen();
  object().above<GUIMenu>()->open(m_Screen);
}

}  // namespace QV::Gui
