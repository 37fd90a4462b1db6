#pragma once
// A place from which sounds come: one clip at a time with play, pause and stop, and any number of one-shots that mix
// over it. A source plays until all of that has ended on the engine's clock, with or without a device to hear it.

#include "engine/core/Object.h"

namespace engine {

struct Value;

// A sound of the program's content.
struct AudioClip {
  std::string file;
  float length = 0;  // seconds

  static constexpr std::string_view EXTENSION = ".wav";
  static std::shared_ptr<AudioClip> load(const std::string& file);
};
void read(const Value& from, std::shared_ptr<const AudioClip>& to);  // by name; a missing one is named in the log and silent

class AudioSource : public Component {
 public:
  std::shared_ptr<const AudioClip> clip;  // none: silence
  float volume = 1;
  float spatialBlend = 0;  // 0: the same everywhere; 1: as far away as its object is from the listener
  bool mute = false, loop = false;
  bool ignoresPause = false;  // plays on while all sounds are paused

  bool isPlaying() const;  // not while it is paused
  void play();             // from the beginning, or from where it was paused
  void stop();             // the one-shots too; back to the beginning
  void pause();
  void playOneShot(std::shared_ptr<const AudioClip> clip, float scale = 1);
  float time() const { return m_Time; }  // in the clip, in seconds
  void setTime(float time) { m_Time = time; }

  static void pauseAll(bool isPaused) { s_IsPaused = isPaused; }
  static bool isPausedForAll() { return s_IsPaused; }

  void onFrame() override;
  void onDisabled() override { stop(); }

  // What is heard now, for who mixes it.
  struct OneShot {
    std::shared_ptr<const AudioClip> clip;
    float scale, time;
  };
  bool isHeldBack() const { return m_IsPaused || (s_IsPaused && !ignoresPause); }
  bool isClipPlaying() const { return m_IsClipOn && !isHeldBack(); }
  const std::vector<OneShot>& oneShots() const { return m_OneShots; }

 private:
  bool m_IsClipOn = false, m_IsPaused = false;
  float m_Time = 0;
  std::vector<OneShot> m_OneShots;
  static inline bool s_IsPaused = false;
};

}  // namespace engine
