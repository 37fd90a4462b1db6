#include "engine/sound/AudioSource.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Time.h"
#include "engine/sound/Mixer.h"

namespace engine {

COMPONENT(AudioSource)
COMPONENT(AudioListener)

namespace {
std::vector<AudioSource*> s_Sources;
std::vector<AudioListener*> s_Listeners;
uint64_t s_Voices = 0;

// What happens beside the listener is loud; a fight at the edge of the screen, 12 units away, has two thirds of that.
constexpr float LOUDEST_WITHIN = 3, HEARD_WITHIN = 55;  // units
// A sound straight from one side, at least SIDEWAYS units away, is softer by WIDTH in the other ear.
constexpr float SIDEWAYS = 12, WIDTH = 0.7f;
constexpr float STANDS_OUT_WITHIN = 1.5f;             // units: sounds this near to the listener are never turned down
constexpr float HUSHED_FOR = 0.4f, HUSHED_TO = 0.4f;  // seconds that other sounds are turned down; their volume then
constexpr float HUSHES_BY = 12, RISES_BY = 2;         // how fast their volume falls and rises again, per second
// Each shot, hit or step in the world sounds a little different. The voice's number decides how: a number taken from
// Random would change those that other code gets.
float rateOf(uint64_t voice) {
  constexpr float MOST = 0.05f;  // almost a semitone
  const uint32_t mixed = uint32_t(voice) * 2654435761u;
  return 1 + MOST * (float(mixed >> 16) / 32768 - 1);
}
}  // namespace

bool AudioSource::isPlaying() const { return !isHeldBack() && (m_IsClipOn || !m_OneShots.empty()); }

void AudioSource::play() {
  if (!std::exchange(m_IsPaused, false)) {
    if (m_IsClipOn) m_Time = 0;
    m_Voice = ++s_Voices;
  }
  m_IsClipOn = clip != nullptr;
  m_Begun = Time::frame();
}

void AudioSource::stop() {
  m_IsClipOn = m_IsPaused = false;
  m_Time = 0;
  m_OneShots.clear();
}

void AudioSource::pause() { m_IsPaused = m_IsClipOn || !m_OneShots.empty(); }

void AudioSource::playOneShot(std::shared_ptr<const AudioClip> shot, float scale) {
  if (shot) m_OneShots.push_back({std::move(shot), scale, 0, ++s_Voices, Time::frame()});
}

void AudioSource::setTime(float time) {
  m_Time = time;
  m_Voice = ++s_Voices;
}

void AudioSource::onEnabled() { s_Sources.push_back(this); }

void AudioSource::onDisabled() {
  stop();
  std::erase(s_Sources, this);
}

void AudioSource::onFrame() {
  if (!isPlaying()) return;
  // What began in this frame hasn't played yet: the time that has passed, which may be long, lies before the frame.
  const auto passedSince = [](int64_t begun) { return begun == Time::frame() ? 0 : Time::unscaledDelta(); };
  for (OneShot& shot : m_OneShots) shot.time += passedSince(shot.begun);
  std::erase_if(m_OneShots, [](const OneShot& shot) { return shot.time >= shot.clip->length; });
  if (!m_IsClipOn) return;
  m_Time += passedSince(m_Begun);
  if (clip && m_Time < clip->length) return;
  m_IsClipOn = loop && clip && clip->length > 0;
  m_Time = m_IsClipOn ? std::fmod(m_Time, clip->length) : 0;
}

void AudioSource::addVoices(std::vector<Voice>& to) const {
  if (mute || !isPlaying()) return;
  if (spatialBlend > 0 && s_Listeners.empty()) return;  // no listener, such as after the player has left a match
  float loud = volume, side = 0;
  if (spatialBlend > 0) {
    const Object& ear = s_Listeners.back()->object();
    Vector3 way = object().position() - ear.position();
    float away = way.length(), share = clamp01((HEARD_WITHIN - away) / (HEARD_WITHIN - LOUDEST_WITHIN));
    loud *= mix(1, share * share * (away < STANDS_OUT_WITHIN ? 1 : AudioListener::s_Elsewhere), spatialBlend);
    side = dot(way, ear.rotation() * Vector3::right()) / std::max(away, SIDEWAYS) * WIDTH * spatialBlend;
  }
  float left = loud * std::min(1 - side, 1.f), right = loud * std::min(1 + side, 1.f);
  if (m_IsClipOn) to.push_back({m_Voice, clip, left, right, m_Time, loop});
  for (const OneShot& shot : m_OneShots)
    to.push_back({shot.voice, shot.clip, left * shot.scale, right * shot.scale, shot.time, false,
                  spatialBlend > 0 ? rateOf(shot.voice) : 1});
}

std::vector<Voice> AudioSource::heard() {
  std::vector<Voice> voices;
  for (const AudioSource* source : s_Sources) source->addVoices(voices);
  return voices;
}

void AudioListener::onEnabled() { s_Listeners.push_back(this); }
void AudioListener::onDisabled() {
  const bool wasHearing = s_Listeners.back() == this;
  std::erase(s_Listeners, this);
  if (!wasHearing) return;
  s_HushSeconds = 0;
  s_Elsewhere = 1;
}

void AudioListener::standOut() { s_HushSeconds = HUSHED_FOR; }

void AudioListener::onFrame() {
  if (s_Listeners.back() != this) return;
  const float seconds = Time::unscaledDelta();
  s_Elsewhere = s_HushSeconds > 0 ? std::max(s_Elsewhere - HUSHES_BY * seconds, HUSHED_TO)
                                  : std::min(s_Elsewhere + RISES_BY * seconds, 1.f);
  s_HushSeconds = std::max(s_HushSeconds - seconds, 0.f);
}

}  // namespace engine
