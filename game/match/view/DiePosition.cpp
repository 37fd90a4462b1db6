/*
 * Shows a fallen hero's ghost and revive ring: SpawnForHolder places it, UpdateForHolder colours
 * it and sets the ring from the holder's revive frames, and Free hides it and returns it to its
 * pool.
 */
#include "game/match/view/DiePosition.h"

#include "engine/core/ComponentClass.h"
#include "framework/presets/ColorPreset.h"
#include "game/match/hub/Units.h"
#include "game/match/view/GameResourceManager.h"
#include "game/match/view/PlayerCamera.h"
#include "simulation/model/RuntimeConfig.h"

namespace QV::Game {

COMPONENT(DiePosition)

void DiePosition::SpawnForHolder(const PlayerHolder& holder, const Moment& moment) {
  object().setPosition(toWorld(holder.diePosition, holder.dieH));
  object().setActive(true);
  m_Skin->setMesh(m_Resources->GetPlayerSkinName(moment, holder.player));
}

void DiePosition::UpdateForHolder(const PlayerHolder& holder, const Moment& moment) {
  const auto& colors = Graphic::ColorPreset::get();
  const bool isFriend = m_PlayerCamera->IsFriendly(moment, holder.player);
  const float whole = real(moment.now.Config().reviveTime) * float(moment.now.updateRate());
  // With a reviveTime of 5 and an updateRate of 60, whole is 300, so 150 revive frames fill half
  // the ring. The floor of 1 prevents a division by zero.
  const float progress = float(holder.modeData.reviveFrames()) / std::max(whole, 1.f);
  const engine::Color side = m_Resources->GetTeamPlayerColor(isFriend, moment, holder.player);
  m_Skin->setColor(engine::Color().withAlpha(0.55f));  // at 0.7, he could be taken for somebody alive
  m_Skin->setCover(side.withAlpha(0.6f));
  m_ReviveIndicator->setEnabled(isFriend);
  // Without progress the ring is full, but half transparent and in the player's colour.
  m_ReviveIndicator->setAmount(progress > 0 ? progress : 1);
  m_ReviveIndicator->setColor(progress > 0 ? colors.friendly : side.withAlpha(0.5f));
}

void DiePosition::Free() {
  object().setActive(false);
  if (pool) pool->Return(this);
}

}  // namespace QV::Game
