/*
 * Works out what a weapon can do with its current upgrades and bonuses, and fires it. A
 * WeaponAttack holds the fixed numbers and a Weapon the changing state, so the methods are const
 * on the attack and get the weapon to read or change. A shot goes from DoAttack, which fills in
 * the bullet, through DoBullets, which sets its direction, to CreateBullet, which spawns it and
 * adds its effects; melee, shotgun and chain attacks each replace one of these steps.
 * WeaponDefinition owns the attacks, creates them by type and looks them up by index.
 */
#include "simulation/combat/WeaponDefinition.h"

#include "lockstep/physics/Transforms.h"
#include "lockstep/state/WireForms.h"
#include "simulation/combat/BoosterConfigs.h"
#include "simulation/combat/ChainBullets.h"
#include "simulation/combat/DamageDealer.h"
#include "simulation/combat/HeroConfigs.h"
#include "simulation/combat/ShootingSystem.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/RuntimeConfig.h"

// The factor by which a bonus of `percent` shortens a time or narrows an angle: a bonus of 100 halves it.
static Fixed shortened(int percent) { return Fixed(100) / (100 + percent); }

// The bonus `magazine` counts rounds, not percent: 10 + 2 + 3 for each of 2 upgrades gives 18.
int16_t Weapon::GetMaxAmmo(const WeaponAttack& asset) const {
  return int16_t(asset.baseMagazineSize + magazine + asset.ammoAddPerUpgrade * level(WeaponUpgrade::Magazine));
}

// Fills the magazine at once and ends a running reload. The upgrades must be final before, as they
// decide how much fits in.
void Weapon::FastForwardReloading(const WeaponAttack& asset) {
  reloadStartFrame = NOT_RELOADING;
  ammo = GetMaxAmmo(asset);
}

// With `keepFire` just the SHOOTING flag survives; the other flags are cleared either way.
void Shooter::Reset(const WeaponAttack& def, bool keepFire) {
  ToFire = def.toFirstShoot;
  batchBullets = def.bulletsInBatch;
  shooterFlags = keepFire ? shooterFlags & SHOOTING : 0;
}

// The percent loses its fraction, 12.7 becomes 12, and the time is kept in frames.
void CarriedEffects::SlowDown(const Frame& f, Fixed percent, Fixed seconds) {
  slowDown = {.percent = uint8_t(percent.floor()), .duration = f.frames(seconds)};
}

// An effect that isn't set leaves the bullet without that component.
void CarriedEffects::addTo(Frame& f, EntityRef bullet) const {
  if (slowDown) f.add<SlowDownEffect>(bullet, *slowDown);
  if (addHP) f.add<AddHPEffect>(bullet, *addHP);
  if (addKevlar) f.add<AddKevlarEffect>(bullet, *addKevlar);
  if (knockBack) f.add<KnocBackEnemies>(bullet, *knockBack);
  if (damageIncrease) f.add<DamageIncreaseLimitted>(bullet, *damageIncrease);
  if (element) f.add<ElementExplosion>(bullet, *element);
}

// Damage is a whole number. What is rounded off one shot is added to a later one, so that the shots of a full magazine
// add up to the exact damage, even with a small bonus.
uint16_t WeaponAttack::GetDamage(const Weapon& weapon) const {
  const int64_t percent = 100 + weapon.level(WeaponUpgrade::Damage) * damageUpgradePercent;
  const int64_t exact = percent * baseDamage * weapon.damagePromile;
  const int64_t left = useAmmo() ? std::max<int64_t>(weapon.ammo, 1) : 1;
  // The shot gets the difference between two rounded totals: what `left` rounds are worth and what
  // one fewer is worth. With 10.15 exact damage, the shot at 20 rounds gives 203 - 192 = 11 and
  // the next 192 - 182 = 10; all 20 add up to 203. This holds if each ammo value down to 1 is used
  // for one shot. Without ammo, `left` is 1 and the fraction is dropped.
  return uint16_t(std::clamp<int64_t>(exact * left / 100000 - exact * (left - 1) / 100000, 0, 0xffff));
}

