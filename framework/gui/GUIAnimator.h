#pragma once
// How a window appears and disappears: it fades, unless its template says otherwise. Animators go on while the game is
// paused. AnimationComponent.h has the animations of a window's parts.

#include "engine/core/Task.h"
#include "engine/interface/Group.h"

namespace Corvane::Core {

class GUIAnimator : public engine::Component {
 public:
  bool isBusy() const { return m_IsBusy && isActive(); }
  virtual void AnimateShow() = 0;  // if the window is half hidden, it goes on from there
  virtual void AnimateHide() = 0;  // switches the object off at the end
  virtual void InstantEndState(bool show) = 0;
  void EndShowAnimation() { InstantEndState(true); }
  void EndHideAnimation() { InstantEndState(false); }

 protected:
  bool m_IsBusy = false;
};

// An animation whose progress goes from 0 (hidden) to 1 (shown).
class GUIAnimatorProgress : public GUIAnimator {
 public:
  void AnimateShow() override;
  void AnimateHide() override;
  void InstantEndState(bool show) override;
  FIELDS(m_SetGameObject, m_InTime, m_OutTime)

 protected:
  virtual void SetProgress(float progress) = 0;
  virtual void setUsable(bool) {}
  virtual void switchObject(bool on) {
    if (m_SetGameObject) object().setActive(on);
  }
  bool m_SetGameObject = true;
  float m_Progress = 0;
  float m_InTime = 0.15f, m_OutTime = 0.15f;  // in seconds; 0: within one frame

 private:
  engine::Routine ShowWorker();
  engine::Routine HideWorker();
};

class GUIAnimatorFade : public GUIAnimatorProgress {
 public:
  void AnimateShow() override;
  void AnimateHide() override;
  void InstantEndState(bool show) override;
  void onFilled() override;
  FIELDS(m_CanvasGroup, m_SetInteractable)

 protected:
  void SetProgress(float progress) override { m_CanvasGroup->setAlpha(progress); }
  void setUsable(bool isUsable) override {
    if (m_SetInteractable) m_CanvasGroup->setInteractable(isUsable);
  }
  bool m_SetInteractable = true;  // true: the object can be pressed only while it is fully shown

 private:
  engine::OptionalRef<engine::Group> m_CanvasGroup;  // if the template names none, one is added to the object
};

// Only fades the object, which stays switched on and can still be pressed.
class GUIAnimatorSimpleFade : public GUIAnimatorFade {
 public:
  GUIAnimatorSimpleFade() { m_SetGameObject = m_SetInteractable = false; }
};

}  // namespace Corvane::Core
