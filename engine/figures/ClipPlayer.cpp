/*
 * Carries a time through one clip and poses the rig afresh from rest whenever that time changes.
 * play, setPart and onFrame all end in show, which collects the objects below on first use.
 */
#include "engine/figures/ClipPlayer.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Time.h"

namespace engine {

COMPONENT(ClipPlayer)

void ClipPlayer::play(std::string_view clip) {
  m_Known = Clip::get(clip);
  m_Clip = clip;
  m_Time = 0;
  m_IsPlaying = true;
  show();
}

void ClipPlayer::setPart(float part) {
  if (!m_Known) m_Known = Clip::get(m_Clip);
  m_Time = clamp01(part) * m_Known->length;
  show();
}

void ClipPlayer::show() {
  if (m_Rig.isEmpty()) m_Rig.take(object());
  m_Rig.rest();
  m_Rig.pose(*m_Known, m_Time);
  m_Rig.show(1);
}

void ClipPlayer::onStarted() {
  if (!m_Clip.empty() && !m_Known) play(m_Clip);
}

void ClipPlayer::onFrame() {
  if (!m_IsPlaying) return;
  m_Time += m_IsUnscaled ? Time::unscaledDelta() : Time::delta();
  // With a length of 0.6, a time of 0.65 goes on at 0.05, so the surplus isn't lost between
  // rounds.
  if (m_Known->loops) m_Time = std::fmod(m_Time, m_Known->length);
  else if (m_Time >= m_Known->length) {
    m_Time = m_Known->length;
    m_IsPlaying = false;
  }
  show();
}

}  // namespace engine
