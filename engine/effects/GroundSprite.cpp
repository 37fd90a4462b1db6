#include "engine/effects/GroundSprite.h"

#include <numbers>

#include "engine/core/ComponentClass.h"
#include "engine/core/Time.h"
#include "engine/world/Camera.h"

namespace engine {

COMPONENT(GroundSprite)

void GroundSprite::show(Sight& sight, const Camera& camera) {
  const Matrix& world = object().world();
  float time = float(std::fmod(Time::now(), 3600)), size = 1 + m_Pulse * std::sin(time * 2 * std::numbers::pi_v<float>);
  Vector3 right = world.x * (m_Size.x / 2 * size), ahead = world.z * (m_Size.y / 2 * size);
  if (!camera.sees(world.origin, right.length() + ahead.length())) return;
  if (m_Spin != 0) {
    float angle = toRadians(time * m_Spin), s = std::sin(angle), c = std::cos(angle);
    Vector3 turned = right * c - ahead * s;
    ahead = right * s + ahead * c;
    right = turned;
  }
  // Higher sprites lie on top of lower ones; at the same height, later ones lie on top of earlier ones.
  sight.flats.begin(1000 - world.origin.y, true);
  Vector3 middle = world.origin + Vector3{0, m_Lift, 0};
  // Moves the sprite towards the camera, so that a kerb in front doesn't hide it, and shrinks it to look as large as
  // before.
  if (m_Reach > 0) {
    const Vector3 toEye = camera.object().position() - middle;
    const float part = m_Reach / std::max(toEye.length(), 2 * m_Reach);
    middle += toEye * part;
    right *= 1 - part;
    ahead *= 1 - part;
  }
  sight.flats.add(middle, right, ahead, m_Color, {m_Shape, m_Edge, m_Amount, m_Glow});
}

}  // namespace engine
