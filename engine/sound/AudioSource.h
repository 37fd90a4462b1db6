#pragma once
// A place from which sounds come: one clip at a time with play, pause and stop, and any number of one-shots that mix
// over it. A source plays until all of that has ended on the engine's clock, with or without a device to hear it.

#include "engine/core/Object.h"
#include "engine/sound/AudioClip.h"

namespace engine {

struct Voice;

class AudioSource : public Component {
 public:
  std::shared_ptr<const AudioClip> clip;  // none: silence
  float volume = 1;
  float spatialBlend = 0;  // 0: the same everywhere; 1: from where its object is, as the listener hears it
  bool mute = false, loop = false;
  bool ignoresPause = false;  // plays on while all sounds are paused

  bool isPlaying() const;  // not while it is paused
  void play();             // from the beginning, or from where it was paused
  void stop();             // ends the one-shots, too; the clip goes back to its beginning
  void pause();
  void playOneShot(std::shared_ptr<const AudioClip> clip, float scale = 1);
  float time() const { return m_Time; }  // the position in the clip, in seconds
  void setTime(float time);

  static void pauseAll(bool isPaused) { s_IsPaused = isPaused; }
  static std::vector<Voice> heard();  // what all sources play now, for the mixer

  void onEnabled() override;
  void onFrame() override;
  void onDisabled() override;

 private:
  struct OneShot {
    std::shared_ptr<const AudioClip> clip;
    float scale, time;
    uint64_t voice;
    int64_t begun;  // Time::frame() when the sound began
  };
  bool isHeldBack() const { return m_IsPaused || (s_IsPaused && !ignoresPause); }
  void addVoices(std::vector<Voice>& to) const;

  bool m_IsClipOn = false, m_IsPaused = false;
  float m_Time = 0;
  uint64_t m_Voice = 0;  // a new number whenever the clip starts or jumps
  int64_t m_Begun = 0;   // the frame in which the clip was last told to play
  std::vector<OneShot> m_OneShots;
  static inline bool s_IsPaused = false;
};

// From where sounds in the world are heard. Of several listeners, only the one that was switched on last hears; without
// any, sounds in the world are silent.
class AudioListener : public Component {
 public:
  // For a moment, sounds away from the listener are turned down, so that the player hears what he has just done.
  static void standOut();

  void onEnabled() override;
  void onFrame() override;
  void onDisabled() override;

 private:
  friend class AudioSource;
  static inline float s_HushSeconds = 0;  // seconds for which sounds away from the listener stay turned down
  static inline float s_Elsewhere = 1;    // volume of sounds away from the listener, 0 to 1
};

}  // namespace engine
