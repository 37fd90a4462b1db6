#pragma once
// The sounds of a scene: effects in the world, sounds of the menu, which play on while the game is paused, and one
// track of music.
//
// Each effect and menu sound plays on a layer with a volume of its own. The layer keeps that volume only while
// something plays on it.

#include <unordered_map>

#include "framework/device/SoundEntry.h"
#include "framework/modules/Scene.h"

namespace QV {
struct SoundLayers {
  static constexpr int INGAME_ELEMENT_LAYER = 0, INGAME_EFFECT_LAYER = 1, GUI_INFO_LAYER = 2, GUI_DIALOG_LAYER = 3,
                       GUI_MENUENDSCREEN_LAYER = 4, GUI_PLAYER_LEVELUP_LAYER = 5;
  static int GetUniqueLayer();  // a new layer that only the caller uses, until he returns it
  static void ReturnUniqueLayer(int layer);
};
}  // namespace QV

namespace Corvane::Core {

class SoundsManager : public GameManager {
 public:
  using Sound = const SoundEntryBase*;  // none: nothing is played
  engine::Task<> InitAsync() override;

  float sfxVolume() const { return m_SfxVolume; }
  void setSfxVolume(float volume);
  float musicVolume() const { return m_MusicVolume; }
  void setMusicVolume(float volume);  // 0 to 1
  void MuteMusic(bool mute);
  void MuteAllSoundEffects(bool mute);  // only effects that are playing now
  void MuteSoundEffects(bool mute, int layer) { SetSoundEffectsVolume(mute ? 0 : 1, layer); }
  void SetSoundEffectsVolume(float volume, int layer);  // does nothing if no sound plays on the layer
  void MuteAllSoundEffectLayers(bool mute);             // also layers that come into use later
  void SetSoundEffectVolume(Sound sound, float volume);
  void ResetLayerVolumes() { m_EffectLayerVolume.clear(); }

  void PlayEffect(engine::Vector3 position, Sound sound, int layer, bool loop = false, bool once = false,
                  float volumeScale = 1);
  void PlayEffect(engine::AudioSource* source, Sound sound, int layer, bool loop = false, bool once = false,
                  float volumeScale = 1);
  void PlayEffectOnce(engine::Vector3 position, Sound sound, int layer);  // unless it is playing already
  void PlayEffectOnce(engine::AudioSource* source, Sound sound, int layer);
  void StartEffectLoop(engine::AudioSource* source, Sound sound, int layer);
  void Stop(Sound sound);
  void Pause(bool pause);  // everything except menu sounds and music
  void PauseEffect(Sound sound, bool pause);

  void PlayMenuSound(Sound sound, bool stopCurrentlyPlayingOne = false, int layer = 0, bool loop = false);
  void PlayMenuSoundOnce(Sound sound);
  void StartMenuLoop(Sound sound);
  void StopMenuSound(Sound sound, int layer);

  void PlayMusic(Sound sound, float fromTime = 0, bool loop = true);
  void StopMusic();
  bool isMusic(Sound sound) const { return sound && m_Music.get() == sound; }  // whether it is the present track
  void PauseMusic();
  void UnpauseMusic();
  float GetMusicTime() const;
  float menuMusicTime = 0;  // seconds; the place from which menu music can be resumed

 private:
  using Source = engine::Ref<engine::AudioSource>;
  struct PlayingSoundEffect {
    engine::Ref<const SoundEntryBase> sound;
    Source source;
    int soundEffectLayer;
    bool isPaused = false;
  };
  PlayingSoundEffect* first(Sound sound);
  bool isHeard(Sound sound) const;
  void checkPlayingEffects();
  float effectVolume(int layer);
  float setupSource(engine::AudioSource& source, Sound sound, int layer, bool loop, bool once, bool ignoreGlobalPause);
  void start(engine::AudioSource& source, Sound sound, bool whole, float volume);
  engine::AudioSource& freeSource(bool isMusic);
  void applyLayer(int layer);

  engine::Ref<const SoundEntryBase> m_Music;
  Source m_MusicSource;
  std::unordered_map<int, float> m_EffectLayerVolume;  // of the layers in use
  std::vector<PlayingSoundEffect> m_PlayingEffects;    // in the order of their start
  std::vector<Source> m_EffectSources, m_MusicSources;
  float m_SfxVolume = 1, m_MusicVolume = 1, m_NewLayerVolume = 1;
  bool m_MusicIsMuted = false;
};

}  // namespace Corvane::Core
