#pragma once
// How a part of a window appears together with its window, and disappears while the window closes:
//
//   Continue button "ID_Continue" bottom=0,60 + FlyAndFadeAnimation flyFromPosition=0,-200 showDelay=0.3
//
// The animation runs while the game is paused, too, and leaves its object as it found it. To start it from code, write
// animateOnEnable=no in the template, then call Prepare() and Animate().
// A layout places its own children anew in every frame, so none of them can fly or slide: put such a part into a child
// of the layout.

#include "engine/core/Tween.h"

namespace QV::Gui {

class AnimationComponent : public engine::Component {
 public:
  void Prepare();               // hides the part until it appears
  void Animate();               // makes the part appear
  void ShowWithoutAnimation();  // the part is in its place at once
  void Leave(float seconds);    // makes the part disappear; if it is only half shown, in half the time

  void onEnabled() override;
  void onDisabled() override { ShowWithoutAnimation(); }
  FIELDS(m_AnimateOnEnable, m_ShowDelay, m_Duration, m_Ease, m_Overshoot, m_Curve)

 protected:
  virtual void remember() {}          // notes how the part looks when it is fully shown
  virtual void show(float part) = 0;  // 0: hidden, 1: in its place; some eases go below 0 or above 1 in between
  virtual float duration() const { return m_Duration; }
  float m_ShowDelay = 0, m_Duration = 0.25f;
  engine::Ease m_Ease = engine::Ease::OutQuad;
  float m_Overshoot = 1.7f;

 private:
  void set(float part) { show(m_Part = part); }
  engine::Curve m_Curve;  // if it is set, it is used instead of m_Ease
  bool m_AnimateOnEnable = true;
  float m_Part = 1;
  engine::Tween m_Tween;
};

}  // namespace QV::Gui
