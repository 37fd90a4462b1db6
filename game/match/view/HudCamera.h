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
  NEEDS(m_Camera)
  void HideHud(bool skipAnimation) { fade(0, skipAnimation); }
  void ShowHud(bool skipAnimation) { fade(1, skipAnimation); }
  // What the hero whom the camera shows takes of the canvas: from his feet to his head, and from shoulder to shoulder.
  // Empty: it shows nobody.
  const engine::Area& hero() const { return m_Hero; }
  void onLateFrame() override;
  FIELDS(m_CanvasGroup)

 private:
  static constexpr float HIDE_TIME = 0.25f;  // seconds
  void fade(float alpha, bool skipAnimation);
  engine::Ref<PlayerCamera> m_Camera;
  engine::Area m_Hero;
  engine::Ref<engine::Group> m_CanvasGroup;
  engine::Tween m_HideTween;
};

}  // namespace QV::Game

namespace QV::Graphic {

class HudCameraElement : public engine::Component, public engine::Veil, public Corvane::Core::IPooledObject {
 public:
  static constexpr bool NEEDS_RECT = true;
  void Construct(Game::HudCamera& hudCamera, Game::PlayerCamera& playerCamera);

  // The target is a place in the world; the offset is in units of the canvas.
  void InitializeHudElement(engine::Object& target, engine::Vector2 hudSpaceOffset, float scale);
  void stayAt(engine::Vector3 place);  // in place of a target
  virtual float GetWidth() const;
  virtual float clearest() const { return 0.3f; }  // its opacity while it lies over the hero whom the camera shows
  engine::Vector3 place() const { return m_Place; }
  engine::Vector2 hudOffset;
  // Whether it would lie over the hero whom the camera shows, with this middle and size on the canvas.
  bool coversHero(engine::Vector2 middle, engine::Vector2 size) const;
  bool givesWay = false;  // it turns see-through while it lies over that hero
  float opacity() const override { return m_Opacity; }

  virtual void Free();
  void onLateFrame() override;

 protected:
  engine::Ref<engine::Object> m_TargetTransform;  // none: it stays at m_Place
  engine::Vector3 m_Place;
  engine::Ref<Game::HudCamera> m_HudCamera;
  engine::Ref<Game::PlayerCamera> m_GameCamera;

 private:
  void giveWay();
  double m_ClearUntil = 0;
  float m_Opacity = 1;
};

}  // namespace QV::Graphic