Fixed WeaponAttack::GetAimAngle(const Weapon& weapon) const {
  Fixed step = (missAngleNoUpgraded - missAngleFullUpgraded) / maxUpgrades[size_t(WeaponUpgrade::Aim)];
  // From 10 down to 4 in 3 upgrades is a step of 2, so level 2 gives 6; an accuracy bonus of 50
  // divides that by 1.5 and leaves 4.
  return (missAngleNoUpgraded - step * weapon.level(WeaponUpgrade::Aim)) * shortened(weapon.accuracy);
}

// The pointers may be null; the share of a missing one is left out.
Fixed WeaponAttack::GetFullRange(const Frame& f, const RuntimePlayer* player, const Weapon* weapon,
                                 const AimHelper* aimHelper) const {
  Fixed multiplier = weapon ? Fixed::ratio(100 + weapon->range, 100) : Fixed(1);
  Fixed range = shootRange;
  if (player) assetOf<HeroConfigs>(f).GetHeroConfig(*player).tuneRange(*this, player->perks, range, multiplier);
  if (aimHelper) multiplier *= aimHelper->GetRangeMultiplier(f);
  return range * multiplier;
}

// Each magazine upgrade also shortens reloading.
Fixed WeaponAttack::GetReloadFrames(const Frame& f, const Weapon& weapon, Fixed boost) const {
  bool canGrow = maxUpgrades[size_t(WeaponUpgrade::Magazine)] >= 1;
  if (canGrow) boost *= Fixed::ratio(100 - weapon.level(WeaponUpgrade::Magazine) * reloadTimeUpgrade, 100);
  // `boost` multiplies the time, so a smaller one reloads faster. 2 seconds with 2 upgrades of 10
  // percent are 1.6; a reload bonus of 100 halves that to 0.8, which is 24 frames at 30 updates a
  // second.
  return boost * reloadTime * shortened(weapon.reload) * f.updateRate();
}

// Without a reload the progress is 1. The boost must be the one given to ReloadUpdate, or the
// progress won't reach 1 when the magazine is filled.
Fixed WeaponAttack::GetReloadProgress(const Frame& f, const Weapon& weapon, Fixed reloadingBoost) const {
  if (!weapon.isReloading()) return 1;
  return Fixed(f.Number - weapon.reloadStartFrame) / GetReloadFrames(f, weapon, reloadingBoost);
}

Fixed WeaponAttack::GetRateOfFireMult(const Frame& f, const Weapon& weapon, const RuntimePlayer* player,
                                      const LiveData* live) const {
  // Upgrade and attachment percents are added first, 20 and 10 give 1.3; the berserker booster
  // then multiplies the result. It needs `live` for the missing health and is left out without it.
  Fixed multiplier = 1 + Fixed::ratio(weapon.level(WeaponUpgrade::RateOfFire) * rateOfFireBoost + weapon.fireRate, 100);
  BoosterValues berserker = assetOf<BoosterConfigs>(f).GetForPlayer(BoosterType::BerserkerRateOfFire, player);
  if (berserker && live) multiplier *= 1 + berserker[1] * missingHealthSteps(*live, berserker[0]) / 100;
  return multiplier;
}

// A reload takes several calls: the first one that finds rounds missing notes the frame, later
// ones compare the time. True comes back just from the call that fills the magazine.
bool WeaponAttack::ReloadUpdate(Frame& f, Weapon& weapon, Fixed reloadingBoost, EntityRef character,
                                const RuntimePlayer* player) const {
  // A magazine filled in another way also cancels the running reload.
  if (weapon.ammo >= weapon.GetMaxAmmo(*this)) {
    weapon.reloadStartFrame = Weapon::NOT_RELOADING;
    return false;
  }
  if (!weapon.isReloading()) {
    weapon.reloadStartFrame = f.Number;
    return false;
  }
  // The length is worked out anew in each call, so a boost that changes midway counts for the
  // whole reload.
  if (GetReloadFrames(f, weapon, reloadingBoost) > f.Number - weapon.reloadStartFrame) return false;
  weapon.FastForwardReloading(*this);
  if (player) assetOf<HeroConfigs>(f).GetHeroConfig(*player).onReloaded(f, character, player->perks);
  return true;
}

