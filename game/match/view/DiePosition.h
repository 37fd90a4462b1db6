#pragma once
// The sign where a hero has fallen whom his team can revive: his ghost, and a ring that fills while a mate helps him
// up.

#include "engine/effects/GroundSprite.h"
#include "engine/figures/Figure.h"
#include "framework/basics/ObjectPools.h"
#include "game/match/hub/Moment.h"

namespace QV::Game {

class GameResourceManager;
class PlayerCamera;

class DiePosition : public engine::Component, public Corvane::Core::IPooledObject {
 public:
  NEEDS(m_Resources, m_PlayerCamera)
  void SpawnForHolder(const PlayerHolder& holder, const Moment& moment);
  void UpdateForHolder(const PlayerHolder& holder, const Moment& moment);
  void Free();
  FIELDS(m_Skin, m_ReviveIndicator)

 private:
  engine::Ref<GameResourceManager> m_Resources;
  engine::Ref<PlayerCamera> m_PlayerCamera;
  engine::Ref<engine::Figure> m_Skin;
  engine::Ref<engine::GroundSprite> m_ReviveIndicator;
};

}  // namespace QV::Game
