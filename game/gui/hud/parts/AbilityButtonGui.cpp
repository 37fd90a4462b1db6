/*
 * Sends an ability command when the button is tapped briefly, then plays the sound, runs the
 * subclass hook and raises the event. Subclasses set m_Active in their updates.
 */
#include "game/gui/hud/parts/AbilityButtonGui.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Tween.h"

namespace QV::Gui {

COMPONENT(AbilityButtonGui)

// Seconds. A longer press does nothing, as the player has changed his mind.
static constexpr float BUTTON_USE_ABILITY_TIME_MAX = 0.3f;

void AbilityButtonGui::Construct(Game::SimGuiUpdater& updater) {
  updater.Register(*this, &AbilityButtonGui::OnUpdateGame, 0, Game::Hears::Always);
}

void AbilityButtonGui::onCreated() {
  m_Button->Clicked.add(this, [this](float holdTime) { OnClick(holdTime); });
}

void AbilityButtonGui::onDisabled() {
  // A tap after the next showing does nothing until a subclass sets this again.
  m_Active = false;
  m_Button->HardResetButton();
}

void AbilityButtonGui::OnClick(float holdTime) {
  // A hold of exactly 0.3 s is already too long.
  if (holdTime >= BUTTON_USE_ABILITY_TIME_MAX || forceDeny || !m_Active) return;
  m_LocalInput->SendAbilityCommand(abilityIndex(), true);
  play(m_UseSound);
  OnDoAbility();
  AbilityDone();
}

void AbilityButtonGui::play(const Corvane::Core::SoundEntryBase* sound) const {
  if (m_SoundsManager) m_SoundsManager->PlayMenuSound(sound, false, SoundLayers::GUI_INFO_LAYER);
}

}  // namespace QV::Gui
