#include "engine/sound/Mixer.h"

#include <unordered_set>

#include "engine/core/Vector.h"

namespace engine {

static constexpr float FADE = 1.f / 160;   // change of volume for each sample: from silence to full volume takes 5 ms
static constexpr float JUST_BEGUN = 0.1f;  // seconds
static constexpr float TOO_SOFT = 0.003f;

// Equal voices would add up to a bang, or to a wall of noise: the oldest goes on for all, as loud as the loudest.
static std::vector<Voice> merged(std::vector<Voice> voices) {
  std::ranges::sort(voices, {}, &Voice::id);
  std::vector<Voice> apart;
  for (Voice& voice : voices) {
    const auto equal = std::ranges::find_if(apart, [&](const Voice& other) {
      return other.clip == voice.clip && other.isLooped == voice.isLooped &&
             (voice.isLooped || other.time == voice.time);
    });
    if (equal == apart.end()) {
      apart.push_back(std::move(voice));
      continue;
    }
    equal->left = std::max(equal->left, voice.left);
    equal->right = std::max(equal->right, voice.right);
  }
  return apart;
}

// Of equal loops only one is heard. When it ends, another goes on from the same point of the sound, without a break.
static bool goesOn(const Voice& ended, const Voice& voice) {
  return ended.isLooped && voice.isLooped && ended.clip == voice.clip && voice.time >= JUST_BEGUN;
}

void Mixer::hear(std::vector<Voice> voices) {
  voices = merged(std::move(voices));
  auto loud = [](const Voice& voice) { return std::max(voice.left, voice.right); };
  std::erase_if(voices, [&](const Voice& voice) { return loud(voice) < TOO_SOFT; });
  if (voices.size() > MOST_VOICES) {
    std::nth_element(voices.begin(), voices.begin() + MOST_VOICES, voices.end(),
                     [&](const Voice& a, const Voice& b) { return loud(a) > loud(b); });
    voices.resize(MOST_VOICES);
  }
  std::vector<std::shared_ptr<const AudioClip>> done;  // freed after the lock is released: freeing a clip takes long
  std::lock_guard guard(m_Lock);
  for (Playing& playing : m_Playing) {
    auto wanted = std::find_if(voices.begin(), voices.end(), [&](const Voice& voice) {
      return voice.id == playing.voice.id || goesOn(playing.voice, voice);
    });
    if (wanted != voices.end()) {
      playing.voice = std::move(*wanted);
      voices.erase(wanted);
      continue;
    }
    // A source may drop its voice just before the audio device has played the whole clip: the rest is still played.
    bool isEnding =
        !playing.voice.isLooped && playing.at + double(JUST_BEGUN * Wave::RATE) > double(playing.wave->frames());
    if (!isEnding) playing.voice.left = playing.voice.right = 0;
    playing.isOver |= playing.left == 0 && playing.right == 0;
  }
  for (Playing& playing : m_Playing)
    if (playing.isOver) done.push_back(playing.voice.clip);
  std::erase_if(m_Playing, [](const Playing& playing) { return playing.isOver; });
  for (Voice& voice : voices) {
    const Wave* wave = voice.clip->wave();
    if (!wave || wave->samples.empty()) continue;  // the clip isn't computed yet: its voice begins in a later frame
    bool isNew = voice.time < JUST_BEGUN;
    size_t at = isNew ? 0 : size_t(voice.time * Wave::RATE) % wave->frames();
    m_Playing.push_back({voice, wave, double(at), isNew ? voice.left : 0, isNew ? voice.right : 0});
  }
}

void Mixer::add(Playing& playing, float* samples, size_t frames) const {
  const Wave& wave = *playing.wave;
  const size_t second = wave.channels == 2 ? 1 : 0, count = wave.frames();
  auto approach = [](float& now, float wanted) { now += std::clamp(wanted - now, -FADE, FADE); };
  for (size_t i = 0; i < frames; i++) {
    if (playing.at >= double(count)) {
      if (!playing.voice.isLooped) return void(playing.isOver = true);
      playing.at = 0;
    }
    approach(playing.left, playing.voice.left);
    approach(playing.right, playing.voice.right);
    const size_t before = size_t(playing.at), after = std::min(before + 1, count - 1);
    const float part = float(playing.at - double(before));
    const int16_t *from = &wave.samples[before * size_t(wave.channels)],
                  *to = &wave.samples[after * size_t(wave.channels)];
    samples[i * 2] += engine::mix(float(from[0]), float(to[0]), part) * playing.left * (1 / 32768.f);
    samples[i * 2 + 1] += engine::mix(float(from[second]), float(to[second]), part) * playing.right * (1 / 32768.f);
    playing.at += double(playing.voice.rate);
  }
}

void Mixer::mix(float* samples, size_t frames) {
  std::fill_n(samples, frames * 2, 0.f);
  std::lock_guard guard(m_Lock);
  for (Playing& playing : m_Playing)
    if (!playing.isOver) add(playing, samples, frames);
  // When voices add up to more than a speaker can play, all get softer, and return slowly.
  for (size_t i = 0; i < frames * 2; i++) {
    m_Peak = std::max(std::abs(samples[i]), m_Peak * 0.99995f);
    if (m_Peak > 0.95f) samples[i] *= 0.95f / m_Peak;
  }
}

size_t Mixer::heardCount() const {
  std::lock_guard guard(m_Lock);
  return m_Playing.size();
}

}  // namespace engine
