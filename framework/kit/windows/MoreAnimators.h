#pragma once
// More animators for windows, beside those in GUIAnimator.h. In a template, `TrailsDialog dialog GUIAnimatorScale`
// makes the window grow.

#include "engine/core/Event.h"
#include "framework/gui/GUIAnimator.h"

namespace engine {
class ClipPlayer;
}

namespace Corvane::Core {

// Raises an event before it switches its window off, while all of it is still there.
class GuiAnimatorFadeSpecial : public GUIAnimatorFade {
 public:
  engine::Event<> BeforeOnDisable;

 protected:
  void switchObject(bool on) override {
    if (!on) BeforeOnDisable();
    GUIAnimatorFade::switchObject(on);
  }
};

// Does nothing while ignoreCalls is set: then something else decides what is seen of its window.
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

class GUIAnimatorScale : public GUIAnimatorProgress {
 public:
  void AnimateShow() override;  // always begins at size zero
  void onFilled() override;
  FIELDS(m_Target, m_FadeTarget)

 protected:
  void SetProgress(float progress) override;

 private:
  engine::OptionalRef<engine::Rect> m_Target;
  engine::OptionalRef<engine::Group> m_FadeTarget;
};

// Plays a clip (Clip.h) on the objects below it when the window appears, and another one when it disappears.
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

// Shows or hides its window within a frame.
class GUIAnimatorNone : public GUIAnimator {
 public:
  void AnimateShow() override;
  void AnimateHide() override;
  void InstantEndState(bool show) override;

 private:
  engine::Routine DoRoutine(bool hide);
};

}  // namespace Corvane::Core
