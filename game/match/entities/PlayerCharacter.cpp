#include "game/match/entities/PlayerCharacter.h"

#include "engine/core/ComponentClass.h"
#include "framework/presets/ColorPreset.h"
#include "game/match/hub/Units.h"
#include "game/match/view/PlayerCamera.h"
#include "simulation/combat/WeaponDefinition.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/LiveComponents.h"

using namespace engine;

namespace QV::Game {

COMPONENT(PlayerCharacter)

void PlayerCharacter::Spawn(const Moment& moment) {
  SimObjectPooled::Spawn(moment);
  const auto& live = *its<LiveData>(moment);
  m_Body->setMesh(m_Resources->GetPlayerSkinName(moment, live.myOwner));
  m_Weapon = -1;
  UpdateItem(moment);
}

void PlayerCharacter::UpdateItem(const Moment& moment) {
  SimObjectPooled::UpdateItem(moment);
  const auto& live = *its<LiveData>(moment);
  const auto& colors = Graphic::ColorPreset::get();
  const bool isFriend = m_PlayerCamera->IsFriendly(moment, live.myOwner);
  m_Body->setOutline(isFriend ? colors.meOutline : colors.enemyPlayerOutline);
  m_TeamMateIndicator->setColor(isFriend ? colors.friendly : colors.enemy);
  setWeapon(its<Weapon>(moment)->weaponIndex);
  SetAnimator(moment);
}

void PlayerCharacter::setWeapon(int weaponIndex) {
  if (m_Weapon == weaponIndex) return;
  m_Weapon = weaponIndex;
  const WeaponConcreteTier* weapon = m_Resources->weapon(weaponIndex);
  if (!weapon) return;
  m_Body->hold("HandR", weapon->skinName);
  const bool isDual = weapon->type.weaponType == WeaponType::DualWield || weapon->type.weaponType == WeaponType::Punch;
  m_Body->hold("HandL", isDual ? weapon->skinName : "");
  m_CameraDistance = 36 + 3.2f * real(weapon->configRow.ShootRange);
}

// He may run one way and look another: his legs then turn, or run backwards.
void PlayerCharacter::SetAnimator(const Moment& moment) {
  const auto* body = its<Body2D>(moment);
  const Vec2 velocity = body ? body->velocity : Vec2();
  const float x = real(velocity.x), y = real(velocity.y), speedSqr = x * x + y * y;
  float stride = 0, pace = 1;
  if (speedSqr > 0.3f) {
    const float way = std::atan2(x, y) * 57.29578f;
    stride = std::remainder(way - degreesOf(its<Transform2D>(moment)->Rotation), 360.f);
    if (std::abs(stride) > 100) {
      stride = std::remainder(stride + 180, 360.f);
      pace = -1;
    }
  }
  m_Animator->set("speedSqr", speedSqr);
  m_Animator->set("stride", stride);
  m_Animator->set("pace", pace);
  m_Animator->set("shooting", its<Shooter>(moment)->shooting());
  const WeaponConcreteTier* weapon = m_Resources->weapon(m_Weapon);
  m_Animator->set("weaponType", weapon ? float(weapon->type.weaponType) : 0);
  m_Animator->set("shootRate", 1);
}

}  // namespace QV::Game
