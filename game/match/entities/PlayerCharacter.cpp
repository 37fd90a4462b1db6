#include "game/match/entities/PlayerCharacter.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Palette.h"
#include "engine/core/Time.h"
#include "framework/presets/ColorPreset.h"
#include "game/heroes/roster/WeaponCatalogue.h"
#include "game/match/entities/Walker.h"
#include "game/match/hub/Units.h"
#include "game/match/view/GamePool.h"
#include "game/match/view/PlayerCamera.h"
#include "simulation/combat/WeaponDefinition.h"
#include "simulation/field/GameMapData.h"
#include "simulation/model/AbilityComponents.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/MotionComponents.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/StatusComponents.h"
#include "simulation/model/WorldComponents.h"
#include "simulation/rules/Reloading.h"

using namespace engine;
using Line = QV::Graphic::HudElementAligner::Line;

namespace QV::Game {

COMPONENT(PlayerCharacter)

void PlayerCharacter::BeforeFullySpawn(const Moment& moment, const LiveData& live) {
  m_Body->setMesh(m_Resources->GetPlayerSkinName(moment, live.myOwner));
  m_Ragdoll->reset();
  m_HealthBarScale = live.myOwner == moment.local ? 1 : 0.75f;
  m_Armament.drop(*m_Body);
  if (const auto* hero = its<::PlayerCharacter>(moment)) m_DashStartFrame = hero->dashStartFrame;
  m_LastDenyDashFrame = moment.now.Number;
  recolor(moment, live.myOwner);
}

void PlayerCharacter::Spawn(const Moment& moment) {
  DamageableEntity::Spawn(moment);
  UpdateItem(moment);
  // A hero who died before this view was made lies on the ground.
  const auto* live = its<LiveData>(moment);
  const auto* transform = its<Transform2D>(moment);
  const bool isPlayed = live && live->myOwner.valid();
  if (isPlayed && transform && moment.now.Global().playerHolders[live->myOwner].state == PlayerState::Dead)
    fall(transform->Position, {});
}

void PlayerCharacter::recolor(const Moment& moment, PlayerRef owner) {
  m_Body->setOutline(outline());
  m_TeamMateIndicator->setColor(owner == moment.local
                                    ? Graphic::ColorPreset::get().localHealthBarColor
                                    : m_Resources->GetTeamPlayerColor(m_IsFriendlyToCamera, moment, owner));
}

Color PlayerCharacter::outline() const {
  const auto& colors = Graphic::ColorPreset::get();
  return m_IsFriendlyToCamera ? colors.meOutline : colors.enemyPlayerOutline;
}

void PlayerCharacter::FriendlyToCameraChanged(const Moment& moment, PlayerRef owner) {
  DamageableEntity::FriendlyToCameraChanged(moment, owner);
  recolor(moment, owner);
}

// While the player's own hero has little health, his bar turns red and back again and again. It passes through yellow,
// because green and red would mix to brown.
Color PlayerCharacter::barColor(const Moment& moment, const LiveData& live) const {
  constexpr double HALF = 0.4;  // seconds from one colour to the other
  const Color calm = DamageableEntity::barColor(moment, live);
  if (live.myOwner != moment.local || float(live.hp) > m_Resources->lowHealthThreshold() * float(live.maxHP))
    return calm;
  const auto way = float(std::abs(std::remainder(Time::now(), 2 * HALF)) / HALF);
  const Color between = *paletteColor("action");
  return way < 0.5f ? mix(calm, between, 2 * way)
                    : mix(between, Graphic::ColorPreset::get().localLowHealthBarColor, 2 * way - 1);
}

void PlayerCharacter::UpdateItem(const Moment& moment) {
  DamageableEntity::UpdateItem(moment);
  const auto* live = its<LiveData>(moment);
  const auto* hero = its<::PlayerCharacter>(moment);
  if (!live || !hero) return;
  const Frame& frame = moment.now;
  Now now{.moment = moment,
          .live = *live,
          .hero = *hero,
          .sinceSpawn = frame.Number - hero->spawnFrame,
          .isLocal = live->myOwner == moment.local,
          .isShown = entityRef == m_PlayerCamera->showedFor,
          .isMounted = frame.exists(hero->mount)};
  now.isHere = now.sinceSpawn >= ARRIVAL;
  if (live->myOwner.valid()) {
    const PlayerHolder& holder = frame.Global().playerHolders[live->myOwner];
    // A dead body stays for 5 seconds.
    if (holder.state == PlayerState::Dead)
      now.isHere &= frame.Number - holder.modeData.dieFrame() <= 5 * frame.updateRate();
  }
  m_CanShowHealthBar = now.sinceSpawn >= BAR_AFTER;
  updateArrival(now);
  UpdateDash(now);
  updateTrail(now);
  updateWeapon(now);
  updateVisibility(now);
  updateSigns(now);
  updateOffArea(now);
}

void PlayerCharacter::UpdateRays(const Moment& moment) {
  m_ApexField->UpdateApexVisuals(moment, entityRef, m_IsFriendlyToCamera);
}

// Flames and their sound surround the hero whom the camera shows while he is outside the safe ground.
void PlayerCharacter::updateOffArea(const Now& now) {
  const auto* damager = its<OffAreaDamager>(now.moment);
  const bool isOutside = now.isShown && now.live.hp > 0 && damager && (damager->damagedTimes || damager->damageTimer);
  m_OffAreaSound->setOn(isOutside);
  if (isOutside == bool(m_PlayerInDangerZoneParticles)) return;
  if (isOutside) {
    m_PlayerInDangerZoneParticles = m_GamePool->Rent<PooledParticle>("PLAYER_IN_ZONE_PARTICLES");
    if (m_PlayerInDangerZoneParticles) m_PlayerInDangerZoneParticles->PlayLooped(GetPosition(), {}, &object(), false);
  } else {
    m_PlayerInDangerZoneParticles->StopPlay();
    m_PlayerInDangerZoneParticles = nullptr;
  }
}

// He comes in a pod, which bursts when it has landed. He has no health until then.
void PlayerCharacter::updateArrival(const Now& now) {
  const bool isComing = now.sinceSpawn >= 0 && now.sinceSpawn < ARRIVAL;
  if (std::exchange(m_IsComing, isComing) && !isComing) {
    if (auto* dust = m_GamePool->Rent<PooledParticle>("podLanding")) dust->PlayOnPosition(GetPosition());
    if (now.isShown) m_PlayerCamera->SmallCameraShake(0.4f);
  }
  if (isComing && !m_Pod) {
    const RuntimePlayer* player = now.moment.now.GetPlayerOrBotDataWithCheck(now.live.myOwner);
    m_Pod = m_GamePool->Rent<PlayerRocket>();
    if (m_Pod) m_Pod->Prepare(m_Resources->GetDropPodName(player));
  }
  if (!m_Pod) return;
  m_Pod->UpdateToFract(isComing ? (float(now.sinceSpawn) + now.moment.part) / ARRIVAL : 1, GetPosition());
  if (!isComing) m_Pod = nullptr;
}

// Each dash has its sound only once, and so has each dash that was refused.
void PlayerCharacter::UpdateDash(const Now& now) {
  if (m_DashStartFrame < now.hero.dashStartFrame) {
    m_DashStartFrame = now.hero.dashStartFrame;
    m_Animator->trigger("dash");
    m_Resources->PlaySound(GetPosition(), "DashSound");
    if (auto* dust = m_GamePool->Rent<PooledParticle>("DashDust")) dust->PlayOnPosition(GetPosition());
  }
  if (!now.isLocal || m_LastDenyDashFrame >= now.hero.denyDashFrame - 7) return;
  m_LastDenyDashFrame = now.hero.denyDashFrame;
  m_Resources->PlaySound(GetPosition(), "DashNotAvailable");
  if (Time::now() < m_DenyTextEnd) return;  // whoever goes on tapping mustn't fill the screen with the same words
  m_DenyTextEnd = Time::now() + IngameText::LENGTH;
  if (auto* text = m_GamePool->Rent<IngameText>())
    text->showUnder(object(), m_Resources->Localize("ID_Dash_Not_Ready"), IngameText::GetColorByType(IngameText::hurt),
                    0.8f);
}

void PlayerCharacter::updateTrail(const Now& now) {
  const auto* ability = its<PlayerAbilityManager>(now.moment);
  const bool isHurried =
      ability && (ability->HaveActive(PlayerAbility::Charge) || ability->HaveActive(PlayerAbility::SpeedUp));
  const bool isFast = now.live.hp > 0 && now.isHere && !now.isMounted && m_Body->enabled() &&
                      (now.moment.now.Number < now.hero.dashEndFrame || now.hero.usedGrappingHook() ||
                       SpeedTrail::isFast(now.moment, entityRef, isHurried));
  m_FastTrail.show(isFast, object(), now.moment.now.GetPlayerOrBotDataWithCheck(now.live.myOwner), *m_GamePool,
                   *m_Resources);
}

void PlayerCharacter::updateWeapon(const Now& now) {
  const auto* weapon = its<::Weapon>(now.moment);
  if (weapon)
    if (const WeaponConcreteTier* gun = m_Resources->weapon(weapon->weaponIndex))
      m_CameraDistance = gun->configRow.CameraDistance;
  setWalk(*m_Animator, now.moment.now, entityRef);
  turnLaunchers(*m_Animator, now.moment.now, entityRef);
  if (now.live.hp == 0) return;
  m_Armament.take(*m_Body, *m_Animator, Stance::ofHero(*m_Resources, now.moment, entityRef));
}

void PlayerCharacter::standOut() { m_StandOutTime = Time::now(); }

// A dead hero is drawn dark, as he is no danger any more.
void PlayerCharacter::showLife(const Now& now) {
  const Color ink{0.1f, 0.08f, 0.14f}, shade{0.08f, 0.08f, 0.16f, 0.5f};
  const bool isDead = now.live.hp == 0;
  if (std::exchange(m_LooksDead, isDead) != isDead) {
    if (isDead) m_Body->setOutline(ink);
    else recolor(now.moment, now.live.myOwner);
  }
  constexpr double LENGTH = 0.6;  // seconds
  const bool standsOut = now.isShown && !isDead && Time::now() < m_StandOutTime + LENGTH;
  if (std::exchange(m_StandsOut, standsOut) != standsOut && !isDead) {
    recolor(now.moment, now.live.myOwner);
    if (standsOut) m_Body->setOutline({});
  }
  m_Body->setCover(isDead ? shade : flashOr(m_Glow.tint));
}

void PlayerCharacter::updateVisibility(const Now& now) {
  const auto* aim = its<AimHelper>(now.moment);
  const bool isHidden = now.live.hp > 0 && aim && aim->IsInvisibilityActive();
  float alpha = 1;
  if (now.isMounted) {
    alpha = 0;
    const bool isRecent = now.moment.now.Number <= m_LastChangeFrame + now.moment.now.updateRate();
    m_CanShowHealthBar &= m_IsFriendlyToCamera && isRecent;
  } else if (isHidden) {
    alpha = alphaOfHidden(now.moment.now, *aim, now.isShown ? 0.3f : m_IsFriendlyToCamera ? 0.1f : 0);
    m_CanShowHealthBar &= m_IsFriendlyToCamera;
  }
  const bool isTransformed = now.live.hp > 0 && aim && aim->IsTransformed();
  if (!m_IsFriendlyToCamera && m_PlayerCamera->isDisguised(now.moment, entityRef)) m_CanShowHealthBar = false;
  m_Glow.dress(*m_Body, *m_TransformTo, now.isHere || isTransformed ? alpha : 0, isTransformed, now.isShown);
  // While a hero falls from the sky, the ring also shows where he will land: that hurts whoever stands there.
  m_TeamMateIndicator->setEnabled((now.live.hp > 0 || m_IsComing) && alpha > 0 &&
                                  (!isTransformed || m_IsFriendlyToCamera));
  m_Glow.show(now.moment, entityRef, *m_Body, *m_GamePool, m_IsFriendlyToCamera,
              now.isHere && now.live.hp > 0 && alpha == 1 && !isTransformed);
  showLife(now);
  m_TransformTo->setCover(flashOr());
  const Vector3 place = GetPosition();
  const float ground = real(mapData(now.moment.now).GetHeightForPosition(toGround(place), fixedFrom(place.y), 0.5_fp));
  m_JumpShadow->setEnabled(now.isHere && alpha > 0 && ground + 0.25f < place.y);
  m_JumpShadow->object().setLocalPosition({0, ground - place.y, 0});
}

void PlayerCharacter::updateSigns(const Now& now) {
  const bool isOpen = now.isHere && m_CanShowHealthBar && !m_IsDead && now.live.hp > 0;
  SetName(isOpen && !now.isLocal, now.moment, now.live.myOwner);
  SetCoin(now, isOpen);
  m_HudAligner.setOnTop(now.isShown);
  UpdateReloading(now);
  if (isOpen && hasHealthBar() && m_PlayerCamera->gameCamera().sees(GetPosition(), 1))
    m_EffectIndicators.Process(EffectBarsController::effectsOf(now.moment, entityRef, m_IsFriendlyToCamera),
                               *m_HealthBarPosition, m_HudAligner, *m_GamePool, *m_Resources);
  else m_EffectIndicators.Cleenup(m_HudAligner);
  const auto& colors = Graphic::ColorPreset::get();
  if (!now.isHere || now.isMounted) m_Aim->Hide();
  else if (now.isShown) m_Aim->Show(now.moment, entityRef, now.live);
  else if (m_PlayerCamera->isHidden(now.moment, entityRef)) m_Aim->Hide();
  else m_Aim->Warn(now.moment, entityRef, now.live, m_IsFriendlyToCamera ? colors.playerFriendly : colors.playerEnemy);
}

void PlayerCharacter::SetCoin(const Now& now, bool isAllowed) {
  // Predictions of what other players take are often wrong, so their coins count only once they are verified.
  const Frame& frame = now.isLocal ? now.moment.now : now.moment.verified;
  const auto* holder = now.live.myOwner.valid() ? &frame.Global().playerHolders[now.live.myOwner] : nullptr;
  const auto* plunder = holder && isAllowed ? holder->modeData.get<PlunderSpecific>() : nullptr;
  if (plunder && !m_CoinCounter) {
    if (!raise(m_CoinCounter, 0.85f, 100, Line::INLINE_INDICATORS)) return;
  } else if (!plunder) {
    giveBack(m_CoinCounter);
  }
  if (!plunder) return;
  const auto* match = frame.Global().modeSpecific.get<PlunderSpecificData>();
  const bool isBest = match && plunder->coins > 0 && match->leaderboard[0] == holder->player;
  if (m_CoinCounter->UpdateNumber(plunder->coins, isBest)) m_HudAligner.arrange();
}

// The sign for reloading stands only over the hero whom the camera shows.
void PlayerCharacter::UpdateReloading(const Now& now) {
  const auto* weapon = its<::Weapon>(now.moment);
  const auto* ability = its<PlayerAbilityManager>(now.moment);
  const bool isReloading = now.isShown && !now.isMounted && !m_IsDead && now.live.hp > 0 && weapon &&
                           weapon->ammo <= 0 && weapon->reloadStartFrame >= 1 &&
                           !(ability && ability->HaveActive(PlayerAbility::Minigun));  // a minigun is never reloaded
  if (isReloading && !m_ReloadingIndicator) {
    raise(m_ReloadingIndicator, 1, 0, Line::RELOADING);
    if (raise(m_ReloadingLabel, 1, 1, Line::RELOADING))
      m_ReloadingLabel->UpdateText(m_Resources->Localize("ID_RELOADING"), {});
    m_HudAligner.arrange();
    m_Resources->PlaySound(GetPosition(), "Reloading");
  } else if (!isReloading) {
    giveBack(m_ReloadingIndicator);
    giveBack(m_ReloadingLabel);
  }
  if (!isReloading || !m_ReloadingIndicator) return;
  const Frame& frame = now.moment.now;
  const Fixed boost = GetReloadingMult(frame, frame.GetPlayerOrBotDataWithCheck(now.live.myOwner), now.live);
  const auto& attack = assetOf<WeaponDefinition>(frame).GetWeaponAttack(weapon->weaponIndex);
  m_ReloadingIndicator->UpdateProgress(real(attack.GetReloadProgress(frame, *weapon, boost)));
}

void PlayerCharacter::dropSigns() {
  m_FastTrail.end();
  if (m_PlayerInDangerZoneParticles) m_PlayerInDangerZoneParticles->StopPlay();
  m_PlayerInDangerZoneParticles = nullptr;
  m_OffAreaSound->setOn(false);
  m_ApexField->Free();
  giveBack(m_CoinCounter);
  giveBack(m_ReloadingIndicator);
  giveBack(m_ReloadingLabel);
  m_EffectIndicators.Cleenup(m_HudAligner);
}

void PlayerCharacter::KillNow(Vec2 hitPosition, Vec2 direction) {
  fall(hitPosition, direction);
  if (auto* burst = m_GamePool->Rent<PooledParticle>(m_IsFriendlyToCamera ? "FriendDefeat" : "Defeat"))
    burst->PlayOnPosition(GetPosition());
}

void PlayerCharacter::fall(Vec2 hitPosition, Vec2 direction) {
  DamageableEntity::KillNow(hitPosition, direction);
  dropSigns();
  m_Armament.drop(*m_Body);
  m_Glow.end();
  m_Aim->Hide();
  // If this death ends the match, no update follows that would hide the ring and the shadow.
  m_TeamMateIndicator->setEnabled(false);
  m_JumpShadow->setEnabled(false);
  m_Ragdoll->fall(fallVelocity(GetPosition(), hitPosition, direction));
}

void PlayerCharacter::RespawnedNow() {
  DamageableEntity::RespawnedNow();
  m_Ragdoll->reset();
}

void PlayerCharacter::AfterGameEndUpdate() {
  dropSigns();
  m_Animator->set("speedSqr", 0);
  m_Animator->set("shooting", 0);
  if (m_LooksDead) return;
  // No update follows that would end the flash of the last hit, or the white outline near the last blast.
  m_Body->setCover(m_Glow.tint);
  m_Body->setOutline(outline());
}

void PlayerCharacter::Free() {
  dropSigns();
  if (m_Pod) m_Pod->Free();
  m_Pod = nullptr;
  m_Armament.drop(*m_Body);
  m_Glow.end();
  m_Ragdoll->reset();
  DamageableEntity::Free();
}

}  // namespace QV::Game
