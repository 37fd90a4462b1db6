#include "engine/sound/Wave.h"

#include <cmath>

namespace engine {

float loudness(const std::vector<float>& samples, int channels) {
  const size_t window = size_t(Wave::RATE / 5 * channels), hop = window / 4;
  float low = 0, sum = 0, most = 0;
  std::vector<float> sums;  // sums of the squared samples, one for each hop
  for (size_t i = 0; i < samples.size(); i++) {
    low += (samples[i] - low) * 0.04f;  // what lies above some 200 Hz counts fully
    float heard = samples[i] - low * 0.8f;
    sum += heard * heard;
    if ((i + 1) % hop == 0 || i + 1 == samples.size()) sums.push_back(std::exchange(sum, 0.f));
  }
  for (size_t i = 0; i < sums.size(); i++) {
    float inside = 0;
    for (size_t k = i; k < std::min(i + 4, sums.size()); k++) inside += sums[k];
    most = std::max(most, inside / float(window));
  }
  return std::sqrt(most);
}

Wave evened(std::vector<float> samples, int channels, float wanted) {
  Wave wave{channels, {}};
  wave.samples.reserve(samples.size());
  float is = loudness(samples, channels), scale = is > 0 ? wanted / is : 0;
  constexpr float STRAIGHT = 0.6f, ROOM = 0.95f - STRAIGHT;
  for (float sample : samples) {
    float value = sample * scale, over = std::abs(value) - STRAIGHT;
    if (over > 0) value = std::copysign(STRAIGHT + ROOM * over / (over + ROOM), value);
    wave.samples.push_back(int16_t(value * 32767));
  }
  return wave;
}

}  // namespace engine
