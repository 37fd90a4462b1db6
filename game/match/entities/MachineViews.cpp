#include "game/match/entities/MachineViews.h"

#include "engine/core/ComponentClass.h"
#include "framework/presets/ColorPreset.h"
#include "game/match/entities/Walker.h"
#include "game/match/hub/Units.h"
#include "game/match/view/GamePool.h"
#include "game/match/view/GameResourceManager.h"
#include "game/match/view/PlayerCamera.h"
#include "simulation/model/AbilityComponents.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/WorldComponents.h"

using namespace engine;

namespace QV::Game {

COMPONENT(VehicleEntity)
COMPONENT(Mech)
COMPONENT(PoleView)
COMPONENT(WalkingMachine)

// --- Cars

static constexpr float BLAST = 5;                    // units around a car that blows itself up
static constexpr float SMOKES = 0.6f, BURNS = 0.3f;  // parts of its health below which one sees it
static constexpr int BEEP_EVERY = 24;                // frames

void VehicleEntity::Spawn(const Moment& moment) {
  m_Fuse = m_Beeped = 0;
  m_Area->setEnabled(false);
  m_Border->setEnabled(false);
  DamageableEntity::Spawn(moment);
  UpdateItem(moment);
}

Color VehicleEntity::barColor(const Moment&, const LiveData&) const {
  return Graphic::ColorPreset::get().vehicleHealthBarColor;
}

void VehicleEntity::UpdateItem(const Moment& moment) {
  const auto* vehicle = its<::Vehicle>(moment);
  const auto* live = its<LiveData>(moment);
  if (!vehicle || !live) return;
  const int rate = moment.now.UpdateRate();
  const bool isThere = live->hp != 0 && vehicle->spawnFrame < moment.now.Number - rate;
  m_Vehicle->setEnabled(isThere);
  m_CanShowHealthBar = isThere && (live->hp < live->maxHP || moment.now.exists(vehicle->playerInside));
  DamageableEntity::UpdateItem(moment);
  setWalk(*m_Animator, moment.now, entityRef);
  const auto& colors = Graphic::ColorPreset::get();
  m_Vehicle->setOutline(m_IsFriendlyToCamera    ? colors.meOutline
                        : live->myOwner.valid() ? colors.enemyPlayerOutline
                                                : colors.itemOutline);
  m_Nitro->setActive(isThere && vehicle->nitroStartFrame > 0 &&
                     moment.now.Number <
                         vehicle->nitroStartFrame + real(moment.now.Config().vehicleNitroDuration) * float(rate));
  showDetonation(moment, *vehicle);
  smoke(float(live->hp) / float(std::max<int>(live->maxHP, 1)));
}

// A disc grows until it fills its ring; then it is too late.
void VehicleEntity::showDetonation(const Moment& moment, const ::Vehicle& vehicle) {
  const int left = vehicle.framesToDetonate;
  const bool isCounting = left != 0, isDriven = moment.now.exists(vehicle.playerInside);
  m_Area->setEnabled(isCounting);
  m_Border->setEnabled(isCounting || isDriven);
  const auto& colors = Graphic::ColorPreset::get();
  const Color color = m_IsFriendlyToCamera ? colors.playerFriendly : colors.playerEnemy;
  m_Border->setSize({2 * BLAST, 2 * BLAST});
  m_Border->setColor(color.withAlpha(isCounting ? 0.9f : 0.25f));
  m_Vehicle->setCover({1, 1, 1, isCounting ? std::abs(12 - float(left % BEEP_EVERY)) / 12 * 0.4f : 0});
  if (!isCounting) {
    m_Fuse = 0;
    return;
  }
  if (m_Fuse == 0) m_Fuse = m_Beeped = left;
  const float size = 2 * BLAST * (1 - float(left) / float(m_Fuse));
  m_Area->setSize({size, size});
  m_Area->setColor(color.withAlpha(0.35f));
  if (m_Beeped - left < BEEP_EVERY) return;
  m_Beeped = left;
  m_Resources->PlaySound(GetPosition(), "Beep");
}

void VehicleEntity::smoke(float health) {
  const bool isSmoking = m_LastHp != 0 && !m_IsDead && health < SMOKES;
  if (isSmoking == bool(m_DamagedBurn)) return;
  if (!isSmoking) {
    m_DamagedBurn->StopPlay();
    m_DamagedBurn = nullptr;
    return;
  }
  m_DamagedBurn = m_GamePool->Rent<PooledParticle>(health < BURNS ? "Fire" : "EngineSmoke");
  if (m_DamagedBurn) m_DamagedBurn->PlayLooped(GetPosition() + Vector3{0, 1, 0}, {}, &object(), false);
}

void VehicleEntity::KillNow(Vec2 hitPosition, Vec2 direction) {
  DamageableEntity::KillNow(hitPosition, direction);
  auto burst = [this](const char* effect, Vector3 at) {
    if (auto* particle = m_GamePool->Rent<PooledParticle>(effect))
      particle->PlayOnPosition(m_Vehicle->object().world().point(at));
  };
  burst("landExplosionBig", {0, 1, 0});
  for (float x : {-0.8f, 0.8f})
    for (float z : {-2.f, 2.f}) burst("itemExplosion", {x, 0.5f, z});
  m_Resources->PlaySound(GetPosition(), "Explosion");
  m_Vehicle->setEnabled(false);
}

void VehicleEntity::Free() {
  if (m_DamagedBurn) m_DamagedBurn->StopPlay();
  m_DamagedBurn = nullptr;
  DamageableEntity::Free();
}

// --- The payload

void Mech::Spawn(const Moment& moment) {
  SimObjectPooled::Spawn(moment);
  if (auto* settings = moment.now.Config().modeData.as<PayloadGameModeData>()) {
    const float size = 2 * real(settings->controlRadius);
    m_OutlineCircle->setSize({size, size});
    m_InnerCircle->setSize({size, size});
  }
  UpdateItem(moment);
}

void Mech::UpdateItem(const Moment& moment) {
  SimObjectPooled::UpdateItem(moment);
  const auto* payload = its<Payload>(moment);
  if (!payload) return;
  m_Animator->set("speedSqr", payload->otherData & 1);
  const auto& colors = Graphic::ColorPreset::get();
  const bool isHeld = payload->controlingTeam < moment.now.PlayerCount();
  const Color color =
      isHeld ? payload->controlingTeam == m_PlayerCamera->GetShowedForTeam(moment) ? colors.azure : colors.softRed
      : payload->controlingTeam == Payload::NEUTRAL ? colors.white
                                                    : colors.yellow;  // both teams are there
  m_OutlineCircle->setColor(color);
  m_InnerCircle->setColor(color.withAlpha(0.2f));
}

void Mech::AfterGameEndUpdate() { m_Animator->set("speedSqr", 0); }

// --- Posts

void PoleView::Spawn(const Moment& moment) {
  DamageableEntity::Spawn(moment);
  const auto* healing = its<HealingPole>(moment);
  const auto* taunting = its<TauntStationPole>(moment);
  const auto* hiding = its<HideFriendly>(moment);
  const float radius = healing    ? real(healing->radius)
                       : taunting ? real(taunting->radius)
                       : hiding   ? real(hiding->radius)
                                  : 0;
  m_Area->setEnabled(radius > 0);
  m_Area->setSize({2 * radius, 2 * radius});
  if (const auto* live = its<LiveData>(moment)) FriendlyToCameraChanged(moment, live->myOwner);
}

void PoleView::FriendlyToCameraChanged(const Moment& moment, PlayerRef owner) {
  DamageableEntity::FriendlyToCameraChanged(moment, owner);
  const auto& colors = Graphic::ColorPreset::get();
  const bool heals = its<HealingPole>(moment);
  const Color ours = heals ? colors.friendlyHealingPole : colors.friendlyInvisibilityPole;
  const Color theirs = heals ? colors.enemyHealingPole : colors.enemyInvisibilityPole;
  m_Area->setColor((m_IsFriendlyToCamera ? ours : theirs).withAlpha(0.45f));
}

void WalkingMachine::UpdateItem(const Moment& moment) {
  DamageableEntity::UpdateItem(moment);
  setWalk(*m_Animator, moment.now, entityRef);
}

}  // namespace QV::Game
