#include "game/match/entities/Projectiles.h"

#include "engine/core/ComponentClass.h"
#include "framework/presets/ColorPreset.h"
#include "game/match/hub/Units.h"
#include "game/match/view/GamePool.h"
#include "game/match/view/PlayerCamera.h"
#include "game/match/view/PooledParticle.h"
#include "simulation/field/GameMapData.h"

using namespace engine;

namespace QV::Game {

COMPONENT(Grenade)
COMPONENT(MortarGrenade)
COMPONENT(BreachMissile)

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
  // It points along its way, and lies as it came down.
  const Vector3 way = GetPosition() - m_PreviousPosition;
  if (way.squaredLength() > 1e-5f) m_Model->object().setRotation(Quaternion::looking(way));
  m_PreviousPosition = GetPosition();

  const auto warning = warningOf(moment, *grenade);
  m_ExplodeWarning->setEnabled(warning.has_value());
  m_Progress->setEnabled(warning.has_value());
  if (!warning) return;
  const auto& colors = Graphic::ColorPreset::get();
  const Color color = m_PlayerCamera->IsFriendly(moment, grenade->myOwner) ? colors.trapMy : colors.trapEnemy;
  m_ExplodeWarning->setColor(color.withAlpha(0.3f));
  m_Progress->setColor(color);
  m_Progress->setAmount(clamp01(warning->left));
  for (GroundSprite* sprite : {m_ExplodeWarning.get(), m_Progress.get()}) sprite->object().setPosition(warning->place);
}

std::optional<Grenade::Warning> Grenade::warningOf(const Moment& moment, const ::Grenade& grenade) {
  const int left = grenade.explodeFrame - moment.now.Number;
  if (left <= 0 || its<Body2D>(moment)) return std::nullopt;  // it still flies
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

std::optional<Grenade::Warning> MortarGrenade::warningOf(const Moment& moment, const ::Grenade&) {
  if (m_Destination == Vector3()) return std::nullopt;
  const float flown = float(moment.now.Number - m_SpawnFrame) / float(moment.now.UpdateRate());
  return Warning{m_Destination, 1 - flown / m_Seconds};
}

std::optional<Grenade::Warning> BreachMissile::warningOf(const Moment& moment, const ::Grenade&) {
  const auto* rocket = its<FlyingRocket>(moment);
  if (!rocket) return std::nullopt;
  return Warning{onGround(moment, rocket->aimPosition), 1};
}

}  // namespace QV::Game
