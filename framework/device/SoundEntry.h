#pragma once
// A sound as designers set it up. Every sound and song of content/sounds has an entry of its name, to which templates
// refer: `useSound=sounds/Horn`. Further entries are templates that name their clip or clips, such as
// content/sounds/Horns.template:
//
//   Horns SoundEntryRandomized clips=[{clip=Horn probability=0.5} {clip=Trumpet probability=0.5}] volume=0.8

#include "engine/sound/AudioSource.h"

namespace Corvane::Core {

using Clip = std::shared_ptr<const engine::AudioClip>;

class SoundEntryBase : public engine::Component {
 public:
  static const SoundEntryBase* named(std::string_view name);  // none if there is no such sound
  float volume() const { return m_Volume; }
  float spatialBlend() const { return m_SpatialBlend; }
  virtual Clip clip() const = 0;  // a random sound may return another clip each time, or none
  FIELDS(m_Volume, m_SpatialBlend)

 private:
  // Spatial blend: 0: equally loud everywhere, 1: heard from where its source is.
  float m_Volume = 1, m_SpatialBlend = 1;
};

class SoundEntry : public SoundEntryBase {
 public:
  Clip clip() const override { return m_Clip; }
  void setClip(Clip clip) { m_Clip = std::move(clip); }
  FIELDS(m_Clip)

 private:
  Clip m_Clip;
};

class SoundEntryRandomized : public SoundEntryBase {
 public:
  struct SoundProbability {
    Clip clip;
    float probability = 0;  // if all probabilities together are below 1, the rest is the chance that nothing is played
    FIELDS(clip, probability)
  };
  Clip clip() const override;
  FIELDS(m_Clips)

 private:
  std::vector<SoundProbability> m_Clips;
};

}  // namespace Corvane::Core
