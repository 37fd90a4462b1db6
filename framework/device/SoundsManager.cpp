/*
 * Finds or makes the entry for a sound's name and plays it on child AudioSources, which are reused
 * once they are silent. Each effect or menu sound is noted in m_PlayingEffects with its source and
 * layer; volume changes, stopping and pausing work through that list, and checkPlayingEffects()
 * drops what has ended. An effect's volume is the product of its entry's, its layer's and the
 * overall effect volume. Music stays out of the list and the layers: it has sources and a volume
 * of its own.
 */
#include "framework/device/SoundsManager.h"

#include <deque>

#include "engine/core/ComponentClass.h"
#include "engine/core/Content.h"
#include "engine/core/Random.h"
#include "engine/core/Template.h"
#include "framework/device/URLOpener.h"

namespace QV {

// The highest layer made so far. The first new one is 50001, far above the fixed layers 0 to 5.
static int s_Limit = 50000;
static std::deque<int> s_Available;

int SoundLayers::GetUniqueLayer() {
  if (s_Available.empty()) return ++s_Limit;
  int layer = s_Available.front();
  s_Available.pop_front();
  return layer;
}

// Return a layer only once: if it stood in the queue twice, two callers would get it.
void SoundLayers::ReturnUniqueLayer(int layer) { s_Available.push_back(layer); }

}  // namespace QV

