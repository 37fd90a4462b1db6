#include "framework/gui/GUIAnimator.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Time.h"

namespace Corvane::Core {

using engine::Routine;

COMPONENT(GUIAnimator)
COMPONENT(GUIAnimatorProgress)
COMPONENT(GUIAnimatorFade)
COMPONENT(GUIAnimatorSimpleFade)
COMPONENT(GUIAnimatorScale)
COMPONENT(GUIAnimatorNone)

static float stepIn(float seconds) { return seconds > 0 ? engine::Time::unscaledDelta() / seconds : 1; }

void GUIAnimatorProgress::AnimateShow() {
  stopRoutines();
  if (m_SetGameObject) object().setActive(true);
  m_IsBusy = true;
  if (isActive()) start(ShowWorker());
  else InstantEndState(true);  // something above it is switched off
}

Routine GUIAnimatorProgress::ShowWorker() {
  setUsable(false);
  while (m_Progress < 1) {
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
  m_IsBusy = false;
  if (m_SetGameObject) object().setActive(false);
}

void GUIAnimatorProgress::InstantEndState(bool show) {
  stopRoutines();
  m_Progress = show;
  SetProgress(m_Progress);
  setUsable(show);
  m_IsBusy = false;
  if (m_SetGameObject) object().setActive(show);
}

void GUIAnimatorFade::onFilled() {
  if (!m_CanvasGroup) m_CanvasGroup = object().add<engine::Group>();
}

void GUIAnimatorScale::onFilled() {
  if (!m_Target) m_Target = object().rect();
}

void GUIAnimatorScale::AnimateShow() {
  SetProgress(m_Progress = 0);
  GUIAnimatorProgress::AnimateShow();
}

void GUIAnimatorScale::SetProgress(float progress) {
  m_Target->object().setLocalScale({progress, progress, 1});
  if (m_FadeTarget) m_FadeTarget->setAlpha(progress);
}

void GUIAnimatorNone::AnimateShow() {
  stopRoutines();
  m_IsBusy = true;
  object().setActive(true);
  start(DoRoutine(false));
}

void GUIAnimatorNone::AnimateHide() {
  stopRoutines();
  m_IsBusy = true;
  if (isActive()) start(DoRoutine(true));
  else InstantEndState(false);
}

Routine GUIAnimatorNone::DoRoutine(bool hide) {
  co_await engine::endOfFrame();
  m_IsBusy = false;
  if (hide) object().setActive(false);
}

void GUIAnimatorNone::InstantEndState(bool show) {
  stopRoutines();
  m_IsBusy = false;
  object().setActive(show);
}

}  // namespace Corvane::Core
