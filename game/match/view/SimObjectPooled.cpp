/*
 * Turns what a Frame holds about one entity into the pose of its view. poseIn() feeds both ways to
 * move: SetPosition(moment) jumps to the pose, while UpdateItem() glides between two frames. Both
 * end in show(), which sets place and turn.
 */
#include "game/match/view/SimObjectPooled.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Engine.h"
#include "game/match/hub/Units.h"
#include "game/match/view/GamePool.h"
#include "game/match/view/PlayerCamera.h"

namespace QV::Game {

COMPONENT(SimObjectPooled)

std::optional<Pose> SimObjectPooled::poseIn(const Frame& frame) const {
  const auto* transform = frame.get<Transform2D>(entityRef);
  if (!transform) return std::nullopt;
  const auto* vertical = frame.get<TransformVertical>(entityRef);
  return Pose{toWorld(transform->Position, vertical ? vertical->Position : 0), degreesOf(transform->Rotation)};
}

void SimObjectPooled::Spawn(const Moment& moment) {
  // Comes before setActive: an object that is still off is turned at once, not at m_FastestTurn.
  SetPosition(moment);
  object().setActive(true);
}

void SimObjectPooled::SetPosition(const Moment& moment) {
  const auto pose = poseIn(moment.now);
  if (!pose) return;
  settle(*pose);
  show(*pose);
}

std::optional<float> SimObjectPooled::strayFrom(const Moment& moment, EntityRef entity) {
  // poseIn() reads entityRef, so the other entity is put there for one call and taken out again.
  const EntityRef own = std::exchange(entityRef, entity);
  const auto then = poseIn(moment.revised ? *moment.revised : moment.verified);
  entityRef = own;
  return then ? std::optional((then->place - lastPlace()).length()) : std::nullopt;
}

void SimObjectPooled::UpdateItem(const Moment& moment) {
  const auto now = poseIn(moment.now), before = poseIn(moment.before);
  // An entity missing from either frame, such as a new one, leaves the view where it is.
  if (!now || !before) return;
  const auto revised = moment.revised ? poseIn(*moment.revised) : std::nullopt;
  show(glide(*before, *now, moment.part, revised ? &*revised : nullptr, engine::Time::delta()));
}

void SimObjectPooled::show(const Pose& pose) {
  SetPosition(pose.place);
  SetRotation(pose.turn);
}

void SimObjectPooled::SetRotation(float turn) {
  engine::Object& turned = m_RotationTransform ? *m_RotationTransform : object();
  const auto wanted = engine::Quaternion::about(engine::Vector3::up(), turn);
  const bool isAtOnce = m_FastestTurn == 0 || !isActive();  // what has just come into view needn't turn first
  // At 360 degrees a second, a frame of 0.02 s turns it by at most 7.2 degrees.
  turned.setLocalRotation(isAtOnce ? wanted
                                   : turnToward(turned.localRotation(), wanted, engine::Time::delta() * m_FastestTurn));
}

void SimObjectPooled::Free() {
  object().setActive(false);
  pool->Return(this);
}

}  // namespace QV::Game
