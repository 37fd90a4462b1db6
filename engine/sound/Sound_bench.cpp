/*
 * Sets limits in milliseconds for two costs of sound: mixing a whole crowd of looped voices, and
 * making one shot's wave from its recipe.
 */
#include "engine/sound/Mixer.h"
#include "engine/sound/Synth.h"
#include "tools/bench/Bench.h"

using namespace engine;

BENCH(crowdOfVoices) {
  auto mixer = std::make_shared<Mixer>();
  std::vector<Voice> voices;
  for (size_t i = 0; i < Mixer::MOST_VOICES; i++) {
    auto clip = AudioClip::named(i % 2 ? "VehicleEntity.MoveSound" : "Fire");
    clip->waitForWave();
    // mix() is what gets timed, so the making of the waves has to be over by here.
    voices.push_back({i, clip, 0.1f, 0.1f, 0, true});
  }
  mixer->hear(voices);
  return {.what = "a frame of 16 ms with as many voices as are heard",
          .ours =
              [mixer] {
                float samples[1024];
                mixer->mix(samples, 512);
              },
          .goal = 1,
          .limitMs = 0.2};
}

BENCH(aShot) {
  return {.what = "a shot, made when it is first heard",
          .ours = [] { (void)Patch::named("Shotgun")->wave(); },
          .goal = 1,
          .limitMs = 5};
}
