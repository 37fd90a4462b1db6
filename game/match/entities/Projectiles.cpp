#include "game/match/entities/Projectiles.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Time.h"
#include "framework/presets/ColorPreset.h"
#include "game/match/hub/Units.h"
#include "game/match/view/GamePool.h"
#include "game/match/view/PlayerCamera.h"
#include "game/match/view/PooledParticle.h"
#include "simulation/field/GameMapData.h"
#include "simulation/model/BulletComponents.h"
#include "simulation/model/LiveComponents.h"

using namespace engine;

namespace QV::Game {

COMPONENT(Grenade)
COMPONENT(MortarGrenade)
COMPONENT(BreachMissile)
COMPONENT(RotatingAxe)

static Vector3 onGround(const Moment& moment, Vec2 place) {
  return toWorld(place, mapData(moment.now).GetHeightForPosition(place, 100, 0.02_fp));
}

void Grenade::Spawn(const Moment& moment) {
  SimObjectPooled::Spawn(moment);
  m_PreviousPosition = GetPosition();
  if (const auto* grenade = its<::Grenade>(moment)) {
    const float size = 2 * real(grenade->explosionRadius);
    m_ExplodeWarning->setSize({size, size});
    m_Progress->setSize({size, size});
  }
  UpdateItem(moment);
}

void Grenade::UpdateItem(const Moment& moment) {
  SimObjectPooled::UpdateItem(moment);
  const auto* grenade = its<::Grenade>(moment);
  if (!grenade) return;
  const Vector3 way = GetPosition() - m_PreviousPosition;
  if (way.squaredLength() > 1e-5f) m_Heading = Quaternion::looking(way);
  m_Model->object().setRotation(m_Heading);
  m_PreviousPosition = GetPosition();

  const auto warning = warningOf(moment, *grenade);
  m_ExplodeWarning->setEnabled(warning.has_value());
  m_Progress->setEnabled(warning.has_value());
  if (!warning) return;
  const auto& colors = Graphic::ColorPreset::get();
  showWarning(*warning, m_PlayerCamera->IsFriendly(moment, grenade->myOwner) ? colors.trapMy : colors.trapEnemy);
}

void Grenade::showWarning(const Warning& warning, Color color) {
  m_ExplodeWarning->setColor(color.withAlpha(0.3f));
  m_Progress->setColor(color);
  m_Progress->setAmount(clamp01(warning.left));
  for (GroundSprite* sprite : {m_ExplodeWarning.get(), m_Progress.get()}) sprite->object().setPosition(warning.place);
}

std::optional<Grenade::Warning> Grenade::warningOf(const Moment& moment, const ::Grenade& grenade) {
  const int left = grenade.explodeFrame - moment.now.Number;
  if (left <= 0 || its<Body2D>(moment)) return std::nullopt;  // a grenade with a body still flies
  return Warning{GetPosition(), float(left) / float(std::max(grenade.fuseFrames, 1))};
}

void MortarGrenade::Spawn(const Moment& moment) {
  m_SpawnFrame = moment.now.Number;
  m_Destination = {};
  const auto* grenade = its<::Grenade>(moment);
  const auto* aimer = grenade ? moment.now.get<MortarAimer>(grenade->sourceEntity) : nullptr;
  if (aimer) {
    m_Destination = onGround(moment, aimer->FlyDistance);
    m_Seconds = std::max(real(aimer->ExpectedTimeToFly), 0.1f);
  }
  Grenade::Spawn(moment);
  if (auto* flash = m_GamePool->Rent<PooledParticle>("muzzle-rocket"))
    flash->PlayOnPosition(GetPosition(), Quaternion::degrees({-90, 0, 0}));
}

void MortarGrenade::UpdateItem(const Moment& moment) {
  Grenade::UpdateItem(moment);
  const auto* grenade = its<::Grenade>(moment);
  if (!grenade) return;
  m_ExplodeWarning->setAlpha(0.3f + 0.15f * float(std::sin(6 * Time::now())));  // pulses about once a second
  m_Roll += 180 * Time::delta();
  m_Model->object().setRotation(m_Model->object().rotation() * Quaternion::degrees({0, 0, m_Roll}));
  // It leaves the barrel small, and grows on its way.
  const float age = float(moment.now.Number - m_SpawnFrame) / float(moment.now.updateRate());
  m_Model->object().setLocalScale(Vector3::one() * mix(0.3f, 1.4f, clamp01(age)));
  const auto* mortar = moment.now.get<Transform2D>(grenade->sourceEntity);
  const auto* live = moment.now.get<LiveData>(grenade->sourceEntity);
  const auto* vertical = moment.now.get<TransformVertical>(grenade->sourceEntity);
  const bool isSeen = mortar && vertical && live && live->hp != 0 && m_Destination != Vector3() &&
                      !m_PlayerCamera->IsFriendly(moment, grenade->myOwner);
  m_PathToMortar->setEnabled(isSeen);
  if (!isSeen) return;
  const Vector3 here = m_PathToMortar->object().position(), from = toWorld(mortar->Position, vertical->Position);
  m_PathToMortar->setPoints({from + Vector3{0, 0.1f, 0} - here, m_Destination + Vector3{0, 0.1f, 0} - here});
}

std::optional<Grenade::Warning> MortarGrenade::warningOf(const Moment& moment, const ::Grenade&) {
  if (m_Destination == Vector3()) return std::nullopt;
  const float flown = float(moment.now.Number - m_SpawnFrame) / float(moment.now.updateRate());
  return Warning{m_Destination, 1 - flown / m_Seconds};
}

void BreachMissile::Spawn(const Moment& moment) {
  if (const auto* grenade = its<::Grenade>(moment)) m_Radius = std::max(real(grenade->explosionRadius), 0.1f);
  Grenade::Spawn(moment);
  const auto* rocket = its<FlyingRocket>(moment);
  const bool isLaunched = rocket && moment.now.Number < rocket->spawnFrame + moment.now.updateRate() / 2;
  auto* flash = isLaunched ? m_GamePool->Rent<PooledParticle>("muzzle-rocket") : nullptr;
  if (flash)
    flash->PlayOnPosition(GetPosition(), Quaternion::looking(onGround(moment, rocket->aimPosition) - GetPosition()));
}

void BreachMissile::showWarning(const Warning& warning, Color color) {
  Grenade::showWarning(warning, color);
  m_Turn = std::fmod(m_Turn + 90 * Time::delta(), 360.f);
  m_Arrows->setPosition(warning.place);
  m_Arrows->setRotation(Quaternion::about(Vector3::up(), -m_Turn));
  const float away = std::pow(2 * m_Radius, 0.74f);  // larger rings have their arrows relatively nearer to the middle
  float angle = 0;
  for (GroundSprite* arrow : m_Arrows->all<GroundSprite>()) {
    const Quaternion turn = Quaternion::about(Vector3::up(), angle);
    arrow->setColor(color);
    arrow->object().setLocalPosition(turn * Vector3{0, 0, away});
    arrow->object().setLocalRotation(turn * Quaternion::about(Vector3::up(), 180));
    angle += 90;
  }
}

std::optional<Grenade::Warning> BreachMissile::warningOf(const Moment& moment, const ::Grenade&) {
  const auto* rocket = its<FlyingRocket>(moment);
  if (!rocket) return std::nullopt;
  return Warning{onGround(moment, rocket->aimPosition), 1};
}

void RotatingAxe::Spawn(const Moment& moment) {
  constexpr float SIZE = 2.6f;  // of the mesh, for an axe with a radius of 1
  if (const auto* axe = its<::RotatingAxe>(moment))
    m_Axe->setLocalScale(Vector3::one() * (SIZE * real(axe->axeRadius)));
  SimObjectPooled::Spawn(moment);
}

}  // namespace QV::Game
