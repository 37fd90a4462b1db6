/*
 * Moves a window between hidden and shown by a progress that a routine changes frame by frame.
 * Showing switches the object on first, and hiding switches it off last. Each new call stops the
 * running routine but keeps the progress, so a change of direction causes no jump. The fade turns
 * the progress into the opacity of a group, and passes the same calls on to the animations of the
 * window's parts.
 */
#include "framework/gui/GUIAnimator.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Time.h"
#include "framework/gui/AnimationComponent.h"

namespace Corvane::Core {

using engine::Routine;

COMPONENT(GUIAnimator)
COMPONENT(GUIAnimatorProgress)
COMPONENT(GUIAnimatorFade)
COMPONENT(GUIAnimatorSimpleFade)

static float stepIn(float seconds) { return seconds > 0 ? engine::Time::unscaledDelta() / seconds : 1; }

void GUIAnimatorProgress::AnimateShow() {
  stopRoutines();
  switchObject(true);
  m_IsBusy = true;
  if (isActive()) start(ShowWorker());
  else InstantEndState(true);  // an object above it is switched off
}

Routine GUIAnimatorProgress::ShowWorker() {
  setUsable(false);
  while (m_Progress < 1) {
    // At 60 frames a second and 0.15 seconds, a step is about 0.11, so the window is there after 9
    // or 10 frames. With a time of 0 the step is 1, and a single pass is enough.
    m_Progress = std::min(1.0f, m_Progress + stepIn(m_InTime));
    SetProgress(m_Progress);
    co_await engine::nextFrame();
  }
  setUsable(true);
  m_IsBusy = false;
}

void GUIAnimatorProgress::AnimateHide() {
  stopRoutines();
  m_IsBusy = true;
  if (isActive()) start(HideWorker());
  else InstantEndState(false);
}

Routine GUIAnimatorProgress::HideWorker() {
  setUsable(false);
  while (m_Progress > 0) {
    m_Progress = std::max(0.0f, m_Progress - stepIn(m_OutTime));
    SetProgress(m_Progress);
    co_await engine::nextFrame();
  }
  // Without this, isBusy() would stay true for an object that m_SetGameObject leaves switched on.
  m_IsBusy = false;
  switchObject(false);
}

void GUIAnimatorProgress::InstantEndState(bool show) {
  stopRoutines();
  m_Progress = show;
  SetProgress(m_Progress);
  setUsable(show);
  m_IsBusy = false;
  switchObject(show);
}

void GUIAnimatorFade::onFilled() {
  if (!m_CanvasGroup) m_CanvasGroup = object().add<engine::Group>();
}

template <class Call> static void forParts(const engine::Object& window, Call call) {
  for (auto* part : window.all<QV::Gui::AnimationComponent>(engine::Search::ActiveOnly)) call(*part);
}

// A window that is switched on starts the animations of its parts by itself. A window that was still closing is on
// already, so they are started here.
void GUIAnimatorFade::AnimateShow() {
  // Must be read before the call below, which switches the object on.
  const bool isStillThere = isActive();
  GUIAnimatorProgress::AnimateShow();
  if (isStillThere) forParts(object(), [](auto& part) { part.Animate(); });
}

void GUIAnimatorFade::AnimateHide() {
  // The parts get the same time as the fade, so they are gone when the window is.
  forParts(object(), [this](auto& part) { part.Leave(m_OutTime); });
  GUIAnimatorProgress::AnimateHide();
}

void GUIAnimatorFade::InstantEndState(bool show) {
  GUIAnimatorProgress::InstantEndState(show);
  forParts(object(), [](auto& part) { part.ShowWithoutAnimation(); });
}

}  // namespace Corvane::Core
