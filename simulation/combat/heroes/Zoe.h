/*
 * Puts the player in control of a drone and handles what surrounds its flight. DoAbility spawns
 * it, stores it in the manager's controlledEntity and adds perks to the drone or to Zoe; this
 * stored entity is how StopAbility finds it again. The end is a countdown, not an instant blast:
 * framesToExplode above 0 together with hp 0 marks a drone that is about to explode. Further
 * methods serve callers elsewhere that run the steering, the explosion and the bots.
 */
#pragma once
// Zoe steers a drone into her enemies. When it explodes, she is moved to the place of the explosion.

#include "simulation/combat/AbilityController.h"
#include "simulation/combat/GrenadeCreator.h"
#include "simulation/combat/Summons.h"
#include "simulation/combat/WeaponDefinition.h"
#include "simulation/field/CompareHelpers.h"
#include "simulation/model/AiComponents.h"
#include "simulation/model/AreaComponents.h"
#include "simulation/model/BotDifficulties.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/WorldComponents.h"

ENUM(ZoePerks, uint8_t, EnhancedDetonators, ReinforcedHull, MicroBarrage, BlazingTrail, TickingDoom, ShrapnelStorm,
     SpectralBarrier)

class ZoeConfig final : public HeroConfigWithDuration {
 public:
  static constexpr auto ABILITY = PlayerAbility::WraithDrone;

  Fixed explosionRadius;  // also the range of the drone's rockets
  uint16_t explosionDamage = 0;
  uint16_t droneHealth = 0;
  uint8_t droneSpeed = 0;        // units per second
  Fixed explosionTimer;          // seconds from the moment that triggers the drone to its explosion
  Fixed rocketBarrageShootTime;  // perk MicroBarrage: seconds between rockets
  std::vector<uint8_t> microBarrageRocketCountByPerkLevel;
  std::vector<uint16_t> spectralBarrierDurationByPerkLevel;  // seconds
  FIELDS(explosionRadius, explosionDamage, droneHealth, droneSpeed, explosionTimer, rocketBarrageShootTime,
         microBarrageRocketCountByPerkLevel, spectralBarrierDurationByPerkLevel)

  Fixed GetAbilityDuration(const HeroPerks& perks) const override {
    // Here the perk adds to the duration instead of replacing it: 10 seconds with a boost of 3 are
    // 13.
    return abilityDuration + GetPerkBoost(perks, ZoePerks::TickingDoom);
  }
  // At least 5 frames, so the countdown is never 0, which StopAbility would read as not yet
  // triggered. At 30 frames per second, 0.1 seconds would be 3 frames and becomes 5, while 1
  // second stays 30.
  uint16_t GetDroneFramesToExplode(const Frame& f) const { return uint16_t(std::max(f.frames(explosionTimer), 5)); }

  InterestItem DoAbility(Frame& f, Hero& hero) const override {
    HeroConfigBase::DoAbility(f, hero);
    // One drone at a time: while the old one exists, no second is spawned and controlledEntity
    // isn't overwritten, which would leave the first without a pilot. The base's start has run by
    // then in either case.
    if (f.exists(hero.manager.controlledEntity)) return {};
    InterestItem drone = AbilityController::SpawnZoeDrone(
        f, hero, GetValueOrDefault(hero.perks(), ZoePerks::ReinforcedHull, droneHealth));
    hero.manager.controlledEntity = drone.entity;
    // Zoe stops aiming and shooting by herself while she steers. Either component may be absent,
    // hence the tests.
    if (auto* aim = f.get<AimData>(hero.character)) aim->autoAim = false;
    if (auto* shooter = f.get<Shooter>(hero.character)) shooter->shooting(false);
    StartFieryPathPerk(f, hero, drone.entity);
    AddMiniRocketsPerk(f, hero, drone.entity);
    StartBarrierPerk(f, hero);
    return drone;
  }

  // The ability's time is up: the drone blows up where it is.
  void StopAbility(Frame& f, Hero& hero) const override {
    // Comes before the early return, so the barrier ends even if the drone is already gone.
    f.remove<DamageReduction>(hero.character);
    auto* drone = f.get<WraithDrone>(hero.manager.controlledEntity);
    auto* live = f.get<LiveData>(hero.manager.controlledEntity);
    // A drone that is destroyed or counting down is left alone; setting framesToExplode again
    // would put off its explosion.
    if (!drone || !live || live->hp == 0 || drone->framesToExplode > 0) return;
    drone->framesToExplode = GetDroneFramesToExplode(f);
    live->hp = 0;
  }

  // Where players fight each other, a healthy bot starts the drone if an enemy player is within 13 units, but no enemy
  // of any kind within 9: nobody should hurt the bot while it steers.
  bool BotCanAbility(Frame& f, const BotView& bot) const override {
    // Doubling hp avoids a division that would round: with a maxHP of 101, 50 is refused and 51 is
    // enough. Exactly half passes.
    if (2 * bot.live.hp < bot.live.maxHP) return false;
    if (!f.Config().canShootOtherPlayers) return bot.isTargetableNear;
    return !bot.isTargetableNear && isEnemyWithin(f, bot, 13);
  }
  bool CanHeroBossAbility(Frame& f, EntityRef boss) const override { return isBossTargetWithin(f, boss, 30); }

