#pragma once
// The samples of a sound, at one rate for the whole program, so that mixing needs no conversion.

#include <cstdint>
#include <vector>

namespace engine {

struct Wave {
  static constexpr int RATE = 32000;  // a phone's speaker plays nothing above 16 kHz
  int channels = 1;
  std::vector<int16_t> samples;  // left and right in turn, where there are two

  size_t frames() const { return samples.size() / size_t(channels); }
  float seconds() const { return float(frames()) / RATE; }
};

// The loudest fifth of a second of a sound as the ear weighs it, 0 to 1: deep tones count less.
float loudness(const std::vector<float>& samples, int channels = 1);

// Makes the samples as loud as `loudness` says; peaks that are too high for a wave are flattened softly.
Wave evened(std::vector<float> samples, int channels, float loudness);

}  // namespace engine
