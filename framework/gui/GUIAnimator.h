#pragma once
// How a window comes and goes. Without a word in its template it fades; `TrailsDialog dialog GUIAnimatorScale` makes it
// grow instead. All of them go on while the game is paused. What parts of it do meanwhile, AnimationComponent.h tells.

#include "engine/core/Event.h"
#include "engine/core/Task.h"
#include "engine/interface/Group.h"

namespace engine {
class ClipPlayer;
}

namespace Corvane::Core {

class GUIAnimator : public engine::Component {
 public:
  bool isBusy() const { return m_IsBusy && isActive(); }
  virtual void AnimateShow() = 0;  // goes on from what is seen
  virtual void AnimateHide() = 0;  // its end switches the object off
  virtual void InstantEndState(bool show) = 0;
  void EndShowAnimation() { InstantEndState(true); }
  void EndHideAnimation() { InstantEndState(false); }

 protected:
  bool m_IsBusy = false;
};

// What goes from 0, hidden, to 1, shown.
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
  bool m_SetInteractable = true;  // only while it is fully there

 private:
  engine::OptionalRef<engine::Group> m_CanvasGroup;  // one of its own, if there is none
};

// Tells before it switches its window off, while all of it is still there.
class GuiAnimatorFadeSpecial : public GUIAnimatorFade {
 public:
  engine::Event<> BeforeOnDisable;

 protected:
  void switchObject(bool on) override {
    if (!on) BeforeOnDisable();
    GUIAnimatorFade::switchObject(on);
  }
};

// Does nothing while somebody else decides what is seen of its window.
class GUIAnimatorFadeController : public GUIAnimatorFade {
 public:
  bool ignoreCalls = false;
  void AnimateShow() override {
    if (!ignoreCalls) GUIAnimatorFade::AnimateShow();
  }
  void AnimateHide() override {
    if (!ignoreCalls) GUIAnimatorFade::AnimateHide();
  }
  void InstantEndState(bool show) override {
    if (!ignoreCalls) GUIAnimatorFade::InstantEndState(show);
  }
  FIELDS(ignoreCalls)
};

// Fades, and nothing else changes.
class GUIAnimatorSimpleFade : public GUIAnimatorFade {
 public:
  GUIAnimatorSimpleFade() { m_SetGameObject = m_SetInteractable = false; }
};

class GUIAnimatorScale : public GUIAnimatorProgress {
 public:
  void AnimateShow() override;  // always from nothing
  void onFilled() override;
  FIELDS(m_Target, m_FadeTarget)

 protected:
  void SetProgress(float progress) override;

 private:
  engine::OptionalRef<engine::Rect> m_Target;
  engine::OptionalRef<engine::Group> m_FadeTarget;
};

// Plays a clip on the objects below it (Clip.h) for each way.
class GUIAnimatorEngineAnim : public GUIAnimator {
 public:
  void AnimateShow() override { play(true); }
  void AnimateHide() override { play(false); }
  void InstantEndState(bool show) override;
  void onFilled() override;
  FIELDS(m_ClipShow, m_ClipHide, m_SetGameObject)

 private:
  void play(bool show);
  engine::Routine end(bool show);
  std::string m_ClipShow, m_ClipHide;
  bool m_SetGameObject = true;  // switches its object on and off
  engine::Ref<engine::ClipPlayer> m_Anim;
};

// Is there, and gone, within a frame.
class GUIAnimatorNone : public GUIAnimator {
 public:
  void AnimateShow() override;
  void AnimateHide() override;
  void InstantEndState(bool show) override;

 private:
  engine::Routine DoRoutine(bool hide);
};

}  // namespace Corvane::Core
