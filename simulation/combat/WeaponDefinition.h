#pragma once
// The weapon table: what each gun can do, and how one shot becomes bullets. ShootingSystem decides when a gun fires.

#include <memory>
#include <optional>
#include <vector>

#include "lockstep/state/Assets.h"
#include "simulation/enums/EntityTypes.h"
#include "simulation/model/StatusComponents.h"
#include "simulation/model/WeaponComponents.h"

struct NewBullet;
struct RuntimePlayer;

// What a bullet does to its target besides the damage.
struct CarriedEffects {
  std::optional<SlowDownEffect> slowDown;
  std::optional<AddHPEffect> addHP;
  std::optional<AddKevlarEffect> addKevlar;
  std::optional<KnocBackEnemies> knockBack;
  std::optional<DamageIncreaseLimitted> damageIncrease;
  std::optional<ElementExplosion> element;

  void SlowDown(const Frame& f, Fixed percent, Fixed seconds);
  void addTo(Frame& f, EntityRef bullet) const;
};

// One shot with all its modifiers.
struct Shot {
  uint16_t damage;
  bool penetrating = false;
  bool primary = true;  // from the first of two guns
  Fixed shootHeight;
  Fixed halfAngle;  // radians by which it may miss to each side
  EntityRef shooter;
  EntityTypes shooterType;
  PlayerRef owner;
  int8_t sourceSpecific = 0;  // a mercenary's skin
  RandomSession& rng;
  const AimData& aimer;
  const Weapon* weapon;         // null: the ability fires, without the bonuses of the gear
  const RuntimePlayer* player;  // null: the shooter has no perks and boosters
  CarriedEffects effects;
};

// The shots of a hero boss start higher up than those of heroes, but no higher than 1.4: from a platform 0.48 high they
// must still hit a hero on the ground, who is 1.9 high.
inline Fixed shootHeightOfLarge(Fixed ofHeroes) { return fixed::min(ofHeroes * 1.5_fp, 1.4_fp); }

class WeaponAttack {
 public:
  uint16_t weaponIndex = 0;
  WeaponType weaponType{};
  uint16_t baseDamage = 0;
  uint8_t damageUpgradePercent = 0;  // percent more damage for each level of the damage upgrade
  int16_t baseMagazineSize = 0;
  uint16_t ammoAddPerUpgrade = 0;
  Fixed reloadTime;               // seconds
  uint8_t reloadTimeUpgrade = 0;  // percent off per magazine upgrade
  Fixed shootRange;
  Fixed bulletSpeed;
  Fixed overshoot;            // how far bullets fly, as a factor of the range
  Fixed missAngleNoUpgraded;  // degrees of the whole cone
  Fixed missAngleFullUpgraded;
  Fixed runSpeedFactor;
  Fixed moveAndAimSpeedFactor;
  Fixed toFirstShoot;  // seconds from pressing the trigger
  Fixed timeToShoot;   // seconds between shots
  uint8_t rateOfFireBoost = 0;
  uint8_t bulletsInBatch = 0;  // 0: no bursts
  Fixed shootHeight;
  Fixed aimAngleOffset;
  Vec2 bulletOffset;  // where the muzzle is for the shooter: x to his right, y ahead
  Vec2 secondaryBulletOffset;
  std::array<int8_t, 4> maxUpgrades{};  // highest level of each WeaponUpgrade
  FIELDS(weaponIndex, weaponType, baseDamage, damageUpgradePercent, baseMagazineSize, ammoAddPerUpgrade, reloadTime,
         reloadTimeUpgrade, shootRange, bulletSpeed, overshoot, missAngleNoUpgraded, missAngleFullUpgraded,
         runSpeedFactor, moveAndAimSpeedFactor, toFirstShoot, timeToShoot, rateOfFireBoost, bulletsInBatch, shootHeight,
         aimAngleOffset, bulletOffset, secondaryBulletOffset, maxUpgrades)

  virtual ~WeaponAttack() = default;

  bool isDualWield() const { return weaponType == WeaponType::DualWield || weaponType == WeaponType::Punch; }
  bool useAmmo() const { return weaponType != WeaponType::Meelee && weaponType != WeaponType::Minigun; }

  uint16_t GetDamage(const Weapon& weapon) const;
  Fixed GetAimAngle(const Weapon& weapon) const;  // degrees of the whole cone
  Fixed GetFullRange(const Frame& f, const RuntimePlayer* player, const Weapon* weapon,
                     const AimHelper* aimHelper) const;
  Fixed GetReloadFrames(const Frame& f, const Weapon& weapon, Fixed boost) const;
  Fixed GetReloadProgress(const Frame& f, const Weapon& weapon,
                          Fixed reloadingBoost) const;  // from 0 to 1; 1 also when the weapon isn't reloading
  Fixed GetRateOfFireMult(const Frame& f, const Weapon& weapon, const RuntimePlayer* player,
                          const LiveData* live) const;