// Tells whether the level rose. With a maximum of 4, adding 3 to level 2 gives 4 and true; a
// further call gives false.
bool WeaponAttack::AddUpgrade(Weapon& weapon, WeaponUpgrade upgrade, int amount) const {
  int8_t old = weapon.level(upgrade);
  weapon.level(upgrade) = int8_t(std::min<int>(old + amount, maxUpgrades[size_t(upgrade)]));
  return weapon.level(upgrade) > old;
}

// The limits are those of this attack, so level 5 becomes 3 where 3 is the maximum. The ammo stays
// as it is, even if the magazine size changes.
void WeaponAttack::CopyUpgrades(Weapon& myWeapon, const Weapon& origin) const {
  for (size_t i = 0; i < maxUpgrades.size(); i++) myWeapon.upgrades[i] = std::min(origin.upgrades[i], maxUpgrades[i]);
}

// Damage upgrades are lost in either case, the others just with `full`. Refilling comes last:
// before clearing, it would use the old Magazine level and could load more than then fits.
void WeaponAttack::Reset(Weapon& weapon, bool full) const {
  if (full) weapon.upgrades = {};
  weapon.level(WeaponUpgrade::Damage) = 0;
  weapon.FastForwardReloading(*this);
}

void WeaponAttack::DoAttack(Frame& f, const Shot& shot) const {
  const Transform2D& transform = f.need<Transform2D>(shot.shooter);
  // A boss is known by its player, its clone by the owner code. Their bullets start half as far
  // again from the shooter.
  bool isBoss = (shot.player && shot.player->isHeroBoss) ||
                (shot.shooterType == EntityTypes::PlayerClone && shot.owner == owner::HERO_BOSS);
  Vec2 offset = shot.primary || !isDualWield() ? bulletOffset : secondaryBulletOffset;
  if (isBoss) offset *= 1.5_fp;
  // The time to live is distance by speed: range 10, overshoot 1.2 and speed 20 give 0.6.
  DoBullets(
      f, shot,
      {.source = shot.shooter,
       .sourceType = shot.shooterType,
       .owner = shot.owner,
       .damage = shot.damage,
       .position = transform.Position + rotate(offset, transform.Rotation),
       .h = shot.shootHeight,
       .direction = shot.aimer.aimDirection,
       .speed = bulletSpeed,
       .liveTime = GetFullRange(f, shot.player, shot.weapon, f.get<AimHelper>(shot.shooter)) * overshoot / bulletSpeed,
       .weapon = weaponType,
       .weaponSpecific = weaponIndex,
       .sourceSpecific = shot.sourceSpecific,
       .withMuzzle = true});
}

// One random turn within the cone, drawn from the shot's own generator. `bullet` is a copy, so the
// caller's direction stays.
void WeaponAttack::DoBullets(Frame& f, const Shot& shot, NewBullet bullet) const {
  bullet.direction = rotate(bullet.direction, shot.rng.nextFixed(-shot.halfAngle, shot.halfAngle));
  CreateBullet(f, shot, bullet);
}

// The effects are components of the bullet, so its entity must exist first.
EntityRef WeaponAttack::CreateBullet(Frame& f, const Shot& shot, const NewBullet& bullet) const {
  EntityRef entity = ShootingSystem::Shoot(f, bullet);
  shot.effects.addTo(f, entity);
  if (shot.penetrating) f.add<PenetratingProjectile>(entity);
  return entity;
}

// Hits directly, without a bullet. The range is the plain shootRange, so the bonuses of
// GetFullRange are not in it.
void MeeleeAttack::DoAttack(Frame& f, const Shot& shot) const {
  DamageDealer::TryMeeleHit(f, {.damage = shot.damage,
                                .aimed = shot.aimer.aimed,
                                .position = f.need<Transform2D>(shot.shooter).Position,
                                .h = shot.shootHeight,
                                .lookDirection = shot.aimer.aimDirection,
                                .range = shootRange,
                                .source = shot.owner,
                                .sourceEntity = shot.shooter});
}

