#include "game/gui/hud/parts/GadgetButtonGui.h"

#include "engine/core/ComponentClass.h"
#include "framework/presets/ColorPreset.h"
#include "game/match/hub/Units.h"
#include "simulation/model/RuntimeConfig.h"

namespace QV::Gui {

using namespace engine;

COMPONENT(GadgetButtonGui)

static constexpr float BUTTON_DROP_GADGET_TIME = 0.9f;  // seconds
// after this part of BUTTON_DROP_GADGET_TIME the indicator is shown, so a short tap doesn't show it
static constexpr float BUTTON_HOLD_THROW_INDICATOR_SHOW_TIME = 0.1f;

void GadgetButtonGui::OnUpdateGame(const Game::MatchView& match) {
  if (forceDeny && !object().isSwitchedOn()) return;
  const auto* hero = match.get<PlayerAbilityManager>();
  object().setActive(hero);
  if (!hero) return;
  m_IsLocal = match.isLocal;
  const auto [gadget, quality] = hero->takenGadgets[size_t(m_GadgetIndex)];
  if (m_LoadedGadget != gadget) load(gadget);
  const bool isEmpty = gadget == GadgetType::NOABILITY;
  const Fixed cooldown = isEmpty ? Fixed() : hero->gadgetTimers[size_t(gadget)];
  const float charge = clamp01(Game::partOf(cooldown, match.frame.Config().commonAbilityCooldown));
  m_Ground->object().setActive(!isEmpty);  // without a gadget, only the button's thin ring is left
  m_ChargingProgress->setAmount(charge);
  m_ChargingProgress->object().setActive(charge > 0);
  m_GadgetBackground->object().setActive(!isEmpty && cooldown <= 0);
  m_Active = match.isLocal && !isEmpty && cooldown <= 0;
  SetQuality(isEmpty ? 0 : quality);
}

void GadgetButtonGui::load(GadgetType gadget) {
  m_LoadedGadget = gadget;
  m_Button->HardResetButton();  // a finger that is still on the button was meant for the former gadget
  m_Icon->object().setActive(gadget != GadgetType::NOABILITY);
  if (gadget == GadgetType::NOABILITY) return;
  m_Icon->setSprite("gadget-" + std::string(nameOf(gadget)));
  Animate();
}

// The button shows quality 2 by one dot, quality 3 by two.
void GadgetButtonGui::SetQuality(int quality) {
  if (std::exchange(m_LastQuality, quality) == quality) return;
  const auto& preset = Graphic::ColorPreset::get();
  const auto& colors = preset.itemQualityColors;
  const Color color =
      quality < 2 || colors.empty() ? preset.gadgetBaseColor : colors[std::min(size_t(quality) - 1, colors.size() - 1)];
  m_GadgetBackground->setColor(color.withAlpha(m_GadgetBackground->color().a));
  m_Glow->setColor(color.withAlpha(m_Glow->color().a));
  for (size_t i = 0; i < m_QualityIndicators.size(); i++) {
    m_QualityIndicators[i]->object().setActive(quality >= int(i) + 2);
    m_QualityIndicators[i]->setColor(color);
  }
}

void GadgetButtonGui::Animate() {
  m_TweenManager.CompleteTweens(false);
  m_AnimationPickup->setAlpha(0.25f);
  m_AnimationPickup->object().setLocalScale(Vector3::one());
  m_TweenManager.Add(
      Sequence(this).append(fadeTo(*m_AnimationPickup, 0.6f, 0.15f)).append(fadeTo(*m_AnimationPickup, 0, 0.6f)));
  m_TweenManager.Add(scaleTo(m_AnimationPickup->object(), 3.75f, 0.75f).ease(Ease::OutCubic));
}

void GadgetButtonGui::onFrame() {
  const bool canThrow = m_IsLocal && !denyThrow && m_LoadedGadget != GadgetType::NOABILITY;
  const float held = canThrow ? m_Button->holdTime() / BUTTON_DROP_GADGET_TIME : 0;
  m_ThrowIndicator->object().setActive(held > BUTTON_HOLD_THROW_INDICATOR_SHOW_TIME);
  m_ThrowIndicator->setAmount(held);
  if (held < 1) return;
  m_LocalInput->SendAbilityCommand(m_GadgetIndex, false);
  m_Button->HardResetButton();  // so that lifting the finger doesn't count as a tap
  play(m_ThrowSound);
}

void GadgetButtonGui::onDisabled() {
  AbilityButtonGui::onDisabled();
  m_TweenManager.CompleteTweens(false);
}

}  // namespace QV::Gui
