#include "game/match/entities/Walker.h"

#include "engine/core/Time.h"
#include "game/match/hub/Units.h"
#include "simulation/model/AbilityComponents.h"

using namespace engine;

namespace QV::Game {

float setWalk(Animator& animator, const Frame& frame, EntityRef entity) {
  const auto* body = frame.get<Body2D>(entity);
  const auto* transform = frame.get<Transform2D>(entity);
  const float x = body ? real(body->velocity.x) : 0, y = body ? real(body->velocity.y) : 0;
  const float speedSqr = x * x + y * y;
  float stride = 0, pace = 1;
  if (speedSqr > 0.3f && transform) {
    stride = std::remainder(engine::toDegrees(std::atan2(x, y)) - degreesOf(transform->Rotation), 360.f);
    if (std::abs(stride) > 100) {  // he runs backwards
      stride = std::remainder(stride + 180, 360.f);
      pace = -1;
    }
  }
  animator.set("speedSqr", speedSqr);
  animator.set("stride", stride);
  animator.set("pace", pace);
  return speedSqr;
}

void turnLaunchers(Animator& animator, const Frame& frame, EntityRef entity) {
  constexpr float SPEED = 180;  // degrees a second, while the launchers turn back
  const auto* ability = frame.get<PlayerAbilityManager>(entity);
  const auto* transform = frame.get<Transform2D>(entity);
  const float now = animator.value("turret"), step = SPEED * Time::delta();
  if (ability && transform && ability->HaveActive(PlayerAbility::RocketBarrage))
    animator.set("turret", std::remainder(-degreesOf(ability->playerAbilitySpecialValue + transform->Rotation), 360.f));
  else if (now != 0) animator.set("turret", now - std::clamp(now, -step, step));
}

Vector3 fallVelocity(Vector3 place, Vec2 hitPosition, Vec2 direction) {
  Vector3 away = place - toWorld(hitPosition);
  away.y = 0;
  // These speeds, in units a second, are low: the camera that circles a fallen hero follows him slowly, so a body that
  // flew far would leave the screen.
  return normalized(away) * 1.2f + toWorld(direction) * 2.6f + Vector3::up() * 2.2f;
}

}  // namespace QV::Game