  // Called in each frame in which Zoe steers the drone.
  void CheckBarrierDuration(Frame& f, EntityRef character, const ControllableEntity& drone,
                            const HeroPerks& perks) const {
    int level = perks.HavePerk(ZoePerks::SpectralBarrier);
    // With spawnFrame 100, 4 seconds and 30 frames per second the limit is 220: the barrier still
    // holds in frame 220 and goes in 221. Later frames repeat the removal, so it must work on a
    // character who no longer has the component.
    if (level > 0 && drone.spawnFrame + f.updateRate() * forLevel(spectralBarrierDurationByPerkLevel, level) < f.Number)
      f.remove<DamageReduction>(character);
  }

  // Perk ShrapnelStorm: four grenades fly off, a quarter turn apart.
  void DoShrapnelDamagePerk(Frame& f, const Hero& hero, const Transform2D& drone,
                            const TransformVertical& vertical) const {
    int damage = GetPerkBoost(hero.perks(), ZoePerks::ShrapnelStorm).floor();
    if (damage <= 0) return;
    // The angles are added to the drone's rotation, so the cross turns with it. Each grenade
    // leaves at speed 10.
    for (Fixed angle : {fixed::HALF_PI, fixed::HALF_PI + fixed::PI, Fixed(), fixed::PI}) {
      EntityRef grenade = GrenadeCreator::CreateGrenade(f, {.owner = hero.owner,
                                                            .source = hero.character,
                                                            .position = drone.Position,
                                                            .h = vertical.Position,
                                                            .radius = 6,
                                                            .damage = hero.boostDamage(damage),
                                                            .type = GrenadeType::ShrapnelStorm});
      f.need<Body2D>(grenade).velocity = rotate(Vec2::up() * 10, drone.Rotation + angle);
    }
  }

  // A bot with little health left runs from an enemy's drone near it.
  static void CheckBotAwarenessOfWraithDrone(Frame& f, EntityRef drone, const LiveData& botLive, PlayerBot& bot,
                                             const BotDifficultyDefinition& difficulty) {
    // Both pointers are null-tested because the drone may have lost these components or be gone.
    auto* live = f.get<LiveData>(drone);
    auto* transform = f.get<Transform2D>(drone);
    if (live && transform && CompareHelpers::CanAimTarget(f, botLive.myOwner, live->myOwner) &&
        botLive.hp < difficulty.SelfAwarenessGadgetHpLimit * botLive.maxHP)
      bot.noticeDanger(f, difficulty, botLive, transform->Position, true, true);
  }

 private:
  void StartFieryPathPerk(Frame& f, const Hero& hero, EntityRef drone) const {
    int damage = GetPerkBoost(hero.perks(), ZoePerks::BlazingTrail).floor();
    if (damage <= 0) return;
    auto& trail = f.add<DamagePathSpawner>(drone, {.damageOriginCode = sourceCode::TRAIL,
                                                   .damageType = DamageType::Burning,
                                                   .damage = hero.boostDamageTick(damage),
                                                   .pathDuration = f.frames(5)});
    // This trail goes by distance flown, so it needs a starting point. Zoe's own place serves as
    // the first one; a default would stand for a point unrelated to the flight.
    trail.modeData.distance() = {.lastH = hero.vertical.Position, .lastPos = hero.transform.Position};
  }

  void AddMiniRocketsPerk(Frame& f, const Hero& hero, EntityRef drone) const {
    int level = hero.perks().HavePerk(ZoePerks::MicroBarrage);
    int damage = GetPerkBoostForLevel(ZoePerks::MicroBarrage, level).floor();
    uint8_t rockets = forLevel(microBarrageRocketCountByPerkLevel, level);
    // The lookups above also run at level 0, so this test is what keeps a drone without the perk
    // unarmed.
    if (damage <= 0 || rockets == 0) return;
    // Stored as int8_t, so the table's counts must not exceed 127.
    f.need<WraithDrone>(drone).rocketAmmo = int8_t(rockets);
    Summons::arm(f, drone, "Resources/DB/GameItems/wraithDrone-attack",
                 {.originType = sourceCode::of(PlayerAbility::RocketTurret),  // shown as rockets of Tommy's turret
                  .damage = hero.boostDamage(damage),
                  .specialWeaponCode = WeaponDefinition::ROCKETTURRET_ABILITY_INDEX,
                  .range = explosionRadius,
                  .timeToShoot = rocketBarrageShootTime});
  }

  void StartBarrierPerk(Frame& f, const Hero& hero) const {
    if (Fixed passes = GetPerkBoost(hero.perks(), ZoePerks::SpectralBarrier); passes > 0)
      f.add<DamageReduction>(hero.character, {.percent = uint8_t(passes.floor()), .type = SourceTypeFlag::anyType});
  }

  static bool isEnemyWithin(Frame& f, const BotView& bot, Fixed reach) {
    auto* place = f.get<Transform2D>(bot.character);
    // Goes through player characters only, so zombies don't count. The dead, the bot itself and
    // its team are skipped.
    for (auto [entity, character, transform, live] : f.each<PlayerCharacter, Transform2D, LiveData>())
      if (place && entity != bot.character && live.hp > 0 &&
          !CompareHelpers::IsInSameTeam(f, bot.live.myOwner, live.myOwner) &&
          sqrDistance(transform.Position, place->Position) < reach * reach)
        return true;
    return false;
  }
};
