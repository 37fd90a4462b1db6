#pragma once
// A sound of the program's content: a recipe in a *.sounds file, a song in a *.songs file, or a recorded *.wav file.
// Its length is known at once; its samples are computed by another thread when it is first played.

#include "engine/sound/Wave.h"

namespace engine {

struct Value;

class AudioClip {
 public:
  // For a name that doesn't exist this gives the sound called Missing, and the log tells it once.
  static std::shared_ptr<const AudioClip> named(std::string_view name);
  static bool isKnown(std::string_view name);
  static std::vector<std::string> names();  // the names in all *.sounds files, then those in all *.songs files

  AudioClip(std::string name, float length, std::function<Wave()> make);
  ~AudioClip();

  const std::string name;
  const float length;        // seconds
  const Wave* wave() const;  // none while it is being made
  const Wave& waitForWave() const;

  static constexpr std::string_view EXTENSION = ".wav";
  static std::shared_ptr<AudioClip> load(const std::string& file);

 private:
  struct Making;
  const std::unique_ptr<Making> m_Making;
};
void read(const Value& from, std::shared_ptr<const AudioClip>& to);  // finds the clip by its name

}  // namespace engine