namespace Corvane::Core {

COMPONENT(SoundEntryBase)
COMPONENT(SoundEntry)
COMPONENT(SoundEntryRandomized)
COMPONENT(SoundsManager)

using engine::AudioSource;

static constexpr float MUTE_BELOW = 0.01f;

// Templates refer to the sound Horn as "sounds/Horn", because another template may be called Horn. The sound for a
// component's field is found without "sounds/", by a name such as AbilityButtonGui.UseSound.
static constexpr std::string_view FOLDER = "sounds/";
// Initialising this constant registers the maker; its value is never read.
static const bool s_HasEntries =
    engine::Template::addMaker([](std::string_view name, engine::Object& parent) -> engine::Object* {
      // "sounds/Horn" is looked up as Horn, and AbilityButtonGui.UseSound passes because of its
      // dot. A plain "Horn" is declined.
      if (name.starts_with(FOLDER)) name.remove_prefix(FOLDER.size());
      else if (name.find('.') == name.npos) return nullptr;
      if (!engine::AudioClip::isKnown(name)) return nullptr;
      engine::Object& object = engine::Object::create(std::string(name), &parent);
      object.add<SoundEntry>().setClip(engine::AudioClip::named(name));
      return &object;
    });

// Asks for the prototype only if a clip or a template file backs the name, so an unknown sound
// gives null.
const SoundEntryBase* SoundEntryBase::named(std::string_view name) {
  std::string path = std::string(FOLDER) + std::string(name);
  bool isThere = engine::AudioClip::isKnown(name) || engine::Content::find(path, ".template");
  engine::Object* entry = isThere ? engine::Template::prototype(path) : nullptr;
  return entry ? entry->get<SoundEntryBase>() : nullptr;
}

Clip SoundEntryRandomized::clip() const {
  float drawn = engine::Random::unit(), sum = 0;
  for (const SoundProbability& one : m_Clips)
    if (drawn < (sum += one.probability)) return one.clip;
  return nullptr;
}

engine::Task<> SoundsManager::InitAsync() {
  URLOpener::OnBeforeBrowserShown().add(this, [this] { PauseMusic(); });
  URLOpener::OnBrowserHidden().add(this, [this] { UnpauseMusic(); });
  co_return;
}

// ---- What plays

SoundsManager::PlayingSoundEffect* SoundsManager::first(Sound sound) {
  // The list is in the order of starting, so this finds the oldest copy of a sound. Testing
  // `sound` keeps a null argument from matching an entry whose sound is gone.
  for (PlayingSoundEffect& effect : m_PlayingEffects)
    if (effect.sound.get() == sound && sound) return &effect;
  return nullptr;
}

bool SoundsManager::isHeard(Sound sound) const {
  return std::any_of(m_PlayingEffects.begin(), m_PlayingEffects.end(), [&](const PlayingSoundEffect& effect) {
    return effect.sound.get() == sound && effect.source && effect.source->isPlaying();
  });
}

// Paused effects stay, although their sources aren't playing. Afterwards each entry has both a
// source and a sound, which applyLayer() and MuteAllSoundEffects() rely on when they use them
// unchecked.
void SoundsManager::checkPlayingEffects() {
  std::erase_if(m_PlayingEffects, [](const PlayingSoundEffect& effect) {
    return !effect.source || !effect.sound || (!effect.isPaused && !effect.source->isPlaying());
  });
}

// A paused source isn't free: its sound will go on.
AudioSource& SoundsManager::freeSource(bool isMusic) {
  std::vector<Source>& sources = isMusic ? m_MusicSources : m_EffectSources;
  for (Source& source : sources) {
    if (source->isPlaying()) continue;
    auto user = std::find_if(m_PlayingEffects.begin(), m_PlayingEffects.end(),
                             [&](auto& effect) { return effect.source.get() == source.get(); });
    // Music has no entries in the list, so a silent music source can be taken at once; PlayMusic()
    // has stopped the old track by then.
    if (isMusic || user == m_PlayingEffects.end() || !user->isPaused) return *source;
  }
  // Both pools share one numbering: an effect source and then a music source become "AudioSource
  // 0" and "AudioSource 1".
  std::string name = "AudioSource " + std::to_string(m_MusicSources.size() + m_EffectSources.size());
  return *sources.emplace_back(engine::Object::create(name, &object()).add<AudioSource>());
}

// ---- Volumes

float SoundsManager::effectVolume(int layer) {
  // Asking for a layer's volume also brings the layer into use: try_emplace enters an unknown one
  // with m_NewLayerVolume and leaves a known one as it is.
  return m_SfxVolume * m_EffectLayerVolume.try_emplace(layer, m_NewLayerVolume).first->second;
}

void SoundsManager::applyLayer(int layer) {
  checkPlayingEffects();
  bool isUsed = false;
  for (PlayingSoundEffect& effect : m_PlayingEffects) {
    if (effect.soundEffectLayer != layer) continue;
    isUsed = true;
    effect.source->volume = effect.sound->volume() * effectVolume(layer);
    effect.source->mute = effect.source->volume <= MUTE_BELOW;
  }
  // The next sound on this layer will start from m_NewLayerVolume again.
  if (!isUsed) m_EffectLayerVolume.erase(layer);
}

void SoundsManager::setSfxVolume(float volume) {
  m_SfxVolume = volume;
  // Loops over a copy, because applyLayer() may erase the layer from the map, which would break a
  // loop over the map itself.
  for (auto& [layer, factor] : std::unordered_map(m_EffectLayerVolume)) applyLayer(layer);
}

void SoundsManager::SetSoundEffectsVolume(float volume, int layer) {
  auto found = m_EffectLayerVolume.find(layer);
  if (found == m_EffectLayerVolume.end()) return;
  found->second = volume;
  applyLayer(layer);
}

void SoundsManager::MuteAllSoundEffectLayers(bool mute) {
  // Unmuting sets the layers in use to 1, not to the volumes they had before.
  m_NewLayerVolume = mute ? 0 : 1;
  for (auto& [layer, factor] : std::unordered_map(m_EffectLayerVolume)) SetSoundEffectsVolume(m_NewLayerVolume, layer);
}

// Sets the sources directly. applyLayer() works out `mute` from the volume again, so this lasts
// until the volume of the effect's layer is next applied.
void SoundsManager::MuteAllSoundEffects(bool mute) {
  checkPlayingEffects();
  for (PlayingSoundEffect& effect : m_PlayingEffects) effect.source->mute = mute;
}

// Here `volume` takes the place of the entry's own volume, for the oldest copy only, until
// applyLayer() next computes it from the entry.
void SoundsManager::SetSoundEffectVolume(Sound sound, float volume) {
  if (auto* effect = first(sound); effect && effect->source)
    effect->source->volume = effectVolume(effect->soundEffectLayer) * volume;
}

// ---- Effects

// Prepares the source to play the sound, and returns the sound's volume.
float SoundsManager::setupSource(AudioSource& source, Sound sound, int layer, bool loop, bool once,
                                 bool ignoreGlobalPause) {
  source.clip = sound->clip();
  float volume = sound->volume() * effectVolume(layer);
  // When the sound is only mixed into others (neither `loop` nor `once`), a playing source keeps its volume and mute.
  if (loop || once || !source.isPlaying()) {
    // A one-shot brings its volume along in playOneShot(), so the source stays at 1; otherwise the
    // volume would count twice.
    source.volume = loop || once ? volume : 1;
    source.mute = volume <= MUTE_BELOW;
  }
  source.ignoresPause = ignoreGlobalPause;
  source.spatialBlend = sound->spatialBlend();
  source.loop = loop;
  return volume;
}

// The volume passed in counts only for a one-shot. A whole play uses the source's own volume and
// clip, so both must be set before.
void SoundsManager::start(AudioSource& source, Sound sound, bool whole, float volume) {
  whole ? source.play() : source.playOneShot(sound->clip(), volume);
}

void SoundsManager::PlayEffect(engine::Vector3 position, Sound sound, int layer, bool loop, bool once,
                               float volumeScale) {
  if (!sound) return;
  // Must come before a source is reused: the old entry of that source would seem alive again as
  // soon as the new sound plays.
  checkPlayingEffects();
  AudioSource& source = freeSource(false);
  float volume = setupSource(source, sound, layer, loop, once, false);
  source.object().setPosition(position);
  start(source, sound, loop || once, volume * volumeScale);
  m_PlayingEffects.push_back({sound, &source, layer});
}

void SoundsManager::PlayEffect(AudioSource* source, Sound sound, int layer, bool loop, bool once, float volumeScale) {
  if (!source || !sound) return;
  // A source can't play two sounds at once if only one of them depends on where it comes from.
  if (source->isPlaying() && std::abs(source->spatialBlend - sound->spatialBlend()) > 0.2f)
    return PlayEffect(source->object().position(), sound, layer, loop);
  float volume = setupSource(*source, sound, layer, loop, once, false);
  start(*source, sound, loop || once, volume * volumeScale);
  auto known = std::find_if(m_PlayingEffects.begin(), m_PlayingEffects.end(),
                            [&](auto& effect) { return effect.source.get() == source; });
  // Keeps one entry for each source given. It names the newest sound, even if an earlier one-shot
  // can still be heard.
  if (known == m_PlayingEffects.end()) m_PlayingEffects.push_back({sound, source, layer});
  else {
    known->sound = sound;
    known->soundEffectLayer = layer;
  }
}

void SoundsManager::PlayEffectOnce(engine::Vector3 position, Sound sound, int layer) {
  if (!isHeard(sound)) PlayEffect(position, sound, layer, false, true);
}

void SoundsManager::PlayEffectOnce(AudioSource* source, Sound sound, int layer) {
  if (!isHeard(sound)) PlayEffect(source, sound, layer, false, true);
}

void SoundsManager::StartEffectLoop(AudioSource* source, Sound sound, int layer) {
  PlayEffect(source, sound, layer, true);
  if (source) source->loop = true;
}

// Stops only the oldest copy. stop() comes before the clean-up, so that an entry not marked as
// paused is dropped in the same call.
void SoundsManager::Stop(Sound sound) {
  PlayingSoundEffect* effect = first(sound);
  if (!effect) return;
  if (effect->source) effect->source->stop();
  checkPlayingEffects();
}

void SoundsManager::Pause(bool pause) {
  // Without this mark, the silent sources would look finished: their entries would be dropped and
  // the sources given to other sounds.
  for (PlayingSoundEffect& effect : m_PlayingEffects) effect.isPaused = pause;
  AudioSource::pauseAll(pause);
}

void SoundsManager::PauseEffect(Sound sound, bool pause) {
  PlayingSoundEffect* effect = first(sound);
  if (!effect || !effect->source) return;
  effect->isPaused = pause;
  pause ? effect->source->pause() : effect->source->play();
}

// ---- The menu

void SoundsManager::PlayMenuSound(Sound sound, bool stopCurrentlyPlayingOne, int layer, bool loop) {
  if (!sound) return;
  checkPlayingEffects();
  AudioSource* source = nullptr;
  // Takes a source that already holds this clip, so that the sound starts over there instead of
  // overlapping itself.
  if (stopCurrentlyPlayingOne)
    for (Source& used : m_EffectSources)
      if (!source && used->clip == sound->clip()) source = used;
  if (!source) source = &freeSource(false);
  float volume = setupSource(*source, sound, layer, loop, false, true);
  // Has to follow setupSource(), which sets the entry's own blend. Menu sounds are equally loud
  // everywhere.
  source->spatialBlend = 0;
  bool whole = stopCurrentlyPlayingOne || loop;
  // Needed because setupSource() treats a sound that doesn't loop as a one-shot and leaves the
  // source at volume 1, or at its old volume if it is playing.
  if (whole) source->volume = volume;
  start(*source, sound, whole, volume);
  m_PlayingEffects.push_back({sound, source, layer});
}

void SoundsManager::PlayMenuSoundOnce(Sound sound) {
  if (!isHeard(sound)) PlayMenuSound(sound);
}

void SoundsManager::StartMenuLoop(Sound sound) {
  PlayMenuSound(sound, true);
  if (auto* effect = first(sound); effect && effect->source) effect->source->loop = true;
}

void SoundsManager::StopMenuSound(Sound sound, int layer) {
  for (PlayingSoundEffect& effect : m_PlayingEffects)
    if (effect.sound.get() == sound && effect.soundEffectLayer == layer && effect.source) effect.source->stop();
}

// ---- Music

void SoundsManager::PlayMusic(Sound sound, float fromTime, bool loop) {
  // Stopping first frees the old track's source, so freeSource() finds it again. It also makes a
  // null sound simply end the music.
  StopMusic();
  if (!sound) return;
  AudioSource& source = freeSource(true);
  source.clip = sound->clip();
  source.volume = sound->volume() * m_MusicVolume;
  source.mute = m_MusicIsMuted;
  source.ignoresPause = true;
  source.spatialBlend = 0;
  source.loop = loop;
  source.setTime(fromTime);
  source.play();
  m_Music = sound;
  m_MusicSource = &source;
}

void SoundsManager::StopMusic() {
  if (m_MusicSource) m_MusicSource->stop();
  m_Music = nullptr;
  m_MusicSource = nullptr;
}

void SoundsManager::PauseMusic() {
  if (m_MusicSource) m_MusicSource->pause();
}

// After StopMusic() there is no source, so closing the browser doesn't bring a stopped track back.
void SoundsManager::UnpauseMusic() {
  if (m_MusicSource) m_MusicSource->play();
}

float SoundsManager::GetMusicTime() const { return m_MusicSource ? m_MusicSource->time() : 0; }

void SoundsManager::setMusicVolume(float volume) {
  m_MusicVolume = engine::clamp01(volume);
  if (m_MusicSource && m_Music) m_MusicSource->volume = m_Music->volume() * m_MusicVolume;
}

void SoundsManager::MuteMusic(bool mute) {
  // Kept as well as applied, so that a track started later is muted too.
  m_MusicIsMuted = mute;
  if (m_MusicSource) m_MusicSource->mute = mute;
}

}  // namespace Corvane::Core