// The bullets fan out evenly, from one edge of the cone to one step before its other edge.
void ShotgunWeaponAttack::DoBullets(Frame& f, const Shot& shot, NewBullet bullet) const {
  int count = bullets;
  if (shot.player)
    count = assetOf<HeroConfigs>(f).GetHeroConfig(*shot.player).pellets(*this, shot.player->perks, count);

  // Half angle 20 and 4 bullets give steps of 10 and the directions -20, -10, 0 and 10. No chance
  // is involved here.
  Fixed step = 2 * shot.halfAngle / count;
  // Kept apart because bullet.direction is overwritten in the loop; turning that one again would
  // add up the angles.
  Vec2 middle = bullet.direction;
  for (int i = 0; i < count; i++) {
    bullet.direction = rotate(middle, -shot.halfAngle + i * step);
    // Just one bullet of the shot gets the muzzle, with 5 bullets the one at index 2.
    bullet.withMuzzle = i == count / 2;
    CreateBullet(f, shot, bullet);
  }
}

// The base method spawns the bullet with its usual effects; the jumps are looked up by the shot's
// owner and stored on the bullet.
EntityRef ChainWeaponAttack::CreateBullet(Frame& f, const Shot& shot, const NewBullet& bullet) const {
  EntityRef entity = WeaponAttack::CreateBullet(f, shot, bullet);
  f.add<ChainPreset>(entity, {.jumpAvailable = uint8_t(lightningOf(f, shot.owner).jumps)});
  return entity;
}

// Types without a class of their own get the plain WeaponAttack. The type is stored in the attack
// because Serialize writes it from there.
std::unique_ptr<WeaponAttack> WeaponDefinition::createAttack(WeaponType type) {
  std::unique_ptr<WeaponAttack> attack;
  switch (type) {
    case WeaponType::Meelee: attack = std::make_unique<MeeleeAttack>(); break;
    case WeaponType::Shotgun: attack = std::make_unique<ShotgunWeaponAttack>(); break;
    case WeaponType::ChainGun: attack = std::make_unique<ChainWeaponAttack>(); break;
    default: attack = std::make_unique<WeaponAttack>(); break;
  }
  attack->weaponType = type;
  return attack;
}

// Reading and writing run through the same steps, so their order is the data format.
void WeaponDefinition::Serialize(FrameSerializer& s) {
  auto count = uint16_t(weaponAttacks.size());
  s.value(count);
  if (s.reading()) weaponAttacks.clear();
  // A failed stream ends the loop, whatever the count says.
  for (size_t i = 0; i < count && !s.failed(); i++) {
    WeaponType type = s.reading() ? WeaponType{} : weaponAttacks[i]->weaponType;
    // The type goes before the attack's values, since reading needs it to create an object of the
    // right class.
    serialize(type, s);
    if (s.reading()) weaponAttacks.push_back(createAttack(type));
    serialize(*weaponAttacks[i], s);
    // The call above sees the attack as a WeaponAttack, so the shotgun's own field is handled
    // here.
    if (auto* shotgun = dynamic_cast<ShotgunWeaponAttack*>(weaponAttacks[i].get())) s.value(shotgun->bullets);
  }
  for (BulletData* bullets : {&bulletData, &rocketData, &grenadeData, &punchFist}) serialize(*bullets, s);
  serialize(specialAttackShoot, s);
}

static const WeaponAttack NO_WEAPON;

// An index past the end gives the last attack, 5 out of 3 gives index 2. A negative one does too,
// as it becomes a huge size_t.
const WeaponAttack& WeaponDefinition::GetWeaponAttack(int weaponIndex) const {
  return weaponAttacks.empty() ? NO_WEAPON : *weaponAttacks[std::min(size_t(weaponIndex), weaponAttacks.size() - 1)];
}

AttackDataShoot WeaponDefinition::GetAttackSHoot(uint16_t specialWeaponCode) const {
  // Codes count downwards: DRONE_ABILITY_INDEX is entry 0, one less is entry 1. A higher code
  // wraps to a huge index and gives the default.
  size_t index = size_t(DRONE_ABILITY_INDEX - specialWeaponCode);
  return index < specialAttackShoot.size() ? specialAttackShoot[index] : AttackDataShoot{};
}

// The first matching group decides; a type in none of them uses bulletData.
const BulletData& WeaponDefinition::GetBulletData(WeaponType type) const {
  if (HavePunchBullet(type)) return punchFist;
  if (HaveGrenadeBullet(type)) return grenadeData;
  return HaveRocketBullet(type) ? rocketData : bulletData;
}
