#include "engine/effects/ThrownBody.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Time.h"

namespace engine {

COMPONENT(ThrownBody)

void ThrownBody::onFilled() {
  m_StartPlace = object().localPosition();
  m_StartTurn = object().localRotation();
}

void ThrownBody::push(Vector3 velocity) {
  m_Velocity += velocity;
  m_IsResting = false;
}

void ThrownBody::pushAt(Vector3 velocity, Vector3 point) {
  push(velocity);
  m_Spin += cross(point - object().position(), velocity) * 180;
}

void ThrownBody::reset() {
  object().setLocalPosition(m_StartPlace);
  object().setLocalRotation(m_StartTurn);
  m_Velocity = m_Spin = {};
  m_IsResting = true;
}

void ThrownBody::onFixedStep() {
  if (m_IsResting) return;
  const float STEP = Time::fixedStep();
  m_Velocity.y -= m_Gravity * STEP;
  float kept = std::exp(-m_Damping * STEP);
  m_Velocity *= kept;
  m_Spin *= kept;
  Vector3 place = object().position() + m_Velocity * STEP;
  object().setRotation(Quaternion::about(m_Spin, m_Spin.length() * STEP) * object().rotation());
  if (place.y < m_Ground + m_Radius && m_Velocity.y < 0) {
    place.y = m_Ground + m_Radius;
    m_Velocity = {m_Velocity.x * 0.6f, -m_Velocity.y * m_Bounce, m_Velocity.z * 0.6f};
    m_Spin *= 0.6f;
    m_IsResting = m_Velocity.length() < 0.5f;
  }
  object().setPosition(place);
}

}  // namespace engine
