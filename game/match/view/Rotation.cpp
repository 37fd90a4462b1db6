#include "game/match/view/Rotation.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Time.h"

namespace QV::Game {

COMPONENT(Rotation)

void Rotation::onFrame() {
  const auto turn = engine::Quaternion::about(engine::Vector3::up(), m_Speed * engine::Time::delta());
  object().setLocalRotation(turn * object().localRotation());
}

}  // namespace QV::Game
