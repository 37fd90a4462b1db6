/*
 * Draws cars and the payload as the simulation's frames describe them. A car's update first
 * settles whether the car is there, then lets a helper draw each sign of its state: colour,
 * wheels, nitro, blast and smoke. The smoke, the nitro bar and the marker are rented from the pool
 * and kept in members, whose being set also tells that the sign is showing. KillNow and Free both
 * let them go through dropSigns. The payload rents nothing: its circles get their size at spawn,
 * and its colour, mesh and motion follow its state in each update.
 */
#include "game/match/entities/MachineViews.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Time.h"
#include "framework/presets/ColorPreset.h"
#include "game/match/entities/Walker.h"
#include "game/match/hub/Units.h"
#include "game/match/view/GamePool.h"
#include "game/match/view/GameResourceManager.h"
#include "game/match/view/PlayerCamera.h"
#include "game/match/view/Wreck.h"
#include "simulation/model/AbilityComponents.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/WorldComponents.h"

using namespace engine;

namespace QV::Game {

COMPONENT(VehicleEntity)
COMPONENT(Mech)

// --- Cars

void VehicleEntity::Spawn(const Moment& moment) {
  // The view is pooled, so the area may still be on from its last use.
  m_Area->setEnabled(false);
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
  // With health 0 in the current frame and 40 in the verified one, the update stops after the
  // cover. A car that the verified frame doesn't have isn't held back.
  const auto* certain = moment.verified.get<LiveData>(entityRef);
  if (live->hp == 0 && certain && certain->hp != 0)  // a destroyed car keeps its look until its blast is verified
    return m_Vehicle->setCover(flashOr());
  const bool isDriven = moment.now.exists(vehicle->playerInside);
  // An empty car appears only when more than a second has passed since its `spawnFrame`: at 30
  // updates a second, one from frame 100 shows in frame 131. With a driver it shows at once.
  const bool isThere = live->hp != 0 && (isDriven || vehicle->spawnFrame < moment.now.Number - moment.now.updateRate());
  m_Vehicle->setEnabled(isThere);
  m_CanShowHealthBar = isThere && (live->hp < live->maxHP || isDriven);
  m_HudAligner.setOnTop(isDriven && vehicle->playerInside == m_PlayerCamera->showedFor);
  DamageableEntity::UpdateItem(moment);
  setWalk(*m_Animator, moment.now, entityRef);
  const auto& colors = Graphic::ColorPreset::get();
  m_Vehicle->setOutline(m_IsFriendlyToCamera    ? colors.meOutline
                        : live->myOwner.valid() ? colors.enemyPlayerOutline
                                                : colors.itemOutline);
  paint(live->myOwner);
  steer(moment);
  showNitro(moment, *vehicle, isThere);
  m_Vehicle->setCover(flashOr());
  showDetonation(moment, *vehicle);
  // The marker is rented when the car becomes free and given back when it no longer is. If the
  // pool has none, m_MapMarker stays null and the next update tries again.
  const bool isFree = isThere && !isDriven && !m_IsDead;
  if (isFree && !m_MapMarker) {
    m_MapMarker = m_GamePool->Rent<MapMarker>("green-arrow");
    if (m_MapMarker) m_MapMarker->Show(*m_HealthBarPosition);
  } else if (!isFree && m_MapMarker) {
    m_MapMarker->Free();
    m_MapMarker = nullptr;
  }
  // The limit of 1 keeps a `maxHP` of 0 from dividing by zero.
  smoke(float(live->hp) / float(std::max<int>(live->maxHP, 1)));
}

// The car's colour shows whether a friend, an enemy or nobody owns it.
void VehicleEntity::paint(PlayerRef owner) {
  const std::string_view mesh = m_IsFriendlyToCamera ? "buggy-friend" : owner.valid() ? "buggy-enemy" : "buggy";
  // This runs in every full update, so the mesh is set only when it differs.
  if (m_Vehicle->meshName() != mesh) m_Vehicle->setMesh(mesh);
}

// The front wheels turn to the side to which the car turns.
void VehicleEntity::steer(const Moment& moment) {
  constexpr float MOST = 35, SPEED = 450;  // MOST in degrees, SPEED in degrees a second
  const auto now = poseIn(moment.now), before = poseIn(moment.before);
  // The remainder takes the short way round: from 350 to 10 degrees is a change of 20, not -340.
  // If a pose is lacking the change is 0, and the wheels go back to straight.
  const float change = now && before ? std::remainder(now->turn - before->turn, 360.f) : 0;  // in a tick
  // At 30 updates a second, 3 degrees in a tick are 90 a second, which turns the wheels by 22.5;
  // from 140 a second on they stay at 35.
  const float wanted = std::clamp(change * float(moment.now.updateRate()) / 4, -MOST, MOST);
  // The step depends on the time passed, not on the count of calls: in 0.02 s the wheels turn by 9
  // degrees at most, so from 0 to 35 takes four such calls.
  const float step = SPEED * Time::delta();
  m_Steering += std::clamp(wanted - m_Steering, -step, step);
  m_Animator->set("stride", m_Steering);
  const auto* body = its<Body2D>(moment);
  // The player who sits in the car hears its engine also while it stands.
  const EntityRef driver = its<::Vehicle>(moment)->playerInside;
  // `local` is checked before it serves as an index into `playerHolders`.
  const bool isOwn = moment.local.valid() && moment.now.exists(driver) &&
                     driver == moment.now.Global().playerHolders[moment.local].character;
  m_MoveSound->setOn(m_Vehicle->enabled() && (isOwn || (body && body->velocity.length() > 2)));
}

// A flame while the nitro burns, and then a bar until it can be lit again.
void VehicleEntity::showNitro(const Moment& moment, const ::Vehicle& vehicle, bool isThere) {
  const auto& config = moment.now.Config();
  const float since = float(moment.now.Number - vehicle.nitroStartFrame) / float(moment.now.updateRate());
  // A start frame of 0 means that the nitro hasn't been lit.
  const bool wasLit = isThere && vehicle.nitroStartFrame > 0;
  m_Nitro->setActive(wasLit && since < real(config.vehicleNitroDuration));
  // Counts down burning and cooling together. With 3 s of flame and 10 s of cooling, 5 s after the
  // start 8 s are left, and the bar stands at 0.8. While the flame burns, the value given to the
  // bar is above 1.
  const float left = real(config.vehicleNitroColldown + config.vehicleNitroDuration) - since;
  const bool isCooling = wasLit && left > 0;
  if (isCooling && !m_NitroCooldown) {
    m_NitroCooldown = m_GamePool->Rent<EffectProgressBar>();
    if (!m_NitroCooldown) return;
    m_NitroCooldown->InitializeHudElement(*m_HealthBarPosition, {0, -20}, 1);
    m_NitroCooldown->object().setActive(true);
  } else if (!isCooling && m_NitroCooldown) {
    m_NitroCooldown->Free();
    m_NitroCooldown = nullptr;
  }
  // The lower limit of 0.1 keeps a cooldown of 0 from dividing by zero.
  if (m_NitroCooldown)
    m_NitroCooldown->SetValues(left / std::max(real(config.vehicleNitroColldown), 0.1f), "", {0.7f, 0.7f, 0.7f, 0.7f});
}

// A circle around a car that somebody drives shows how far its blast would reach.
void VehicleEntity::showDetonation(const Moment& moment, const ::Vehicle& vehicle) {
  const auto& colors = Graphic::ColorPreset::get();
  const Color color = m_IsFriendlyToCamera ? colors.playerFriendly : colors.playerEnemy;
  const float radius = real(moment.now.Config().vehicleSelfDestroyedExplosiveRadius);
  const bool isCounting = vehicle.framesToDetonate != 0 && !m_IsDead;
  // At most one of the two circles is on: this one before the countdown, m_Border during it.
  m_UnderBorder->setEnabled(!isCounting && !m_IsDead && moment.now.exists(vehicle.playerInside));
  m_UnderBorder->setColor(color.withAlpha(0.25f));
  m_Border->setEnabled(isCounting);
  // The sprites take a full width, so the radius is doubled.
  for (GroundSprite* sprite : {m_Border.get(), m_UnderBorder.get()}) sprite->setSize({2 * radius, 2 * radius});
  // The countdown is called in each full update, with 0 when nothing counts, so it also learns
  // that a count has ended.
  if (m_Countdown.show(isCounting ? vehicle.framesToDetonate : 0, radius, color, *m_Area, *m_Border, *m_Vehicle))
    m_Resources->PlaySound(GetPosition(), "Beep");
}

void VehicleEntity::smoke(float health) {
  const auto [smokes, burns] = m_Resources->vehicleFireLimits();
  const bool isSmoking = m_LastHp != 0 && !m_IsDead && health < smokes, isBurning = health < burns;
  // The effect changes only when the car's state does. With limits of 0.5 and 0.2, health 0.4
  // smokes and 0.1 burns; going from one to the other stops the old particle and rents a new one.
  // If the pool gave none, the states still differ and the next call tries again.
  if (isSmoking == bool(m_DamagedBurn) && isBurning == m_IsBurning) return;
  if (m_DamagedBurn) m_DamagedBurn->StopPlay();
  m_DamagedBurn = isSmoking ? m_GamePool->Rent<PooledParticle>(isBurning ? "Fire" : "EngineSmoke") : nullptr;
  m_IsBurning = isBurning;
  if (m_DamagedBurn) m_DamagedBurn->PlayLooped(GetPosition() + Vector3{0, 1, 0}, {}, &object(), false);
}

void VehicleEntity::KillNow(Vec2 hitPosition, Vec2 direction) {
  DamageableEntity::KillNow(hitPosition, direction);
  // The places are given in the car's own space, so the four small bursts sit around its middle
  // whichever way it faces.
  auto burst = [this](const char* effect, Vector3 at) {
    if (auto* particle = m_GamePool->Rent<PooledParticle>(effect))
      particle->PlayOnPosition(m_Vehicle->object().world().point(at));
  };
  burst("landExplosionBig", {0, 1, 0});
  for (float x : {-0.8f, 0.8f})
    for (float z : {-2.f, 2.f}) burst("itemExplosion", {x, 0.5f, z});
  m_Resources->PlaySound(GetPosition(), "Explosion");
  Wreck::Leave(*m_GamePool, *m_Vehicle);
  m_Vehicle->setEnabled(false);
  m_MoveSound->setOn(false);
  dropSigns();
}

// Each member is cleared once let go, so that Free after KillNow doesn't give anything back twice.
void VehicleEntity::dropSigns() {
  if (m_DamagedBurn) m_DamagedBurn->StopPlay();
  m_DamagedBurn = nullptr;
  if (m_NitroCooldown) m_NitroCooldown->Free();
  m_NitroCooldown = nullptr;
  if (m_MapMarker) m_MapMarker->Free();
  m_MapMarker = nullptr;
}

void VehicleEntity::Free() {
  dropSigns();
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
  // Only the lowest bit of `otherData` counts here; it drives both the walk and the sound.
  m_Animator->set("speedSqr", payload->otherData & 1);
  m_MoveSound->setOn(payload->otherData & 1);
  const auto& colors = Graphic::ColorPreset::get();
  // A number below the player count is a team that holds the payload. Other values are states
  // without a holder, so `isOurs` is looked at only when `isHeld` is true.
  const bool isHeld = payload->controlingTeam < moment.now.PlayerCount();
  const bool isOurs = payload->controlingTeam == m_PlayerCamera->GetShowedForTeam(moment);
  const Color color = isHeld                                        ? isOurs ? colors.azure : colors.softRed
                      : payload->controlingTeam == Payload::NEUTRAL ? colors.white
                                                                    : colors.yellow;  // both teams are there
  const std::string_view mesh = !isHeld ? "mech" : isOurs ? "mech-friend" : "mech-enemy";
  if (m_Body->meshName() != mesh) m_Body->setMesh(mesh);
  m_OutlineCircle->setColor(color);
  m_InnerCircle->setColor(color.withAlpha(0.2f));
}

void Mech::AfterGameEndUpdate() { m_Animator->set("speedSqr", 0); }

}  // namespace QV::Game
