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
  SetState(false);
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
  const auto& colors = Graphic::ColorPreset::get();
  m_Background->setColor((holding ? colors.shootButtonHold : colors.white).withAlpha(m_Background->color().a));
  m_Foreground->setAlpha(holding ? 0.5f : 0.2f);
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
