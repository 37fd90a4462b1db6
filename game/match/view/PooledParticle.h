#pragma once
// An effect from the pool, which goes back by itself when its last spark has gone.

#include "engine/effects/Particles.h"
#include "framework/basics/ObjectPools.h"
#include "game/match/view/SoundLoop.h"

namespace QV::Game {

class PlayerCamera;

class PooledParticle : public engine::Component, public Corvane::Core::IPooledObject {
 public:
  NEEDS(m_PlayerCamera)
  // Plays once, and goes along with an object, if one is given. A scale of 0 is that of the template.
  void PlayOnPosition(engine::Vector3 position, engine::Quaternion rotation = {}, float scale = 0,
                      engine::Object* follow = nullptr);
  // Plays until StopPlay, with the SoundLoop that its template may have.
  void PlayLooped(engine::Vector3 position, engine::Quaternion rotation, engine::Object* follow, bool keepRotation);
  void StopPlay();                     // sparks that fly already end by themselves
  void setColor(engine::Color color);  // of all that it emits from now on

  void onFilled() override;
  void onLateFrame() override;

 private:
  void play(engine::Vector3 position, engine::Quaternion rotation);
  void follow();

  engine::Ref<PlayerCamera> m_PlayerCamera;
  std::vector<engine::Ref<engine::Particles>> m_Parts;
  engine::Ref<engine::Object> m_Glare;  // the white part of a blast; none: the effect has no object of this name
  engine::Vector3 m_OwnScale{1, 1, 1};
  engine::Ref<SoundLoop> m_Sound;  // none: it is silent
  engine::Ref<engine::Object> m_ToFollow;
  engine::Vector3 m_Offset;  // from m_ToFollow to this effect; in m_ToFollow's own space if m_KeepRotation
  engine::Quaternion m_RotationOffset;
  bool m_KeepRotation = false, m_IsLooped = false;
  float m_LiveTime = 0;  // seconds until the effect stops emitting; not used while m_IsLooped
};

}  // namespace QV::Game
