#include "framework/gui/GUIAnimator.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Time.h"
#include "engine/figures/ClipPlayer.h"
#include "framework/gui/AnimationComponent.h"

namespace Corvane::Core {

using engine::Routine;

COMPONENT(GUIAnimator)
COMPONENT(GUIAnimatorProgress)
COMPONENT(GUIAnimatorFade)
COMPONENT(GuiAnimatorFadeSpecial)
COMPONENT(GUIAnimatorFadeController)
COMPONENT(GUIAnimatorSimpleFade)
COMPONENT(GUIAnimatorScale)
COMPONENT(GUIAnimatorEngineAnim)
COMPONENT(GUIAnimatorNone)

static float stepIn(float seconds) { return seconds > 0 ? engine::Time::unscaledDelta() / seconds : 1; }

void GUIAnimatorProgress::AnimateShow() {
  stopRoutines();
  switchObject(true);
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

// Parts come by themselves when they begin to be seen.
void GUIAnimatorFade::AnimateShow() {
  const bool isStillThere = isActive();
  GUIAnimatorProgress::AnimateShow();
  if (isStillThere) forParts(object(), [](auto& part) { part.Animate(); });
}

void GUIAnimatorFade::AnimateHide() {
  forParts(object(), [this](auto& part) { part.Leave(m_OutTime); });
  GUIAnimatorProgress::AnimateHide();
}

void GUIAnimatorFade::InstantEndState(bool show) {
  GUIAnimatorProgress::InstantEndState(show);
  forParts(object(), [](auto& part) { part.ShowWithoutAnimation(); });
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

// ---- Clips

void GUIAnimatorEngineAnim::onFilled() {
  m_Anim = get<engine::ClipPlayer>();
  if (!m_Anim) m_Anim = object().add<engine::ClipPlayer>();  // a copy has its own already
  m_Anim->setUnscaled(true);
}

void GUIAnimatorEngineAnim::play(bool show) {
  stopRoutines();
  if (show && m_SetGameObject) object().setActive(true);
  if (!isActive()) return InstantEndState(show);
  m_IsBusy = true;
  m_Anim->play(show ? m_ClipShow : m_ClipHide);
  start(end(show));
}

Routine GUIAnimatorEngineAnim::end(bool show) {
  while (m_Anim->isPlaying()) co_await engine::nextFrame();
  InstantEndState(show);
}

void GUIAnimatorEngineAnim::InstantEndState(bool show) {
  stopRoutines();
  m_Anim->play(show ? m_ClipShow : m_ClipHide);
  m_Anim->setPart(1);
  m_Anim->stop();
  m_IsBusy = false;
  if (m_SetGameObject) object().setActive(show);
}

// ---- None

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
