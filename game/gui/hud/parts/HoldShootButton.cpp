#include "game/gui/hud/parts/HoldShootButton.h"

#include "engine/core/ComponentClass.h"
#include "framework/presets/ColorPreset.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/WeaponComponents.h"

namespace QV::Gui {

COMPONENT(HoldShootButton)

static constexpr float CALM = 0.96f, EXCITED = 1.16f;  // the button's scale without and with a target

void HoldShootButton::Construct(Game::SimGuiUpdater& updater) {
  updater.Register(*this, &HoldShootButton::OnUpdateGame);
}

void HoldShootButton::onCreated() {
  m_Button->ButtonPressed.add(this, [this] {
    SetState(true);
    m_LocalInput->StartShoot();
  });
  m_Button->ButtonLeft.add(this, [this] {
    SetState(false);
    m_LocalInput->EndShoot();
  });
  light(0);
  AnimateHasTargetVisuals(false);
  m_VisualsScaleTween.complete();
}

void HoldShootButton::onDisabled() { m_VisualsScaleTween.kill(); }

void HoldShootButton::OnUpdateGame(const Game::MatchView& match) {
  const auto* hero = match.get<LiveData>();
  const auto* aim = match.get<AimData>();
  const bool hasTarget = hero && hero->hp > 0 && aim && match.frame.exists(aim->aimed);  // a dead hero keeps his aim
  if (std::exchange(m_HasTarget, hasTarget) != hasTarget) AnimateHasTargetVisuals(hasTarget);
}

void HoldShootButton::SetState(bool holding) {
  m_GoingOut.kill();
  if (holding) return light(1);
  constexpr float GOING_OUT = 0.4f;  // seconds: if it went out at once, it would flash under quick taps
  m_GoingOut = tweenValue(
      this, [this] { return m_Light; }, [this](float part) { light(part); }, 0.f, GOING_OUT);
  m_GoingOut.ease(engine::Ease::Linear).unscaled();
}

void HoldShootButton::light(float part) {
  const auto& colors = Graphic::ColorPreset::get();
  m_Light = part;
  m_Background->setColor(mix(colors.white, colors.shootButtonHold, part).withAlpha(m_Background->color().a));
  m_Foreground->setAlpha(engine::mix(0.2f, 0.5f, part));
}

void HoldShootButton::AnimateHasTargetVisuals(bool hasTarget) {
  m_VisualsScaleTween.kill();
  m_AimIcon->object().setActive(hasTarget);
  m_Background->setAlpha(hasTarget ? 0.2f : 0);
  m_BulletIcon->setAlpha(hasTarget ? 1 : 0.65f);
  m_Visuals->setLocalScale(engine::Vector3::one() * (hasTarget ? CALM : EXCITED));
  m_VisualsScaleTween = scaleTo(*m_Visuals, hasTarget ? EXCITED : CALM, 0.15f);
}

}  // namespace QV::Gui
