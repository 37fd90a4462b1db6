#include "game/match/entities/Walker.h"

#include "game/match/hub/Units.h"

using namespace engine;

namespace QV::Game {

float setWalk(Animator& animator, const Frame& frame, EntityRef entity) {
  const auto* body = frame.get<Body2D>(entity);
  const auto* transform = frame.get<Transform2D>(entity);
  const float x = body ? real(body->velocity.x) : 0, y = body ? real(body->velocity.y) : 0;
  const float speedSqr = x * x + y * y;
  float stride = 0, pace = 1;
  if (speedSqr > 0.3f && transform) {
    stride = std::remainder(std::atan2(x, y) * 57.29578f - degreesOf(transform->Rotation), 360.f);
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

Vector3 fallVelocity(Vector3 place, Vec2 hitPosition, Vec2 direction) {
  Vector3 away = place - toWorld(hitPosition);
  away.y = 0;
  return normalized(away) * 2.5f + toWorld(direction) * 7 + Vector3::up() * 2.2f;
}

}  // namespace QV::Game
