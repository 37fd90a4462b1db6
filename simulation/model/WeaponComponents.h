#pragma once
// Guns, what makes them fire, and how they are aimed.

#include "lockstep/state/Record.h"
#include "simulation/enums/HeroTypes.h"
#include "simulation/enums/WeaponTypes.h"

class Frame;
class WeaponAttack;
struct LiveData;

// The gun of a character. Its bonuses come from the player's gear, its upgrades are won in the match.
struct Weapon {
  static constexpr int32_t NOT_RELOADING = -1;

  uint8_t accuracy = 0;  // percent, like the other bonuses except `magazine`
  uint8_t fireRate = 0;
  uint8_t magazine = 0;  // additional shots
  uint8_t range = 0;
  uint8_t reload = 0;
  uint8_t speedUp = 0;
  std::array<int8_t, 4> upgrades{};  // levels by WeaponUpgrade
  int16_t ammo = 0;
  uint16_t damagePromile = 1000;
  uint16_t weaponIndex = 0;  // into WeaponDefinition::weaponAttacks
  int32_t reloadStartFrame = NOT_RELOADING;
  FIELDS(accuracy, fireRate, magazine, range, reload, speedUp, upgrades, ammo, damagePromile, weaponIndex,
         reloadStartFrame)

  int8_t& level(WeaponUpgrade upgrade) { return upgrades[size_t(upgrade)]; }
  int8_t level(WeaponUpgrade upgrade) const { return upgrades[size_t(upgrade)]; }
  bool isReloading() const { return reloadStartFrame != NOT_RELOADING; }

  int16_t GetMaxAmmo(const WeaponAttack& weaponAsset) const;
  void FastForwardReloading(const WeaponAttack& weaponAsset);
};

// Kills raise a character's weapon level; each level lets the player pick one of two upgrades.
struct WeaponLeveling {
  uint8_t level = 0;
  uint8_t pickedLevel = 0;          // levels whose upgrade was picked
  std::array<uint8_t, 2> toPick{};  // the offers: 1 + place in WeaponUpgradeDefinition::possibless, 0 for none
  uint16_t autoPickTimer = 0;       // frames until the first offer is taken; 0: not running
  uint16_t xp = 0;                  // towards the next level
  FIELDS(level, pickedLevel, toPick, autoPickTimer, xp)
};

// Fires what the entity has, a Weapon or an AttackData, while its trigger is held.
struct Shooter {
  enum Flags : uint8_t { SHOOTING = 1, PRIMARY = 2 };  // PRIMARY: the next shot comes from the first hand

  uint8_t batchBullets = 0;  // shots left in the burst
  uint8_t shooterFlags = 0;
  Fixed ToFire;  // seconds until the next shot
  FIELDS(batchBullets, shooterFlags, ToFire)

  bool shooting() const { return shooterFlags & SHOOTING; }
  void shooting(bool on) { shooterFlags = uint8_t(on ? shooterFlags | SHOOTING : shooterFlags & ~SHOOTING); }
  bool ShootPrimary() {  // the hands take turns
    shooterFlags ^= PRIMARY;
    return !(shooterFlags & PRIMARY);
  }
  void Reset(const WeaponAttack& def, bool keepFire);
};

// The gun of a turret or a drone.
struct AttackData {
  int8_t originType = 0;  // what fires the bullets: a code from namespace sourceCode
  WeaponType weaponType{};
  uint16_t damage = 0;
  uint16_t specialWeaponCode = 0;  // see WeaponDefinition::GetAttackSHoot
  Fixed range;
  Fixed shootHeight;  // above the shooter's feet
  Fixed timeToShoot;  // seconds between shots
  Vec2 bulletSpawnOffset;
  FIELDS(originType, weaponType, damage, specialWeaponCode, range, shootHeight, timeToShoot, bulletSpawnOffset)
};

// Extra bullets that fan out beside each shot of an AttackData.
struct MultiShooting {
  uint8_t count = 0;
  uint8_t exposionPercent = 0;  // of the explosion's full radius
  uint16_t damage = 0;
  // Radians between neighbouring bullets: a random value from minAngle to maxAngle.
  Fixed maxAngle;
  Fixed minAngle;
  FIELDS(count, exposionPercent, damage, maxAngle, minAngle)
};

struct AimData {
  ShootingVariant shootingMethod{};
  int32_t aimedOnFrame = 0;  // when `aimed` last changed
  Bool32 autoAim;
  EntityRef aimed;
  Fixed reaimTimer;  // seconds until the next search for a target
  Vec2 aimDirection;
  FIELDS(shootingMethod, aimedOnFrame, autoAim, aimed, reaimTimer, aimDirection)
};

// Whether others can aim at the entity.
struct AimHelper {
  static constexpr DenyAimIndicators INVISIBILITY =
      DenyAimIndicators::Invisible | DenyAimIndicators::InvisibleByPole | DenyAimIndicators::InvisibleByDrone;

  DenyAimIndicators denyAim{};
  int32_t lastMoveFrame = 0;
  int32_t lastShootFrame = 0;
  int32_t lastHitFrame = 0;  // when it last hurt a hero or an NPC; things such as crates don't count
  Vec2 stay;                 // a place near which the entity has been since stayFrame
  int32_t stayFrame = 0;
  FIELDS(denyAim, lastMoveFrame, lastShootFrame, lastHitFrame, stay, stayFrame)

  void NoteStay(const Frame& f, Vec2 position);
  bool IsInvisibilityActive() const { return has(denyAim, INVISIBILITY); }
  bool IsTransformed() const { return has(denyAim, DenyAimIndicators::Transformed); }
  Fixed TimeFromHideAgain(const Frame& f) const;  // seconds; 0 or less: its last shot still reveals the entity
  bool IsInvisible(const Frame& f) const { return IsInvisibilityActive() && TimeFromHideAgain(f) > 0; }
  Fixed GetRangeMultiplier(const Frame& f) const;
  bool CanAim(const Frame& f) const;

  static bool IsTargetable(const Frame& f, const AimHelper* aimHelper, const LiveData& liveData);
  // Whether the place lies in a cloud that hides people from the attacking player, as it belongs to another team.
  static bool IsInHideCloud(const Frame& f, Vec2 pos, Fixed h, PlayerRef attackingPlayer);
};

// While the entity shoots, some bullets fly through it.
struct BulletIgnore {
  uint8_t chance = 0;  // percent
  PlayerAbility byAbility{};
  FIELDS(chance, byAbility)
};
