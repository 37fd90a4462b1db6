#pragma once
// Signs that float over things in the world: bars, names, arrows. They lie on the canvas, below everything else of the
// interface, and follow their targets in each frame.

#include "engine/core/Tween.h"
#include "engine/interface/Group.h"
#include "framework/basics/ObjectPools.h"
#include "game/match/view/PlayerCamera.h"

namespace QV::Game {

// HudCameraElements lie below this object on the canvas. It hides and shows all of them together.
class HudCamera : public engine::Component {
 public:
  void HideHud(bool skipAnimation) { fade(0, skipAnimation); }
  void ShowHud(bool skipAnimation) { fade(1, skipAnimation); }
  FIELDS(m_CanvasGroup)

 private:
  static constexpr float HIDE_TIME = 0.25f;  // seconds
  void fade(float alpha, bool skipAnimation);
  engine::Ref<engine::Group> m_CanvasGroup;
  engine::Tween m_HideTween;
};

}  // namespace QV::Game

namespace QV::Graphic {

class HudCameraElement : public engine::Component, public Corvane::Core::IPooledObject {
 public:
  static constexpr bool NEEDS_RECT = true;
  void Construct(Game::HudCamera& hudCamera, Game::PlayerCamera& playerCamera);

  // The target is a place in the world; the offset is in units of the canvas.
  void InitializeHudElement(engine::Object& target, engine::Vector2 hudSpaceOffset, float scale);
  void stayAt(engine::Vector3 place);  // in place of a target
  virtual float GetWidth() const;
  engine::Vector3 place() const { return m_Place; }
  engine::Vector2 hudOffset;

  virtual void Free();
  void onLateFrame() override;

 protected:
  engine::Ref<engine::Object> m_TargetTransform;  // none: it stays at m_Place
  engine::Vector3 m_Place;
  engine::Ref<Game::HudCamera> m_HudCamera;
  engine::Ref<Game::PlayerCamera> m_GameCamera;
};

}  // namespace QV::Graphic
