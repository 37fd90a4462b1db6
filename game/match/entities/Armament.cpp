/*
 * Turns a fighter's weapon, shooting state and ability into a stance: meshes for both hands and
 * the back, a pose number and clip speeds. A stance begins with the weapon's own values, then a
 * running ability overwrites some or all of them, and for heroes the rate-of-fire boost is
 * multiplied in last. An Armament passes the result to figure and animator. It remembers the
 * meshes it gave out, so it must stay with one figure: a new one would not get meshes that seem to
 * be held already.
 */
#include "game/match/entities/Armament.h"

#include "game/heroes/roster/WeaponCatalogue.h"
#include "game/match/hub/Units.h"
#include "simulation/combat/WeaponDefinition.h"
#include "simulation/model/AbilityComponents.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/WeaponComponents.h"

using namespace engine;

namespace QV::Game {

Stance Stance::of(const GameResourceManager& resources, const ::Weapon* weapon, const ::Shooter* shooter,
                  const ::PlayerAbilityManager* ability) {
  Stance stance;
  const WeaponConcreteTier* gun = weapon ? resources.weapon(weapon->weaponIndex) : nullptr;
  if (gun) {
    stance.right = gun->skinName;
    stance.weaponType = float(gun->type.weaponType);
    if (gun->type.isDual()) stance.left = gun->skinName;
    // The remaining duration isn't asked here, so this pose also holds before and after the
    // ability. While it runs, the switch below replaces it with DUAL_RAIN.
    if (ability && ability->playerAbility == PlayerAbility::MakeItRain && gun->type.weaponType == WeaponType::DualWield)
      stance.weaponType = DUAL_CALM;
    stance.firstShooRate = partOf(gun->type.baseToFirstShoot, gun->configRow.FirstShootTime);
    stance.shootRate = partOf(gun->type.baseToShoot, gun->configRow.ShootTime);
  }
  stance.isShooting = shooter && shooter->shooting();
  if (!ability || ability->playerAbilityRemainingDuration <= 0) return stance;
  auto fires = [&](int index, float type, bool isInBoth) {
    // If there is no weapon at this index, the meshes and specialRate stay as they were, but pose
    // and shooting still change.
    const WeaponConcreteTier* other = resources.weapon(index);
    if (other) {
      stance.right = other->skinName;
      stance.left = isInBoth ? other->skinName : "";
      stance.specialRate = partOf(other->type.baseToShoot, other->configRow.ShootTime);
    }
    stance.weaponType = type;
    stance.isShooting = true;
  };
  auto carries = [&](std::string left, float type) {
    // The gun goes from the right hand to the back. A second gun in the left hand is overwritten,
    // even by an empty name.
    stance.back = std::exchange(stance.right, "");
    stance.left = std::move(left);
    stance.weaponType = type;
    stance.isShooting = false;
  };
  switch (ability->playerAbility) {
    case PlayerAbility::Minigun:
      fires(WeaponDefinition::MINIGUN_ABILITY_REPLACE_INDEX, float(WeaponType::Minigun), false);
      break;
    case PlayerAbility::MakeItRain: fires(WeaponDefinition::MAKEITRAIN_ABILITY_REPLACE_INDEX, DUAL_RAIN, true); break;
    case PlayerAbility::Wunderwaffe:
      fires(WeaponDefinition::CHAINGUN_ABILITY_REPLACE_INDEX, float(WeaponType::ChainGun), false);
      // This gun shoots only while the shooter does, so the true that fires() has set is replaced.
      stance.isShooting = shooter && shooter->shooting();
      break;
    // A whole new stance: left hand and back are empty, isShooting is false, and the rates are 1
    // again.
    case PlayerAbility::HammerTime: stance = {.right = "Hammer", .weaponType = HAMMER}; break;
    case PlayerAbility::WraithDrone: carries("DroneControl", STEERS); break;
    case PlayerAbility::Charge: carries("", 0); break;
    default: break;
  }
  return stance;
}

Stance Stance::ofHero(const GameResourceManager& resources, const Moment& moment, EntityRef hero) {
  const Frame& f = moment.now;
  const auto* weapon = f.get<::Weapon>(hero);
  const auto* live = f.get<LiveData>(hero);
  Stance stance = of(resources, weapon, f.get<::Shooter>(hero), f.get<::PlayerAbilityManager>(hero));
  if (!weapon || !live) return stance;
  const WeaponAttack& attack = assetOf<WeaponDefinition>(f).GetWeaponAttack(weapon->weaponIndex);
  const float boost = real(attack.GetRateOfFireMult(f, *weapon, f.GetPlayerOrBotDataWithCheck(live->myOwner), live));
  // specialRate isn't boosted. With a boost of 1.5, a shootRate of 0.8 becomes 1.2.
  stance.firstShooRate *= boost;
  stance.shootRate *= boost;
  return stance;
}

void Armament::take(Figure& figure, Animator& animator, const Stance& stance) {
  hold(figure, {stance.right, stance.left, stance.back});
  animator.set("weaponType", stance.weaponType);
  // The old value must be read before the next line overwrites it, so that "raise" is triggered
  // once when shooting starts and not in every update.
  if (stance.isShooting && animator.value("shooting") == 0) animator.trigger("raise");
  animator.set("shooting", stance.isShooting);
  animator.set("firstShooRate", stance.firstShooRate);
  animator.set("shootRate", stance.shootRate);
  animator.set("specialRate", stance.specialRate);
}

void Armament::hold(Figure& figure, const std::array<std::string, 3>& meshes) {
  static constexpr std::string_view JOINTS[] = {"HandR", "HandL", "Back"};
  for (size_t i = 0; i < meshes.size(); i++) {
    if (m_Held[i] == meshes[i]) continue;
    m_Held[i] = meshes[i];
    figure.hold(JOINTS[i], meshes[i]);
  }
}

}  // namespace QV::Game
