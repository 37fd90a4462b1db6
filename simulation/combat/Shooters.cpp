// When a shooter fires, and with which modifiers. WeaponAttack then makes bullets of the shot.

#include "lockstep/physics/Transforms.h"
#include "simulation/combat/AbilityController.h"
#include "simulation/combat/BoosterConfigs.h"
#include "simulation/combat/HeroConfigs.h"
#include "simulation/combat/ShootingSystem.h"
#include "simulation/model/AiComponents.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/WorldComponents.h"

namespace {
// The entity that shoots, with those of its components that a shot needs.
struct Gunner {
  EntityRef entity;
  Shooter& shooter;
  Transform2D& transform;
  TransformVertical* vertical;
  LiveData* live;
  PlayerRef owner;
  EntityTypes type;
  const RuntimePlayer* player;  // null: the shooter has no perks and boosters

  Fixed feet() const { return vertical ? vertical->Position : Fixed(); }
};

// 1143 / 2^17 is about pi / 360, so this halves the angle and converts it in one step: 10 degrees
// give about 0.087, which is 5 degrees.
Fixed halfAngleOf(Fixed degrees) { return Fixed::fromRaw(degrees.raw * 1143 >> 17); }  // in radians

// Whole-number division drops the fraction: 33 with 10 percent becomes 36.
int withPercent(int damage, int percent) { return damage + damage * percent / 100; }

// A shot's damage with what the shooter's talents, wounds and kills add.
int boostDamage(Frame& f, const Gunner& gunner, const WeaponAttack& def, int damage) {
  if (gunner.player) {
    DamageType type = WeaponDefinition::IsExplosive(def.weaponType) ? DamageType::Explosion : DamageType::Bullet;
    damage = f.ApplyDamageBoost(uint16_t(damage), type, EntityTypes::PlayerCharacter, gunner.player, gunner.owner,
                                DamageSourceType::Weapon);
    BoosterValues berserker = assetOf<BoosterConfigs>(f).GetForPlayer(BoosterType::BerserkerDamage, gunner.player);
    bool isOwnGun = def.weaponType != WeaponType::Minigun && !WeaponDefinition::IsAbilityWeapon(def.weaponIndex);
    // berserker[1] is the percentage for one step of missing health. With 5 percent, 3 steps and a
    // damage of 200, 30 are added. It counts on the damage that ApplyDamageBoost has already
    // worked on.
    if (berserker && isOwnGun && gunner.live)
      damage += (berserker[1] * missingHealthSteps(*gunner.live, berserker[0]) * damage / 100).floor();
  }
  if (auto* boost = f.get<DamageBoost>(gunner.entity)) {
    // The boosts that still run are summed before they are applied: 20 and 30 percent turn 100
    // into 150, not 156. In its end frame a boost no longer counts.
    int percent = (f.Number < boost->zombieEndFrame ? boost->zombieBoost : 0) +
                  (f.Number < boost->playerEndFrame ? boost->playerBoost : 0) +
                  (f.Number < boost->bothEndFrame ? boost->bothBoost : 0);
    damage = withPercent(damage, percent);
  }
  return std::min(damage, 0xffff);
}

// Runs after boostDamage, so the doubling applies to all that was added there. Ability weapons and
// miniguns leave before the roll.
void applyBoosters(Frame& f, const Gunner& gunner, const WeaponAttack& def, Shot& shot) {
  if (def.weaponType == WeaponType::Minigun || WeaponDefinition::IsAbilityWeapon(def.weaponIndex)) return;
  const auto& boosters = assetOf<BoosterConfigs>(f);
  int roll = shot.rng.nextInt(0, 100);  // drawn for every shot, with or without the booster
  if (roll < boosters.GetSingleValureForBooster(BoosterType::DoubleDamage, 0, gunner.player)) {
    shot.damage = uint16_t(std::min(shot.damage * 2, 0xffff));
    f.raise(EventTriggerBoosterEffect{gunner.owner, gunner.entity, int32_t(BoosterType::DoubleDamage),
                                      gunner.transform.Position, shot.shootHeight});
  }
  if (BoosterValues slow = boosters.GetForPlayer(BoosterType::DamageSlowEnemy, gunner.player))
    shot.effects.SlowDown(f, slow[0], slow[1]);
}

// False in modes without tutorial data. Up to and including the step of the first zombie,
// ProcessWeapon lets shots fly without scatter.
bool isFirstLesson(const Frame& f) {
  auto* tutorial = f.Global().modeSpecific.get<TutorialSpecificData>();
  return tutorial && tutorial->progress <= TutorialProgress::KILL_1ST_ZOMBIE_STEP;
}

// Copies the shooter's effect, so a shot keeps it as it was when fired, even if the shooter's own
// component changes or goes.
template <class Effect> std::optional<Effect> own(const Frame& f, EntityRef entity) {
  auto* effect = f.get<Effect>(entity);
  return effect ? std::optional(*effect) : std::nullopt;
}

// Composes one shot and fires it. `weapon` is null for the weapon of an ability.
void ProcessWeapon(Frame& f, const Gunner& gunner, const WeaponAttack& def, Weapon* weapon, int damage, Fixed halfAngle,
                   bool primary) {
  auto* aimer = f.get<AimData>(gunner.entity);
  if (!aimer || aimer->aimDirection.sqrLength() <= 0.5_fp)
    return f.logError("#FIRE# {0} player fire, but have zero direction, not shoot", gunner.entity);
  if (auto* aimHelper = f.get<AimHelper>(gunner.entity)) aimHelper->lastShootFrame = f.Number;

  bool isBig =
      f.has<HeroBoss>(gunner.entity) || (gunner.type == EntityTypes::PlayerClone && gunner.owner == owner::HERO_BOSS);
  auto* npc = f.get<SimpleNPC>(gunner.entity);
  auto* random = f.get<RandomGenerator>(gunner.entity);
  Shot shot{.damage = uint16_t(boostDamage(f, gunner, def, damage)),
            .primary = primary,
            .shootHeight = (isBig ? shootHeightOfLarge(def.shootHeight) : def.shootHeight) + gunner.feet(),
            .halfAngle = halfAngle,
            .shooter = gunner.entity,
            .shooterType = gunner.type,
            .owner = gunner.owner,
            .sourceSpecific = int8_t(npc ? npc->skin : 0),
            .rng = random ? random->RNG : f.RNG(),
            .aimer = *aimer,
            .weapon = weapon,
            .player = gunner.player,
            .effects = {.addHP = own<AddHPEffect>(f, gunner.entity),
                        .addKevlar = own<AddKevlarEffect>(f, gunner.entity),
                        .knockBack = own<KnocBackEnemies>(f, gunner.entity),
                        .element = own<ElementExplosion>(f, gunner.entity)}};
  if (gunner.player) {
    // The hero sees the shot complete but without the boosters; whatever he does to its damage is
    // doubled with the rest.
    assetOf<HeroConfigs>(f).GetHeroConfig(*gunner.player).onShot(f, def, shot);
    applyBoosters(f, gunner, def, shot);
  }
  if (isFirstLesson(f)) shot.halfAngle = 0;
  def.DoAttack(f, shot);

  // Each shot starts the counter of these two abilities from 0 again. Other abilities keep theirs,
  // as the chain gun and the minigun measure their pauses with it.
  auto* manager = f.get<PlayerAbilityManager>(gunner.entity);
  if (manager && (manager->HasAbility(PlayerAbility::Charge) || manager->HasAbility(PlayerAbility::HammerTime)))
    manager->playerAbilityCustomCounter = 0;
  // The ammunition is taken only after ProcessWeapon returns, so a count of 1 here means that this
  // was the last shot. A gun that is not dual wield reports each shot as primary.
  f.raise(EventShoot{.shootSource = gunner.entity,
                     .weaponType = def.weaponType,
                     .weaponIndex = def.weaponIndex,
                     .direction = aimer->aimDirection,
                     .primary = primary || !def.isDualWield(),
                     .outOfAmmo = weapon && def.useAmmo() && weapon->ammo == 1});
}

void fireOnce(Frame& f, const Gunner& gunner, const WeaponAttack& def, Weapon& weapon) {
  Fixed angle = def.GetAimAngle(weapon);
  if (def.weaponType != WeaponType::Meelee) angle += AimDisrupted::UpdateAndCount(f, gunner.entity);

  // The boosts below build on one another: 100 with 20 percent is 120, with 50 thousandths 126,
  // and with 10 percent from a sphere 138.
  int damage = def.GetDamage(weapon);
  if (auto* boost = f.get<ShotBoostDamage>(gunner.entity)) {
    damage = withPercent(damage, boost->percent);
    // The last boosted shot takes the component away. percent is read before that, because boost
    // points to nothing valid afterwards.
    if (boost->remainingCount <= 1) f.remove<ShotBoostDamage>(gunner.entity);
    else boost->remainingCount--;
  }
  if (auto* boost = f.get<ShootingDamageBoost>(gunner.entity); boost && f.Number < boost->resetFrame)
    damage += damage * boost->promileBoost / 1000;
  if (gunner.live && gunner.owner.valid()) {
    Fixed middle = gunner.vertical ? gunner.vertical->Middle() : Fixed();
    uint8_t team = f.Global().playerHolders[gunner.owner].team;
    damage = withPercent(damage,
                         AbilityController::AddFriendlySphereDamageBoost(f, gunner.transform.Position, middle, team));
  }

  // Capped here because boostDamage narrows the damage to 16 bits for ApplyDamageBoost: 65536
  // would arrive as 0.
  ProcessWeapon(f, gunner, def, &weapon, std::min(damage, 0xffff), halfAngleOf(angle), gunner.shooter.ShootPrimary());
  if (def.useAmmo()) weapon.ammo--;
  if (gunner.shooter.shooting()) {
    // batchBullets is what the burst still has. With 3 bullets and a pause of 1 s, it goes 3, 2, 1
    // and back to 3, with pauses of 0.1, 0.1 and 1 s. With 0 in a batch, each pause is a full one.
    // Adding to ToFire, which is 0 or less when a shot is due, keeps the part of a frame by which
    // the shot came late.
    bool inBurst = gunner.shooter.batchBullets >= 2;
    gunner.shooter.ToFire += inBurst ? def.timeToShoot / 10 : def.timeToShoot;
    gunner.shooter.batchBullets = inBurst ? uint8_t(gunner.shooter.batchBullets - 1) : def.bulletsInBatch;
  }
  weapon.reloadStartFrame = Weapon::NOT_RELOADING;
}

// The first match counts: an entity with both PlayerCharacter and HeroBoss is a PlayerCharacter.
// Only these two types get player data, so clones, drones and turrets shoot without perks and
// boosters.
void identify(const Frame& f, Gunner& gunner) {
  gunner.type = EntityTypes::None;
  gunner.player = nullptr;
  if (f.has<PlayerCharacter>(gunner.entity)) gunner.type = EntityTypes::PlayerCharacter;
  else if (f.has<PlayerClone>(gunner.entity)) gunner.type = EntityTypes::PlayerClone;
  else if (f.has<SimpleNPC>(gunner.entity)) gunner.type = EntityTypes::SimpleNPC;
  else if (f.has<HeroBoss>(gunner.entity)) gunner.type = EntityTypes::HeroBoss;
  else if (f.has<Turret>(gunner.entity)) gunner.type = EntityTypes::Turret;
  else if (f.has<Drone>(gunner.entity)) gunner.type = EntityTypes::Drone;
  if (gunner.type == EntityTypes::PlayerCharacter || gunner.type == EntityTypes::HeroBoss)
    gunner.player = f.GetPlayerOrBotDataWithCheck(gunner.owner);
}

void UpdateForWeapon(Frame& f, Gunner& gunner, Weapon& weapon) {
  Shooter& shooter = gunner.shooter;
  const WeaponAttack& def = assetOf<WeaponDefinition>(f).GetWeaponAttack(weapon.weaponIndex);
  // Repeated in every frame with the trigger up, so the next pull starts from what Reset sets up,
  // not from the rest of an old pause.
  if (!shooter.shooting()) return shooter.Reset(def, false);
  // Lets go of the trigger, so the next frame goes into Reset above. Weapons that use no
  // ammunition pass.
  if (weapon.ammo <= 0 && def.useAmmo()) return shooter.shooting(false);

  identify(f, gunner);
  // A factor of 2 halves the pause. At most one shot leaves per frame, and time left over stays in
  // ToFire as a negative rest.
  shooter.ToFire -= f.DeltaTime() * def.GetRateOfFireMult(f, weapon, gunner.player, gunner.live);
  if (shooter.ToFire <= 0) fireOnce(f, gunner, def, weapon);
  else if (weapon.isReloading()) weapon.reloadStartFrame++;  // the reload waits while the trigger is held
  if (gunner.player)
    assetOf<HeroConfigs>(f).GetHeroConfig(*gunner.player).onTrigger(f, gunner.entity, *gunner.player, def, shooter);
}

// One shot of the weapon that an ability gives the hero. The upgrades of his own weapon don't count for it.
void fireAbilityWeapon(Frame& f, const Gunner& gunner, const PlayerAbilityManager& manager, const WeaponAttack& def) {
  int damage = def.baseDamage;
  if (gunner.player)
    damage =
        assetOf<HeroConfigs>(f).GetHeroConfig(*gunner.player).GetValueOrDefault(gunner.player->perks, Perk(0), damage);
  Fixed angle = def.missAngleNoUpgraded + AimDisrupted::UpdateAndCount(f, gunner.entity);
  ProcessWeapon(f, gunner, def, nullptr, damage * manager.damageBoost / 100, halfAngleOf(angle), true);
}

void UpdateForChainGunAbilityReplace(Frame& f, const Gunner& gunner, PlayerAbilityManager& manager) {
  // Runs down with the trigger up, too, so the first shot comes at once after a rest. The counter
  // is then set, not added to, or a long rest would be paid back with a shot in every frame.
  manager.playerAbilityCustomCounter -= f.DeltaTime();
  if (manager.playerAbilityCustomCounter > 0 || !gunner.shooter.shooting()) return;
  const WeaponAttack& def = assetOf<WeaponDefinition>(f).GetAbilityChainGunWeapon();
  fireAbilityWeapon(f, gunner, manager, def);
  manager.playerAbilityCustomCounter = def.timeToShoot;
}

void UpdateForMinigunAbilityReplace(Frame& f, const Gunner& gunner, PlayerAbilityManager& manager) {
  manager.playerAbilityCustomCounter -= f.DeltaTime();
  if (manager.playerAbilityCustomCounter > 0) return;
  const WeaponAttack& def = assetOf<WeaponDefinition>(f).GetAbilityMinigunWeapon();
  fireAbilityWeapon(f, gunner, manager, def);
  // This gun fires without asking for the trigger, so no long rest builds up here, and adding
  // keeps the average rate exact.
  manager.playerAbilityCustomCounter += def.timeToShoot;
}

// This ability's remaining duration counts volleys, not seconds.
void UpdateForMakeItRainAbilityReplace(Frame& f, const Gunner& gunner, PlayerAbilityManager& manager) {
  gunner.shooter.ToFire -= f.DeltaTime();
  if (gunner.shooter.ToFire > 0) return;
  const WeaponAttack& def = assetOf<WeaponDefinition>(f).GetAbilityMakeItRainWeapon();
  gunner.shooter.ToFire = def.timeToShoot;
  // If the target is gone, the volley goes along the shooter's own Up() instead of in the last
  // aimed direction.
  if (auto* aimer = f.get<AimData>(gunner.entity); aimer && !f.exists(aimer->aimed))
    aimer->aimDirection = gunner.transform.Up();
  fireAbilityWeapon(f, gunner, manager, def);
  manager.playerAbilityRemainingDuration -= 1;
}

// Bullets that fan out to both sides of the shot, farther and farther.
void fireAside(Frame& f, const MultiShooting& more, NewBullet bullet) {
  // One angle for each side, added up from its own steps. With steps of 0.1, four bullets go to
  // 0.1, -0.1, 0.2 and -0.2, or mirrored if the other side is drawn first.
  Fixed angles[2];
  int side = f.RNG().nextInt(0, 2) != 0 ? -1 : 1;
  Vec2 direction = bullet.direction;
  bullet.damage = more.damage;
  bullet.withMuzzle = false;
  bullet.exposionPercent = more.exposionPercent;
  for (int i = 0; i < more.count; i++, side = -side) {
    Fixed& angle = angles[i % 2];
    angle += f.RNG().nextFixed(more.minAngle, more.maxAngle);
    bullet.direction = rotate(direction, side * angle);
    EntityRef entity = ShootingSystem::Shoot(f, bullet);
    if (auto* addHP = f.get<AddHPEffect>(bullet.source)) f.add<AddHPEffect>(entity, *addHP);
  }
}

void UpdateForAttackData(Frame& f, Gunner& gunner, AttackData& attack) {
  Shooter& shooter = gunner.shooter;
  if (!shooter.shooting()) {
    // The first shot comes half a pause after the trigger is pulled: 0.1 s for a timeToShoot of
    // 0.2 s.
    shooter.ToFire = attack.timeToShoot / 2;
    return;
  }
  shooter.ToFire -= f.DeltaTime();
  if (shooter.ToFire > 0) return;

  identify(f, gunner);
  // Compared before counting down: a drone with 2 rockets fires twice and is disarmed when the
  // third shot is due. The return matters, since shooter and attack then refer to removed
  // components.
  if (auto* drone = f.get<WraithDrone>(gunner.entity); drone && drone->rocketAmmo-- == 0) {
    f.remove<AimData>(gunner.entity);
    f.remove<Shooter>(gunner.entity);
    f.remove<AttackData>(gunner.entity);
    return;
  }
  // Added before the aim is checked, so a shooter without a direction logs once per pause, not in
  // every frame.
  shooter.ToFire += attack.timeToShoot;
  auto* aimer = f.get<AimData>(gunner.entity);
  if (!aimer || aimer->aimDirection.sqrLength() <= 0.5_fp)
    return f.logError("#FIRE# item {0} fire, but dotn have aimer or have zero direction, not shoot", gunner.entity);

  AttackDataShoot flight = assetOf<WeaponDefinition>(f).GetAttackSHoot(attack.specialWeaponCode);
  // The bullet lives as long as it needs for the range: 9 units with an overShoot of 1 at speed 20
  // take 0.45 s. bulletSpawnOffset is given for aiming up and turns with the aim.
  NewBullet bullet{.source = gunner.entity,
                   .sourceType = gunner.type,
                   .owner = gunner.owner,
                   .damage = attack.damage,
                   .position = gunner.transform.Position +
                               rotate(attack.bulletSpawnOffset, signedAngle(Vec2::up(), aimer->aimDirection)),
                   .h = attack.shootHeight + gunner.feet(),
                   .direction = aimer->aimDirection,
                   .speed = flight.bulletSpeed,
                   .liveTime = attack.range * flight.overShoot / flight.bulletSpeed,
                   .weapon = attack.weaponType,
                   .sourceSpecific = attack.originType,
                   .withMuzzle = true};
  CarriedEffects{.slowDown = own<SlowDownEffect>(f, gunner.entity),
                 .addHP = own<AddHPEffect>(f, gunner.entity),
                 .element = own<ElementExplosion>(f, gunner.entity)}
      .addTo(f, ShootingSystem::Shoot(f, bullet));
  auto* more = f.get<MultiShooting>(gunner.entity);
  if (more && aimer->aimed) fireAside(f, *more, bullet);
  f.raise(EventShoot{.shootSource = gunner.entity,
                     .weaponType = attack.weaponType,
                     .weaponIndex = attack.specialWeaponCode,
                     .direction = aimer->aimDirection,
                     .primary = true,
                     .outOfAmmo = false});
}

// How an ability shoots in place of the hero's own weapon. Null: the ability leaves him his own weapon.
auto replacementBy(PlayerAbility ability) -> void (*)(Frame&, const Gunner&, PlayerAbilityManager&) {
  switch (ability) {
    case PlayerAbility::Wunderwaffe: return UpdateForChainGunAbilityReplace;
    case PlayerAbility::MakeItRain: return UpdateForMakeItRainAbilityReplace;
    case PlayerAbility::Minigun: return UpdateForMinigunAbilityReplace;
    default: return nullptr;
  }
}

// True means that the ability has had its turn, and updateShooters leaves out UpdateForWeapon and
// UpdateForAttackData in this frame.
bool updateForAbility(Frame& f, Gunner& gunner) {
  auto* manager = f.get<PlayerAbilityManager>(gunner.entity);
  if (!manager || manager->playerAbilityRemainingDuration <= 0) return false;
  auto* shoot = replacementBy(manager->playerAbility);
  if (!shoot) return false;
  gunner.type = EntityTypes::PlayerCharacter;
  gunner.player = f.GetPlayerOrBotDataWithCheck(gunner.owner);
  shoot(f, gunner, *manager);
  return true;
}
}  // namespace

void ShootingSystem::updateShooters(Frame& f) {
  for (auto [entity, shooter, transform] : f.each<Shooter, Transform2D>()) {
    auto* live = f.get<LiveData>(entity);
    if (f.Global().gameEnded || (live && live->hp == 0) || f.Global().debugSettings.noShoot()) {
      shooter.shooting(false);
      continue;
    }
    Gunner gunner{
        entity, shooter, transform, f.get<TransformVertical>(entity), live, live ? live->myOwner : PlayerRef(),
        {},     nullptr};
    // An ability goes before a Weapon, and a Weapon before AttackData; a shooter uses one of them
    // per frame.
    if (updateForAbility(f, gunner)) continue;
    if (auto* weapon = f.get<Weapon>(entity)) UpdateForWeapon(f, gunner, *weapon);
    else if (auto* attack = f.get<AttackData>(entity)) UpdateForAttackData(f, gunner, *attack);
  }
}
