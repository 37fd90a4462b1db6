#include "game/gui/hud/parts/HudControlsGui.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Input.h"
#include "engine/core/Time.h"
#include "engine/interface/Group.h"
#include "framework/device/PlayerInput.h"
#include "game/match/input/Sticks.h"

namespace QV::Gui {

using engine::Vector2;

COMPONENT(AdjustingLayoutElement)
COMPONENT(HudControlsGui)

void AdjustingLayoutElement::ApplySettings(bool hasButtons, bool leftHanded) {
  engine::Rect& rect = *object().rect();
  if (!m_Manual) m_Manual = {rect.anchorMin(), rect.anchorMax(), rect.pivot(), rect.anchoredPosition()};
  PosData place = *m_Manual;
  if (!hasButtons) place.anchoredPosition += m_Automatic;
  if (leftHanded && !m_StaticDuringFlips) {
    const float left = place.anchorMin.x;
    place.anchorMin.x = 1 - place.anchorMax.x;
    place.anchorMax.x = 1 - left;
    place.pivot.x = 1 - place.pivot.x;
    place.anchoredPosition.x *= -1;
  }
  rect.setAnchors(place.anchorMin, place.anchorMax);
  rect.setPivot(place.pivot);
  rect.setAnchoredPosition(place.anchoredPosition);
}

void HudControlsGui::Show(bool manualShoot, bool dashOnButton) {
  const bool dashButton = !m_SettingsManager || m_SettingsManager->dashButtonOn();
  const bool isLeftHanded = m_SettingsManager && m_SettingsManager->leftHandMode();
  m_Dash->setActive(dashButton);
  m_Shoot->setActive(manualShoot);
  if (auto* swipes = m_LocalInput->get<Game::PlayerDashStarter>()) swipes->swipeVariant = true;
  for (auto* element : object().all<AdjustingLayoutElement>())
    element->ApplySettings(manualShoot || dashOnButton, isLeftHanded);
  object().setActive(true);
  if (auto* stick = m_LocalInput->get<Game::PlayerMover>()) stick->buttonsCame();
}

Vector2 middleOf(const engine::Object& button) {
  const auto corners = button.rect()->worldCorners();
  return (corners[0] + corners[2]).xy() / 2;
}

// Where a desktop key touches the screen to press this button. None if the button can't be pressed now: the stick would
// take the touch, and the hero would move.
static std::optional<Vector2> pressedAt(const engine::Object& control) {
  const auto* button = control.get<PlayerInput::ButtonInGame>();
  if (!button || !button->isActive() || !engine::Group::isUsable(control)) return {};
  return middleOf(control);
}

// On a desktop, keys press the stick and the buttons like fingers. keyTouches() tells the engine where these are.
void HudControlsGui::onFrame() {
  const auto* stick = m_LocalInput->get<Game::PlayerMover>();
  const Vector2 rest = middleOf(*m_DummyControls);
  // Whether the stick ignores a touch that begins now.
  const bool ignoresTouches = !stick || !stick->enabled() || stick->denyControl || engine::Time::scale() == 0 ||
                              !m_GuiModule->isScreenStateMachineInIdleState() ||
                              (stick->isInTap && !stick->standsAt(rest));
  // When the stick stops ignoring touches, keys that are still held begin a new touch.
  const bool landsAnew = std::exchange(m_IgnoredTouches, ignoresTouches) && !ignoresTouches;
  const float reach = m_DummyControls->rect()->size().x * m_DummyControls->scale().x / 2;
  engine::Input::keyTouches() = {
      rest,
      reach,
      {pressedAt(*m_Ability), pressedAt(*m_Dash), pressedAt(*m_Gadget1), pressedAt(*m_Gadget2)},
      landsAnew};
}

void HudControlsGui::onDisabled() { engine::Input::keyTouches().reset(); }

}  // namespace QV::Gui
