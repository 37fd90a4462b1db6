/*
 * Moves an object by its velocity and spin until a bounce leaves it slow enough to rest. onFrame()
 * cuts the frame's time at the borders of fixed steps: beginStep() changes the speeds, and move()
 * applies them and handles the ground. A push ends the rest.
 */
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
  m_StepLeft = 0;
  m_IsResting = true;
}

// The speed changes only at the beginning of a step, so that a flight is as high and long on all displays.
void ThrownBody::onFrame() {
  // With steps of 0.02 seconds, a first frame of 0.03 moves by 0.02 and 0.01, and leaves 0.01 of
  // the second step to the next frame.
  for (float left = Time::delta(); left > 0 && !m_IsResting;) {
    if (m_StepLeft <= 0) beginStep();
    const float seconds = std::min(left, m_StepLeft);
    move(seconds);
    left -= seconds;
    m_StepLeft -= seconds;
  }
}

void ThrownBody::beginStep() {
  const float STEP = Time::fixedStep();
  m_StepLeft = STEP;
  m_Velocity.y -= m_Gravity * STEP;
  float kept = std::exp(-m_Damping * STEP);
  m_Velocity *= kept;
  m_Spin *= kept;
}

void ThrownBody::move(float seconds) {
  Vector3 place = object().position() + m_Velocity * seconds;
  object().setRotation(Quaternion::about(m_Spin, m_Spin.length() * seconds) * object().rotation());
  // Only a falling body bounces; one that already rises would otherwise be turned back down.
  if (place.y < m_Ground + m_Radius && m_Velocity.y < 0) {
    place.y = m_Ground + m_Radius;
    m_Velocity = {m_Velocity.x * 0.6f, -m_Velocity.y * m_Bounce, m_Velocity.z * 0.6f};
    m_Spin *= 0.6f;
    m_IsResting = m_Velocity.length() < 0.5f;
  }
  object().setPosition(place);
}

}  // namespace engine
