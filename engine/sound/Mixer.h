#pragma once
// Adds up what is heard. The frame loop says which voices sound and how loud; the thread of the audio device asks for
// samples. Between two frames, and through a long one, each voice goes on by itself.
//
// A voice fades out within milliseconds when hear() is called without it. A voice that is new to hear() fades in if its
// sound is already past the beginning. Without these fades, a click would be heard. Equal sounds that begin together
// are heard as one, and so are equal loops. Only the loudest MOST_VOICES are heard; a phone needs no more.

#include <mutex>

#include "engine/sound/AudioClip.h"

namespace engine {

struct Voice {
  uint64_t id;  // a new one each time that a clip is played
  std::shared_ptr<const AudioClip> clip;
  float left, right;  // how loud, 0 to 1
  float time;         // since its beginning, in seconds
  bool isLooped;
  float rate = 1;  // how fast it is played, and so how high it is
};

class Mixer {
 public:
  static constexpr size_t MOST_VOICES = 24;
  void hear(std::vector<Voice> voices);
  void mix(float* samples, size_t frames);  // left and right in turn
  size_t heardCount() const;

 private:
  struct Playing {
    Voice voice;
    const Wave* wave;
    double at;          // position in the wave, in samples of one channel
    float left, right;  // volumes now, on their way to those of `voice`
    bool isOver = false;
  };
  void add(Playing& playing, float* samples, size_t frames) const;

  mutable std::mutex m_Lock;
  std::vector<Playing> m_Playing;
  float m_Peak = 0;
};

}  // namespace engine
