/*
 * Makes windows appear and disappear by growing, by playing a clip, or without any animation. The
 * clip variant and the plain one first stop a routine that is still running, so a show can cut off
 * a hide and the other way round. They then set m_IsBusy, and the routine they start clears it at
 * its end; InstantEndState reaches the final state at once and clears it, too.
 */
#include "framework/kit/windows/MoreAnimators.h"

#include "engine/core/ComponentClass.h"
#include "engine/figures/ClipPlayer.h"

namespace Corvane::Core {

using engine::Routine;

COMPONENT(GuiAnimatorFadeSpecial)
COMPONENT(GUIAnimatorFadeController)
COMPONENT(GUIAnimatorScale)
COMPONENT(GUIAnimatorEngineAnim)
COMPONENT(GUIAnimatorNone)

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
  if (!m_Anim) m_Anim = object().add<engine::ClipPlayer>();  // a copied object has one already
  m_Anim->setUnscaled(true);
}

void GUIAnimatorEngineAnim::play(bool show) {
  stopRoutines();
  if (show && m_SetGameObject) object().setActive(true);
  // Asked after setActive, as the object may still be inactive, for instance when m_SetGameObject
  // is false. Then no routine is started and the end state is set directly.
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
  // The clip is started only to be moved: setPart(1) takes it to its end, and stop keeps it there.
  m_Anim->play(show ? m_ClipShow : m_ClipHide);
  m_Anim->setPart(1);
  m_Anim->stop();
  m_IsBusy = false;
  if (m_SetGameObject) object().setActive(show);
}

// ---- No animation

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

// The flag stays set until the end of the frame, so a caller still finds the animator busy right
// after the call.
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
