#include "game/match/entities/PlayerCharacter.h"

#include "engine/core/ComponentClass.h"
#include "framework/presets/ColorPreset.h"
#include "game/match/entities/Walker.h"
#include "game/match/hub/Units.h"
#include "game/match/view/PlayerCamera.h"
#include "simulation/combat/WeaponDefinition.h"
#include "simulation/model/AbilityComponents.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/rules/GameMapData.h"

using namespace engine;

namespace QV::Game {

COMPONENT(PlayerCharacter)

void PlayerCharacter::BeforeFullySpawn(const Moment& moment, const LiveData& live) {
  m_Body->setMesh(m_Resources->GetPlayerSkinName(moment, live.myOwner));
  m_Ragdoll->reset();
  m_HealthBarScale = live.myOwner == moment.local ? 1 : 0.75f;
  hold(-1);
  recolor(moment, live.myOwner);
}

void PlayerCharacter::Spawn(const Moment& moment) {
  DamageableEntity::Spawn(moment);
  UpdateItem(moment);
}

void PlayerCharacter::recolor(const Moment& moment, PlayerRef owner) {
  const auto& colors = Graphic::ColorPreset::get();
  m_Body->setOutline(m_IsFriendlyToCamera ? colors.meOutline : colors.enemyPlayerOutline);
  m_TeamMateIndicator->setColor(owner == moment.local  ? colors.localHealthBarColor
                                : m_IsFriendlyToCamera ? colors.friendly
                                                       : colors.enemy);
}

void PlayerCharacter::FriendlyToCameraChanged(const Moment& moment, PlayerRef owner) {
  DamageableEntity::FriendlyToCameraChanged(moment, owner);
  recolor(moment, owner);
}

void PlayerCharacter::UpdateItem(const Moment& moment) {
  DamageableEntity::UpdateItem(moment);
  const auto* live = its<LiveData>(moment);
  const auto* hero = its<::PlayerCharacter>(moment);
  if (!live || !hero) return;
  const Frame& frame = moment.now;
  Now now{moment, *live, *hero, frame.Number - hero->spawnFrame, false, live->myOwner == moment.local};
  now.isHere = now.sinceSpawn >= ARRIVAL;
  if (live->myOwner.valid()) {
    const PlayerHolder& holder = frame.Global().playerHolders[live->myOwner];
    // A body lies there for a while, then it is gone.
    if (holder.state == PlayerState::Dead)
      now.isHere &= frame.Number - holder.modeData.dieFrame() <= 5 * frame.UpdateRate();
  }
  m_CanShowHealthBar = now.sinceSpawn >= BAR_AFTER;
  UpdateArrival(now);
  UpdateWeapon(now);
  UpdateVisibility(now);
  UpdateSigns(now);
  SetAnimator(now);
}

// He comes in a pod, which opens when it has landed.
void PlayerCharacter::UpdateArrival(const Now& now) {
  const bool isComing = now.sinceSpawn >= 0 && now.sinceSpawn < ARRIVAL && now.live.hp > 0;
  m_Pod->object().setActive(isComing);
  if (!isComing) return;
  const float left = 1 - (float(now.sinceSpawn) + now.moment.part) / ARRIVAL;
  m_Pod->object().setLocalPosition({0, 34 * left, 0});
}

void PlayerCharacter::UpdateWeapon(const Now& now) {
  const auto* weapon = its<::Weapon>(now.moment);
  hold(weapon && now.live.hp > 0 ? weapon->weaponIndex : -1);
  if (m_Weapon) m_CameraDistance = 36 + 3.2f * real(m_Weapon->configRow.ShootRange);
}

void PlayerCharacter::hold(int weaponIndex) {
  const WeaponConcreteTier* weapon = weaponIndex < 0 ? nullptr : m_Resources->weapon(weaponIndex);
  if (std::exchange(m_Weapon, weapon) == weapon) return;
  const bool isDual =
      weapon && (weapon->type.weaponType == WeaponType::DualWield || weapon->type.weaponType == WeaponType::Punch);
  m_Body->hold("HandR", weapon ? weapon->skinName : "");
  m_Body->hold("HandL", isDual ? weapon->skinName : "");
}

void PlayerCharacter::UpdateVisibility(const Now& now) {
  const auto* aim = its<AimHelper>(now.moment);
  const bool isHidden = now.live.hp > 0 && aim && aim->IsInvisibilityActive();
  const bool isMounted = now.moment.now.exists(now.hero.mount);
  float alpha = 1;
  if (isMounted) {
    alpha = 0;
    const bool isRecent = now.moment.now.Number <= m_LastChangeFrame + now.moment.now.UpdateRate();
    m_CanShowHealthBar &= m_IsFriendlyToCamera && isRecent;
  } else if (isHidden) {
    const Frame& frame = now.moment.now;
    const float sinceShot = float(frame.Number - aim->lastShootFrame) / float(frame.UpdateRate());
    const float fading = clamp01(4 * (sinceShot - real(frame.Config().invisibleDenyAfterShootTime)));
    alpha = 0.7f - (m_IsFriendlyToCamera ? 0.4f : 0.7f) * fading;
    m_CanShowHealthBar &= m_IsFriendlyToCamera;
  }
  m_Body->object().setActive(now.isHere && alpha > 0);
  m_Body->setMaterial(alpha < 1 ? "Ghost" : "Fighter");
  m_TeamMateIndicator->setEnabled(now.live.hp > 0 && alpha > 0);
  const Vector3 place = GetPosition();
  const float ground = real(mapData(now.moment.now).GetHeightForPosition(toGround(place), fixedFrom(place.y), 0.5_fp));
  m_JumpShadow->setEnabled(now.isHere && ground + 0.25f < place.y);
  m_JumpShadow->object().setLocalPosition({0, ground - place.y, 0});
}

void PlayerCharacter::UpdateSigns(const Now& now) {
  SetName(now.isHere && m_CanShowHealthBar && !m_IsDead && !now.isLocal && now.live.hp > 0, now.moment,
          now.live.myOwner);
}

void PlayerCharacter::SetAnimator(const Now& now) {
  setWalk(*m_Animator, now.moment.now, entityRef);
  const auto* shooter = its<Shooter>(now.moment);
  m_Animator->set("shooting", shooter && shooter->shooting());
  m_Animator->set("weaponType", m_Weapon ? float(m_Weapon->type.weaponType) : 0);
  m_Animator->set("shootRate", 1);
}

void PlayerCharacter::KillNow(Vec2 hitPosition, Vec2 direction) {
  DamageableEntity::KillNow(hitPosition, direction);
  hold(-1);
  m_Ragdoll->fall(fallVelocity(GetPosition(), hitPosition, direction));
}

void PlayerCharacter::RespawnedNow() {
  DamageableEntity::RespawnedNow();
  m_Ragdoll->reset();
}

void PlayerCharacter::AfterGameEndUpdate() {
  m_Animator->set("speedSqr", 0);
  m_Animator->set("shooting", 0);
}

void PlayerCharacter::Free() {
  hold(-1);
  m_Ragdoll->reset();
  DamageableEntity::Free();
}

}  // namespace QV::Game
