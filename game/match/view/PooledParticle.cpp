#include "game/match/view/PooledParticle.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Time.h"
#include "engine/effects/Ribbon.h"
#include "game/match/view/PlayerCamera.h"

using namespace engine;

namespace QV::Game {

COMPONENT(PooledParticle)

void PooledParticle::onFilled() {
  m_OwnScale = object().localScale();
  m_Sound = object().below<SoundLoop>();
  m_Glare = object().find("Glare");
  for (Particles* part : object().all<Particles>()) m_Parts.emplace_back(part);
}

void PooledParticle::play(Vector3 position, Quaternion rotation) {
  object().setPosition(position);
  object().setRotation(rotation);
  object().setActive(true);
  Particles::play(object());
  if (m_Glare && !m_PlayerCamera->mayGlare(position)) Particles::clear(*m_Glare);
  m_LiveTime = 0;
  for (const auto& part : m_Parts) m_LiveTime = std::max(m_LiveTime, part->duration());
  for (Trail* band : object().all<Trail>()) {
    band->clear();  // else the trail would begin where its last use ended
    band->setEmitting(true);
  }
}

void PooledParticle::PlayOnPosition(Vector3 position, Quaternion rotation, float scale, Object* follow) {
  m_ToFollow = follow;
  m_KeepRotation = m_IsLooped = false;
  if (follow) m_Offset = position - follow->position();
  object().setLocalScale(m_OwnScale * (scale > 0 ? scale : 1));
  play(position, rotation);
}

void PooledParticle::PlayLooped(Vector3 position, Quaternion rotation, Object* follow, bool keepRotation) {
  m_ToFollow = follow;
  m_KeepRotation = keepRotation;
  m_IsLooped = true;
  if (follow) m_Offset = keepRotation ? follow->world().inverse().point(position) : position - follow->position();
  m_RotationOffset = rotation;
  object().setLocalScale(m_OwnScale);
  play(position, keepRotation && follow ? rotation * follow->rotation() : rotation);
  if (m_Sound) m_Sound->setOn(true);
}

void PooledParticle::StopPlay() {
  m_IsLooped = false;
  if (m_Sound) m_Sound->setOn(false);
  Particles::stop(object());
  for (Trail* band : object().all<Trail>()) band->setEmitting(false);
}

void PooledParticle::setColor(Color color) {
  for (const auto& part : m_Parts) part->setColor(color);
}

void PooledParticle::follow() {
  if (!m_ToFollow) return;
  if (m_KeepRotation) object().setRotation(m_RotationOffset * m_ToFollow->rotation());
  object().setPosition(m_KeepRotation ? m_ToFollow->world().point(m_Offset) : m_ToFollow->position() + m_Offset);
}

void PooledParticle::onLateFrame() {
  follow();
  if (m_IsLooped) return;
  const bool wasLiving = m_LiveTime > 0;
  m_LiveTime -= Time::delta();
  if (wasLiving && m_LiveTime <= 0) Particles::stop(object());
  if (std::ranges::any_of(m_Parts, [](const auto& part) { return part->isPlaying(); })) return;
  m_ToFollow = nullptr;
  object().setActive(false);
  if (pool) pool->Return(this);
}

}  // namespace QV::Game
