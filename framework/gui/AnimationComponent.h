#pragma once
// How a part of a window comes when it begins to be seen, and goes while its window closes:
//
//   Continue button "ID_Continue" bottom=0,60 + FlyAndFadeAnimation flyFromPosition=0,-200 showDelay=0.3
//
// It goes on while the game is paused, and leaves its object as it found it. Whoever wants to start it himself says
// animateOnEnable=no in the template, then Prepare() and Animate(). Layouts place their children anew in every frame:
// what flies or slides belongs inside of such a child.

#include "engine/core/Tween.h"

namespace QV::Gui {

class AnimationComponent : public engine::Component {
 public:
  void Prepare();               // it isn't there yet
  void Animate();               // it comes
  void ShowWithoutAnimation();  // it is there
  void Leave(float seconds);    // it goes; what hadn't come far is gone sooner

  void onEnabled() override;
  void onDisabled() override { ShowWithoutAnimation(); }
  FIELDS(m_AnimateOnEnable, m_ShowDelay, m_Duration, m_Ease, m_Overshoot, m_Curve)

 protected:
  virtual void remember() {}          // what it looks like when it is there
  virtual void show(float part) = 0;  // from 0, not there, to 1; on the way some eases go beyond both
  virtual float duration() const { return m_Duration; }
  float m_ShowDelay = 0, m_Duration = 0.25f;
  engine::Ease m_Ease = engine::Ease::OutQuad;
  float m_Overshoot = 1.7f;

 private:
  void set(float part) { show(m_Part = part); }
  engine::Curve m_Curve;  // in place of the ease
  bool m_AnimateOnEnable = true;
  float m_Part = 1;
  engine::Tween m_Tween;
};

}  // namespace QV::Gui
