#include "engine/window/Speaker.h"

#include <doctest/doctest.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "engine/sound/AudioSource.h"

using namespace engine;

namespace {
// SDL writes what a loudspeaker would play into a file: two numbers for each sample.
struct Recording {
  std::string file = std::filesystem::temp_directory_path() / ("speaker-" + std::to_string(getpid()));
  Recording() {
    setenv("SDL_AUDIODRIVER", "disk", 1);
    setenv("SDL_DISKAUDIOFILE", file.c_str(), 1);
  }
  ~Recording() {
    unsetenv("SDL_AUDIODRIVER");
    unsetenv("SDL_DISKAUDIOFILE");
    std::filesystem::remove(file);
  }
  float last() const {
    float sample = 0;
    std::ifstream stream(file, std::ios::binary);
    stream.seekg(-std::streamoff(sizeof sample), std::ios::end);
    stream.read(reinterpret_cast<char*>(&sample), sizeof sample);
    return sample;
  }
};
}  // namespace

TEST_CASE("while nothing is drawn, as behind a minimized window, nothing is heard") {
  const Recording recording;
  Engine engine;
  const Speaker speaker(engine);
  auto& source = Object::create("Music").add<AudioSource>();
  source.clip = std::make_shared<const AudioClip>("hum", 1, [] {
    Wave wave;
    wave.samples.assign(Wave::RATE, 16000);
    return wave;
  });
  source.loop = true;
  source.play();
  for (const int drawEach : {1, 0, 1}) {
    engine.drawEach = drawEach;
    const bool isWanted = drawEach > 0;
    bool isHeard = !isWanted;
    for (int frame = 0; frame < 500 && isHeard != isWanted; frame++) {
      engine.step(1 / 60.0);
      usleep(10000);
      isHeard = recording.last() > 0;
    }
    CHECK(isHeard == isWanted);
  }
}
