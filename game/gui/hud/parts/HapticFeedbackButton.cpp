#include "game/gui/hud/parts/HapticFeedbackButton.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Device.h"
#include "game/flow/player/SettingsManager.h"
#include "game/gui/hud/parts/AbilityButtonGui.h"

namespace QV::Gui {

COMPONENT(HapticFeedbackButton)

// A button for abilities vibrates only when it has used something, any other one with each click.
void HapticFeedbackButton::onCreated() {
  if (auto* ability = get<AbilityButtonGui>()) ability->AbilityDone.add(this, [this] { DoVibration(); });
  else get<Corvane::Core::PlayerInput::ButtonInGame>()->Clicked.add(this, [this](float) { DoVibration(); });
}

void HapticFeedbackButton::DoVibration() const {
  if (TemporaryDisabledHaptics || (m_SettingsManager && !m_SettingsManager->allowedIngameVibrations())) return;
  using enum engine::Device::Vibration;
  engine::Device::get().vibrate(m_Strong ? Strong : Light);
}

}  // namespace QV::Gui
