#pragma once
// An object that flies, falls and comes to rest on the ground: a dropped weapon, a broken lid, a casing.

#include "engine/core/Object.h"

namespace engine {

class ThrownBody : public Component {
 public:
  void push(Vector3 velocity);                   // as if it had been thrown
  void pushAt(Vector3 velocity, Vector3 point);  // a push beside the body's middle turns it, too
  void reset();                                  // back to the place that its template gave it, at rest
  void setGround(float height) { m_Ground = height; }
  bool isResting() const { return m_IsResting; }

  void onFilled() override;
  void onFrame() override;
  FIELDS(m_Velocity, m_Spin, m_Gravity, m_Damping, m_Bounce, m_Radius)

 private:
  void beginStep();
  void move(float seconds);
  Vector3 m_Velocity, m_Spin;  // spin: degrees a second about x, y and z of the world
  float m_Gravity = 14, m_Damping = 0.4f, m_Bounce = 0.4f;
  float m_Radius = 0.1f;  // its middle rests this high above the ground
  float m_Ground = 0;
  float m_StepLeft = 0;  // seconds until the next step begins (Time::fixedStep)
  bool m_IsResting = false;
  Vector3 m_StartPlace;
  Quaternion m_StartTurn;
};

}  // namespace engine
