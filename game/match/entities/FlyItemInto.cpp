/*
 * Moves a pooled model from where an item lay to a player within 0.35 seconds, then hides it and
 * returns it to its pool.
 */
#include "game/match/entities/FlyItemInto.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Time.h"

using namespace engine;

namespace QV::Game {

COMPONENT(FlyItemInto)

void FlyItemInto::FlyCommonToPlayer(std::string_view mesh, Vector3 from, Object& player) {
  m_Model->setMesh(mesh);
  m_From = from;
  m_Target = &player;
  m_Time = 0;
  object().setPosition(from);
  object().setActive(true);
}

void FlyItemInto::onFrame() {
  constexpr float SECONDS = 0.35f;
  constexpr Vector3 CHEST{0, 1.2f, 0};
  m_Time += Time::delta();
  const float part = m_Time / SECONDS;
  // A player who is gone or inactive ends the flight early.
  if (part < 1 && m_Target && m_Target->isActive()) {  // the item flies ever faster, in a small arc
    const Vector3 arc{0, 1.5f * std::sin(part * 3.14159f), 0};
    // The target is read anew each frame, so a running player is still reached. At half time the
    // item has covered a quarter of the way, 1.5 units above the straight line.
    object().setPosition(mix(m_From, m_Target->position() + CHEST, part * part) + arc);
    object().setLocalScale(Vector3::one() * mix(1.f, 0.33f, part));
    return;
  }
  object().setActive(false);
  if (pool) pool->Return(this);
}

}  // namespace QV::Game
