#include "game/match/entities/PlayerRocket.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Content.h"
#include "game/match/view/GamePool.h"
#include "game/match/view/PooledParticle.h"
#include "game/match/view/Wreck.h"

using namespace engine;

namespace QV::Game {

COMPONENT(PlayerRocket)

void PlayerRocket::Prepare(const std::string& pod) {
  m_Main->setMesh(pod);
  object().setActive(true);
}

void PlayerRocket::UpdateToFract(float fract, Vector3 hero) {
  constexpr float HEIGHT = 15;
  object().setPosition(hero + Vector3{0, HEIGHT * (1 - std::min(fract * fract, 1.f)), 0});
  if (fract < 1) return;
  Wreck::Leave(*m_GamePool, *m_Main);
  if (const std::string own = "podLanding-" + m_Main->meshName(); Content::find(own, ".template"))
    if (auto* effect = m_GamePool->Rent<PooledParticle>(own)) effect->PlayOnPosition(hero);
  Free();
}

void PlayerRocket::Free() {
  object().setActive(false);
  if (pool) pool->Return(this);
}

}  // namespace QV::Game