  // Called once a frame by whoever carries the weapon. True in the frame in which the magazine is full again.
  bool ReloadUpdate(Frame& f, Weapon& weapon, Fixed reloadingBoost, EntityRef character,
                    const RuntimePlayer* player) const;

  bool AddUpgrade(Weapon& weapon, WeaponUpgrade upgrade, int amount) const;  // false: the upgrade was at its limit
  void CopyUpgrades(Weapon& myWeapon, const Weapon& origin) const;
  // Prepares the weapon for a new life. With `full` it loses all its upgrades, else only those of damage.
  void Reset(Weapon& weapon, bool full) const;

  virtual void DoAttack(Frame& f, const Shot& shot) const;

 protected:
  // `bullet` is ready, but it still flies exactly to where the shooter aims: this function may change its direction.
  virtual void DoBullets(Frame& f, const Shot& shot, NewBullet bullet) const;
  virtual EntityRef CreateBullet(Frame& f, const Shot& shot, const NewBullet& bullet) const;
};

class MeeleeAttack final : public WeaponAttack {
 public:
  void DoAttack(Frame& f, const Shot& shot) const override;
};

class ShotgunWeaponAttack final : public WeaponAttack {
 public:
  int32_t bullets = 5;

 protected:
  void DoBullets(Frame& f, const Shot& shot, NewBullet bullet) const override;
};

class ChainWeaponAttack final : public WeaponAttack {
 protected:
  EntityRef CreateBullet(Frame& f, const Shot& shot, const NewBullet& bullet) const override;
};

struct BulletData {
  Fixed bulletSize;
  Fixed explosionRadius;
  FIELDS(bulletSize, explosionRadius)
};

struct AttackDataShoot {
  Fixed bulletSpeed;
  Fixed overShoot;
  FIELDS(bulletSpeed, overShoot)
};

class WeaponDefinition : public Asset {
 public:
  static constexpr AssetRef ID{103};
  // The weapons that abilities put into a hero's hands. The indices after them belong to the heroes' own weapons.
  static constexpr uint16_t MINIGUN_ABILITY_REPLACE_INDEX = 0, MAKEITRAIN_ABILITY_REPLACE_INDEX = 1,
                            CHAINGUN_ABILITY_REPLACE_INDEX = 2, GENERIC_WEAPONS_START_INDEX = 3;
  // Codes of shooters without a weapon. 65535 stands for the first entry of specialAttackShoot, 65534 for the second.
  static constexpr uint16_t DRONE_ABILITY_INDEX = 65535, ROCKETTURRET_ABILITY_INDEX = 65534,
                            TURRET_GADGET_INDEX = 65533;

  std::vector<std::unique_ptr<WeaponAttack>> weaponAttacks;  // by weapon index
  BulletData bulletData, rocketData, grenadeData, punchFist;
  std::vector<AttackDataShoot> specialAttackShoot;

  void Serialize(FrameSerializer& s);

  static std::unique_ptr<WeaponAttack> createAttack(WeaponType type);  // of the class that the type needs

  const WeaponAttack& GetWeaponAttack(int weaponIndex) const;  // an unknown index gives the last weapon
  const WeaponAttack& GetAbilityMinigunWeapon() const { return GetWeaponAttack(MINIGUN_ABILITY_REPLACE_INDEX); }
  const WeaponAttack& GetAbilityMakeItRainWeapon() const { return GetWeaponAttack(MAKEITRAIN_ABILITY_REPLACE_INDEX); }
  const WeaponAttack& GetAbilityChainGunWeapon() const { return GetWeaponAttack(CHAINGUN_ABILITY_REPLACE_INDEX); }
  AttackDataShoot GetAttackSHoot(uint16_t specialWeaponCode) const;

  static bool IsAbilityWeapon(int weaponIndex) { return weaponIndex < GENERIC_WEAPONS_START_INDEX; }
  static bool IsExplosive(WeaponType type) { return HaveRocketBullet(type) || HaveGrenadeBullet(type); }
  static bool HaveRocketBullet(WeaponType type) { return type == WeaponType::RocketLauncher; }
  static bool HaveGrenadeBullet(WeaponType type) { return type == WeaponType::GrenadeLauncher; }
  static bool HavePunchBullet(WeaponType type) { return type == WeaponType::Punch; }
  static bool HaveElectricBullet(WeaponType type) { return type == WeaponType::ChainGun; }

  const BulletData& GetBulletData(WeaponType type) const;
  Fixed GetBulletSize(WeaponType type) const { return GetBulletData(type).bulletSize; }
  Fixed GetExplosionSize(WeaponType type) const { return GetBulletData(type).explosionRadius; }
};

// The gun of a turret or drone; it becomes the entity's AttackData.
class AttackDefinition : public Asset {
 public:
  Vec2 bulletSpawnOffset;
  Fixed shootHeight;
  WeaponType weaponType{};
  FIELDS(bulletSpawnOffset, shootHeight, weaponType)
};
