/*
 * Starts and stops a sound on an audio source that is made when first needed.
 */
#include "game/match/view/SoundLoop.h"

#include "engine/core/ComponentClass.h"

namespace QV::Game {

COMPONENT(SoundLoop)

void SoundLoop::setOn(bool isOn) {
  // A repeated setOn(true) ends here, so it doesn't restart the sound.
  if (!m_SoundsManager || std::exchange(m_IsOn, isOn) == isOn) return;
  if (!m_Source) m_Source = &object().add<engine::AudioSource>();
  if (isOn) m_SoundsManager->PlayEffect(m_Source.get(), m_Sound.get(), SoundLayers::INGAME_ELEMENT_LAYER, true);
  else m_Source->stop();
}

}  // namespace QV::Game
