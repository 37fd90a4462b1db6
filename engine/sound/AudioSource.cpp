#include "engine/sound/AudioSource.h"

#include <cmath>

#include "engine/core/ComponentClass.h"
#include "engine/core/Content.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"

namespace engine {

COMPONENT(AudioSource)

// A file consists of chunks: a name of four letters, a size, and so many bytes.
std::shared_ptr<AudioClip> AudioClip::load(const std::string& file) {
  std::string bytes = Content::read(file).value_or("");
  auto number = [&](size_t at) {
    uint32_t value = 0;
    if (at + 4 <= bytes.size()) std::memcpy(&value, &bytes[at], 4);
    return value;
  };
  uint32_t bytesPerSecond = 0;
  for (size_t at = 12; bytes.starts_with("RIFF") && at + 8 <= bytes.size(); at += 8 + size_t(number(at + 4))) {
    if (bytes.compare(at, 4, "fmt ") == 0) bytesPerSecond = number(at + 16);
    if (bytes.compare(at, 4, "data") == 0 && bytesPerSecond > 0)
      return std::make_shared<AudioClip>(AudioClip{file, float(number(at + 4)) / float(bytesPerSecond)});
  }
  logError(file + " is no sound");
  return nullptr;
}

void read(const Value& from, std::shared_ptr<const AudioClip>& to) {
  to = Content::get<AudioClip>(from.text);
  if (!to) logWarning("there is no sound " + from.text);
}

bool AudioSource::isPlaying() const { return !isHeldBack() && (m_IsClipOn || !m_OneShots.empty()); }

void AudioSource::play() {
  if (!std::exchange(m_IsPaused, false) && m_IsClipOn) m_Time = 0;
  m_IsClipOn = clip != nullptr;
}

void AudioSource::stop() {
  m_IsClipOn = m_IsPaused = false;
  m_Time = 0;
  m_OneShots.clear();
}

void AudioSource::pause() { m_IsPaused = m_IsClipOn || !m_OneShots.empty(); }

void AudioSource::playOneShot(std::shared_ptr<const AudioClip> shot, float scale) {
  if (shot) m_OneShots.push_back({std::move(shot), scale, 0});
}

void AudioSource::onFrame() {
  if (!isPlaying()) return;
  float passed = Time::unscaledDelta();
  for (OneShot& shot : m_OneShots) shot.time += passed;
  std::erase_if(m_OneShots, [](const OneShot& shot) { return shot.time >= shot.clip->length; });
  if (!m_IsClipOn) return;
  m_Time += passed;
  if (clip && m_Time < clip->length) return;
  m_IsClipOn = loop && clip && clip->length > 0;
  m_Time = m_IsClipOn ? std::fmod(m_Time, clip->length) : 0;
}

}  // namespace engine
