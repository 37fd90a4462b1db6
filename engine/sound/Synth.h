#pragma once
// Sounds from short texts, in files *.sounds. Each line below a name is a layer; all layers sound together, and
// `echo` and `hall` are added to all of them:
//
//   Shot volume=0.8
//     noise  low=6000-500 decay=0.12 drive=2           a hiss that gets duller while it fades
//     sine   pitch=220-50 decay=0.15 volume=1.5        a thump that falls
//     echo   after=0.09 volume=0.3
//   PistolShot like=Shot pitch=1.3                     the same, higher
//
// A layer is a sine, triangle, saw, square or noise, or a plucked string, and has
//   pitch=440 c5 880-110   in hertz or as a note; 880-110 falls within `glide` seconds, or as long as it sounds
//   at  attack  hold  decay   seconds: when it begins, and how long it rises, stays and fades
//   volume=1  drive=3         drive: distorts the wave, which makes it sound rough
//   low=4000-300  high=200    `low` lets only lower tones pass, `high` only higher ones
//   ring=0.5                  from 0 to 1: how much the tones at the limit `low` whistle
//   bell=2.7x4                the wave is bent by a second one of 2.7 times its pitch, at first with strength 4
//   shake=6x0.03  tremble=9x0.5   pitch and volume swing: how often in a second, and how far
//   width=0.01                adds the same wave, higher by this part: a fuller sound
//   tune="c5 e5 g5 -- c6" every=0.1   plays the layer once for each note; each "-" is a pause of one note
//   times=5 every=0.1 step=1.1        plays it 5 times, each time 1.1 times as high as before
// After the layers: echo after=0.1 volume=0.4, and hall length=0.8 volume=0.3.
//
// A sound's volume says how loud it is beside other sounds, whatever its layers add up to. loop=2 makes a sound without
// a seam, two seconds long, in which layers with `hold` go on throughout.

#include "engine/core/Recipes.h"
#include "engine/sound/Wave.h"

namespace engine {

float pitchOf(std::string_view note);  // "a4": 440, "eb5", "f#3"; 0 for anything else

struct Layer {
  enum class Kind : uint8_t { Sine, Triangle, Saw, Square, Noise, Pluck };
  struct Slide {
    float from = 0, to = 0;
  };
  Kind kind = Kind::Sine;
  Slide pitch{261.63f, 261.63f}, low, high;
  float glide = 0, at = 0, attack = 0.002f, hold = 0, decay = 0.1f, volume = 1, drive = 0, ring = 0, width = 0;
  Vector2 bell, shake, tremble;  // x and y: the two numbers of settings such as bell=2.7x4 (see the top of this file)
  int times = 1;
  float every = 0.1f, step = 1;
  std::vector<float> tune;  // pitches; 0 waits

  float length() const { return attack + hold + decay; }
  float end() const { return at + float(tune.empty() ? times - 1 : int(tune.size()) - 1) * every + length(); }
};

// What a sound's recipe says; wave() computes the sound from it.
struct Patch {
  std::vector<Layer> layers;
  struct Echo {
    float after = 0.1f, volume = 0.4f;
  };
  std::vector<Echo> echoes;
  Echo hall{0, 0};  // reverberation, whose length in seconds is in `after`
  float volume = 1, pitch = 1, loop = 0;
  uint32_t seed = 1;  // of its noise

  static std::optional<Patch> named(std::string_view name);  // none if no file has it
  float seconds() const;
  std::vector<float> played(float pitch = 1, float hold = 0) const;  // `pitch` times as high, `hold` seconds longer
  Wave wave() const;

 private:
  std::vector<float> looped() const;
  void addRooms(std::vector<float>& samples) const;
};

}  // namespace engine
