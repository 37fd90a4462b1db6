#pragma once
#include "engine/core/Tween.h"
#include "engine/interface/Image.h"
#include "framework/device/PlayerInput.h"
#include "game/match/hub/SimGuiUpdater.h"
#include "game/match/input/LocalInput.h"

namespace QV::Gui {

// The hero shoots as long as a thumb lies on this button; the simulation chooses the target.
class HoldShootButton : public engine::Component {
 public:
  NEEDS(m_LocalInput)
  void Construct(Game::SimGuiUpdater& updater);
  void onCreated() override;
  void onDisabled() override;
  void OnUpdateGame(const Game::MatchView& match);

  void setDenyControl(bool deny) { m_Button->object().setActive(!deny); }
  FIELDS(m_Button, m_Visuals, m_Background, m_Foreground, m_AimIcon, m_BulletIcon)

 private:
  void SetState(bool holding);
  void light(float part);  // 1: as while a thumb holds it
  void AnimateHasTargetVisuals(bool hasTarget);

  engine::Ref<Game::LocalInput> m_LocalInput;
  engine::Ref<Corvane::Core::PlayerInput::ButtonInGame> m_Button;
  engine::Ref<engine::Object> m_Visuals;
  engine::Ref<engine::Image> m_Background, m_Foreground, m_AimIcon, m_BulletIcon;
  engine::Tween m_VisualsScaleTween, m_GoingOut;
  float m_Light = 0;
  bool m_HasTarget = false;
};

}  // namespace QV::Gui
