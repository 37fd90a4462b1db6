/*
 * Builds the entities that abilities and gadgets put into the world, and works out the strength of
 * domes, medkits and vests. A player's command goes through his ability manager, while the spawn
 * functions take a Hero, create an entity, attach the components that other systems work on, and
 * hand back an InterestItem with its type and reference. Lifetimes are stored as absolute frame
 * numbers, so durations in seconds are first turned into frames. The clone functions also move the
 * hero himself, and signal the duplication once he and his clones are in place.
 */
#include "simulation/combat/AbilityController.h"

#include "simulation/combat/BoosterConfigs.h"
#include "simulation/combat/GadgetConfig.h"
#include "simulation/combat/HeroConfigs.h"
#include "simulation/combat/Summons.h"
#include "simulation/combat/WeaponDefinition.h"
#include "simulation/combat/heroes/Lily.h"
#include "simulation/field/Layers.h"
#include "simulation/model/AreaComponents.h"
#include "simulation/model/Behaviour.h"
#include "simulation/model/BulletComponents.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/GameObjects.h"
#include "simulation/model/MotionComponents.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/Signals.h"
#include "simulation/model/SimulationConfig.h"
#include "simulation/model/WorldComponents.h"

namespace {
// The highest value of `percent` among the team's domes that hold the point; 0 outside of all of them.
uint8_t bestSphereBoost(Frame& f, Vec2 position, Fixed h, uint8_t team, uint8_t ShieldSphere::*percent) {
  // Domes do not add up: inside one of 10 percent and one of 25 percent the result is 25. A dome
  // without a valid owner is passed over, since its team is looked up through the owner.
  uint8_t best = 0;
  for (auto [entity, sphere] : f.each<ShieldSphere>()) {
    if (!sphere.owner.valid() || f.Global().playerHolders[sphere.owner].team != team) continue;
    // The height difference is part of the distance, so the dome is a ball and not a column.
    // Squares are compared to do without a root, and a point exactly on the rim is outside.
    Fixed up = sphere.hPos - h;
    if (sqrDistance(sphere.position, position) + up * up < f.Config().abilityShieldSphereRadiusSqr())
      best = std::max(best, sphere.*percent);
  }
  return best;
}

// Where an ability may put the hero or his clone: `way` from where the hero stands, or in front of the first wall
// between.
Vec2 upToWall(Frame& f, const Hero& hero, Vec2 way) {
  Vec2 from = hero.transform.Position;
  std::optional<Hit2D> wall =
      f.Physics().line(from, from + way, EngineLayers::MapMask | EngineLayers::of(Layers::DEFAULT), HIT_STATICS,
                       Band::of(hero.vertical));
  if (!wall) return from + way;
  // Stops one character radius short of the wall, so that the body does not stick into it. With a
  // wall 1.2 away and a radius of 0.5 he gets 0.7 along the way; with a wall 0.3 away the result
  // would be negative, so he stays where he is.
  return from + way.normalized() * fixed::max(wall->distance - characterDefinition(f).shape.radius(), 0);
}

int32_t quarterSecond(const Frame& f) { return f.updateRate() / 4; }

// Turns seconds into whole frames first, then lets the hero's configuration adjust them for his
// perks.
int32_t stationFrames(const Frame& f, const Hero& hero, Fixed seconds) {
  const HeroConfigBase& config = assetOf<HeroConfigs>(f).GetHeroConfig(hero.player);
  return config.gadgetLife(hero.perks(), Summons::roundedUp(f, seconds)).round();
}

uint16_t stationHp(const Frame& f, const Hero& hero) {
  int percent = 100 + hero.entry().stationsHpBoost();
  // The division comes last, so that a fraction is dropped only once. With stationsHp 500, a gear
  // boost of 20 and a pole boost of 1 this gives 1 * (120 * 500) / 100 = 600.
  return uint16_t((f.GetPoleBoosts(hero.player, hero.owner) * (percent * f.Config().stationsHp) / 100).floor());
}

// How much a medkit heals or a vest protects. It grows with the gadget's quality, the player's booster and his gear.
uint16_t amountByQuality(Frame& f, const Hero& hero, int8_t quality, int base, BoosterType booster, int gearPercent) {
  // The steps build on one another. If quality gives 100, a booster value of 10 makes it 110, and
  // 20 percent from gear adds 22 for a total of 132. The booster is shown only if it has values
  // for this player. The sum is capped at 65535 because it must fit into 16 bits.
  int amount = withQuality(base, quality);
  if (BoosterValues values = assetOf<BoosterConfigs>(f).GetForPlayer(booster, hero.player)) {
    hero.showBooster(f, booster);
    amount = (amount * (100 + values[0]) / 100).floor();
  }
  return uint16_t(std::min(amount + amount * gearPercent / 100, 0xffff));
}
}  // namespace

// A command for a character that is dead, or lacks an ability manager or life data, is dropped
// with an empty item. A thrown gadget also returns an empty item, so an empty result does not tell
// whether the command was carried out.
InterestItem AbilityController::ProcessAbilityCommand(Frame& f, PlayerHolder& holder, const DoAbilityCommand& command) {
  auto* manager = f.get<PlayerAbilityManager>(holder.character);
  const LiveData* live = f.get<LiveData>(holder.character);
  if (!manager || !live || live->hp == 0) return {};
  if (command.doAbility) return manager->DoAbility(f, holder.character, command.abilityIndex);
  manager->ThrowGadget(f, holder.character, command.abilityIndex);
  return {};
}

// Both dome functions share one search; the pointer to member selects which of a dome's two
// percentages is compared.
uint8_t AbilityController::AddFriendlySphereDamageBoost(Frame& f, Vec2 position, Fixed h, uint8_t team) {
  return bestSphereBoost(f, position, h, team, &ShieldSphere::friendlyBoostPercent);
}

uint8_t AbilityController::AddToEnemySphereDamageBoost(Frame& f, Vec2 position, Fixed h, uint8_t team) {
  return bestSphereBoost(f, position, h, team, &ShieldSphere::enemyBoostPercent);
}

EntityRef AbilityController::CreateHideCloud(Frame& f, PlayerRef owner, Vec2 position,
                                             const TransformVertical& vertical, Fixed duration, Fixed radius) {
  EntityRef cloud = f.create();
  f.add<PooledAsset>(cloud, {PooledItem::HideCloud});
  f.add<LimitedLiveObject>(cloud, {.dieFrame = f.In(duration)});
  // The cloud keeps its own position and height and gets no transform, so code that looks for it
  // by Transform2D will not find it.
  f.add<HideingCloud>(cloud, {.owner = owner, .hPos = vertical.Middle(), .radius = radius, .position = position});
  return cloud;
}

InterestItem AbilityController::SpawnBulletShield(Frame& f, const Hero& hero, int8_t quality) {
  EntityRef shield = f.create();
  // The shield works for 10 seconds plus 3 for each step of quality: quality 2 gives 16 seconds.
  int32_t stopFrame = f.In(10 + 3 * quality);
  f.add<Transform2D>(shield, {hero.transform.Position + hero.transform.Up() * 2, hero.transform.Rotation});
  f.add<TransformVertical>(shield, {hero.vertical.Position, 2});
  f.add<PooledAsset>(shield, {PooledItem::BulletShield});
  f.add<GadgetIngameItem>(shield, {GadgetType::BulletShield, quality});
  f.add<BulletShield>(
      shield, {.reflect = uint8_t(
                   assetOf<BoosterConfigs>(f).GetForPlayer(BoosterType::BulletShieldReflect, hero.player)[0].floor()),
               .stopFrame = stopFrame,
               .owner = hero.owner,
               .halfSize = f.SimulationConfig().bulletShieldHalfSize});
  // The entity outlives its working time by a third of a second, which is 20 frames at 60 updates
  // a second. Code that asks whether the shield still works must therefore look at stopFrame and
  // not at whether the entity exists.
  f.add<LimitedLiveObject>(shield, {.dieFrame = stopFrame + f.updateRate() / 3});
  f.add<FallData>(shield);
  return {EntityTypes::BulletShield, shield};
}

InterestItem AbilityController::SpawnInvisibilityPole(Frame& f, const Hero& hero, int8_t quality) {
  int32_t duration = stationFrames(
      f, hero, f.Config().invisibilityPoleBaseDuration + f.Config().invisibilityPoleAddDuration * quality);
  // Work begins a quarter of a second after placing. The end is counted from start and not from
  // now, so the delay takes nothing away from the duration.
  int32_t start = f.Number + quarterSecond(f);
  EntityRef pole =
      Summons::createDevice(f, hero, gameObject(f, "Resources/DB/GameItems/healpole-physic"),
                            PooledItem::InvisibilityPole, Layers::DEVICE, stationHp(f, hero), start + duration);
  f.add<GadgetIngameItem>(pole, {GadgetType::InvisibilityPole, quality});
  f.add<InvisibilityPole>(pole, {.duration = duration, .startWorkFrame = start});
  return {EntityTypes::InvisibilityPole, pole};
}

InterestItem AbilityController::SpawnHealingpole(Frame& f, const Hero& hero, int8_t quality) {
  const RuntimeConfig& config = f.Config();
  // The booster's values: more seconds, percent more healing and percent more reach.
  BoosterValues superior = assetOf<BoosterConfigs>(f).GetForPlayer(BoosterType::HealingStationSuperior, hero.player);
  int32_t duration = stationFrames(f, hero, config.healingPoleMaxDuration + superior[0]);
  int32_t start = f.Number + quarterSecond(f);
  // Gear comes first and the booster on top of it: a base of 50 with 10 percent from gear is 55,
  // and a booster of 20 percent makes that 66.
  int heal = config.healingPoleHpUp * (100 + hero.entry().healingStationHealBoost()) / 100;
  EntityRef pole = Summons::createDevice(f, hero, gameObject(f, "Resources/DB/GameItems/healpole-physic"),
                                         PooledItem::HealingPole, Layers::DEVICE, stationHp(f, hero), start + duration);
  f.add<GadgetIngameItem>(pole, {GadgetType::HealingPole, quality});
  // Quality is left out of healHpBase, because updateHealingPoles applies it at every pulse;
  // including it here would count it twice. The first pulse comes half an interval after start:
  // with healingPoleHealEvery at 2 and 30 updates a second that is 30 frames, and later ones
  // follow a whole interval apart.
  f.add<HealingPole>(pole, {.healHpBase = uint16_t((heal * (100 + superior[1]) / 100).floor()),
                            .duration = duration,
                            .healOnFrame = start + (config.healingPoleHealEvery * f.updateRate() / 2).ceil(),
                            .startWorkFrame = start,
                            .radius = config.healingPoleRadius * (100 + superior[2]) / 100});
  return {EntityTypes::HealingPole, pole};
}

// Unlike the two poles above, this station works from the frame in which it is placed, takes its
// hp and seconds from the caller without the station boosts, and carries no GadgetIngameItem.
InterestItem AbilityController::SpawnTauntStationPole(Frame& f, const Hero& hero, uint16_t hp, Fixed seconds,
                                                      Fixed radius) {
  int32_t duration = (seconds * f.updateRate()).round();
  EntityRef pole = Summons::createDevice(f, hero, gameObject(f, "Resources/DB/GameItems/healpole-physic"),
                                         PooledItem::TauntStationPole, Layers::NPC, hp, f.Number + duration);
  f.add<TauntStationPole>(pole, {.duration = duration, .startWorkFrame = f.Number, .radius = radius});
  return {EntityTypes::TauntStationPole, pole};
}

InterestItem AbilityController::SpawnZoeDrone(Frame& f, const Hero& hero, uint16_t droneHp) {
  const DynamicGameobjectDefinition& definition = gameObject(f, "Resources/DB/GameItems/drone-physic");
  auto at = Summons::near(f, hero, hero.transform.Up(), hero.transform.Rotation, definition.shape.radius());
  EntityRef drone = Summons::create(f, at, definition, PooledItem::WraithDrone, Layers::CHARACTER, 1);
  f.add<Flying>(drone);
  // A DestroyTimer of -1 is not a frame number, whereas CreateClone stores the frame of its end in
  // the same field.
  f.add<LiveData>(drone, {.hp = droneHp, .maxHP = droneHp, .DestroyTimer = -1, .myOwner = hero.owner});
  f.add<FriendlyNoBlock>(drone);
  f.add<ControllableEntity>(drone, {.spawnFrame = f.Number, .owner = hero.owner});
  f.add<WraithDrone>(drone);
  f.add<PlayerAbilityItem>(drone, {hero.character});
  return {EntityTypes::WraithDrone, drone};
}

InterestItem AbilityController::SpawnTurret(Frame& f, const Hero& hero, const NewTurret& turret) {
  // Only a positive dieFrame is an actual frame and gets the quarter second added: 1000 becomes
  // 1015 at 60 updates a second. Zero and negative values must reach createDevice unchanged, as
  // shifting them would turn them into a real and early frame.
  int32_t dieFrame = turret.dieFrame > 0 ? turret.dieFrame + quarterSecond(f) : turret.dieFrame;
  EntityRef entity = Summons::createDevice(f, hero, gameObject(f, "Resources/DB/GameItems/turret-physic"), turret.pool,
                                           Layers::DEVICE, turret.hp, dieFrame);
  Summons::arm(f, entity, turret.attack,
               {.originType = turret.originType,
                .damage = turret.damage,
                .specialWeaponCode = turret.weaponIndex,
                .range = turret.shootRange,
                .timeToShoot = turret.timeToShoot});
  f.add<Turret>(entity, {f.Number});
  return {EntityTypes::Turret, entity};
}

// Takes height, fall state and collider from the hero as they are now, and place, weapon, hp and
// end from the caller. The caller is responsible for a free position, for nothing is checked here.
EntityRef AbilityController::CreateClone(Frame& f, const Hero& hero, const NewClone& clone) {
  const WeaponAttack& attack = assetOf<WeaponDefinition>(f).GetWeaponAttack(clone.weapon.weaponIndex);
  EntityRef entity = f.create();
  f.add<Transform2D>(entity, {clone.position, clone.rotation});
  f.add<TransformVertical>(entity, hero.vertical);
  f.add<PooledAsset>(entity, {PooledItem::PlayerClone});
  const FallData* fall = f.get<FallData>(hero.character);
  // A hero in mid-air passes on his fall state, so that the clone starts out falling as he does.
  // Without such a component the clone still gets a default one.
  f.add<FallData>(entity, fall ? *fall : FallData{});
  if (const Collider2D* collider = f.get<Collider2D>(hero.character))
    f.add<Collider2D>(entity, {.shape = collider->shape, .layer = collider->layer});
  f.add<Body2D>(entity);
  f.add<LiveData>(entity,
                  {.hp = clone.hp, .maxHP = clone.hp, .DestroyTimer = clone.destroyFrame, .myOwner = hero.owner});
  f.add<AimHelper>(entity, {.denyAim = clone.transformed ? DenyAimIndicators::Transformed : DenyAimIndicators::None});
  // The clone's running speed follows the weapon it holds, through the attack's runSpeedFactor.
  Summons::addMover(f, entity, hero.rng, attack.runSpeedFactor, "Resources/DB/Player/cloneAgent");
  f.add<PlayerClone>(entity, {hero.character, Behaviour::start(f, "cloneai")});
  f.add<Weapon>(entity, clone.weapon);
  return entity;
}

void AbilityController::leaveClone(Frame& f, Hero& hero, uint16_t hp, Fixed seconds, bool transformed) {
  const Weapon* own = f.get<Weapon>(hero.character);
  Weapon weapon = own ? *own : Weapon{};
  // Works on the copy, so the clone's weapon skips ahead in its reloading while the hero's own
  // keeps its state.
  weapon.FastForwardReloading(assetOf<WeaponDefinition>(f).GetWeaponAttack(weapon.weaponIndex));
  EntityRef clone = CreateClone(f, hero,
                                {.position = hero.transform.Position,
                                 .rotation = hero.transform.Rotation,
                                 .weapon = weapon,
                                 .destroyFrame = f.In(seconds),
                                 .hp = hp,
                                 .transformed = transformed});
  // Must come after CreateClone, which was given the hero's old position; moved earlier, the clone
  // would appear at his new place. A wall behind him shortens the step of 2.
  hero.transform.Position = upToWall(f, hero, -hero.transform.Up() * 2);
  // The span points at a local variable, so a listener must copy the reference if it needs it
  // after the signal.
  f.signal(&ISignalOnEntityDuplicate::OnEntityDuplicate, hero.character, std::span<const EntityRef>(&clone, 1), false);
}

// Puts the hero and his clones on a ring and in its middle. His own place is random, so that nobody can tell which of
// them is the hero.
int AbilityController::DoCloneAbility(Frame& f, Hero& hero, Fixed duration, const LilyConfig& config) {
  const HeroPerks& perks = hero.perks();
  const Weapon* weapon = f.get<Weapon>(hero.character);
  NewClone clone{.weapon = weapon ? *weapon : Weapon{},
                 .destroyFrame = f.Number + Summons::roundedUp(f, duration),
                 .hp = hero.boostHp(config.GetClonesHP(perks))};
  // At most 16 clones are made whatever the perks give, which also bounds the lists below.
  int count = std::min(config.GetClonesCount(perks), 16);
  Fixed armed = config.GetPerkBoost(perks, LilyPerks::ShootingClones),
        vampiric = config.GetPerkBoost(perks, LilyPerks::VampireClones);
  // The perk value is a percentage of the weapon's damage: 50 turns a damagePromile of 1000 into
  // 500. Without the perk the value is left alone, but then the clones get neither AimData nor
  // Shooter further down.
  if (armed > 0) clone.weapon.damagePromile = uint16_t((armed * clone.weapon.damagePromile / 100).floor());

  // Index 0 is the hero's present place in the middle, and 1 to count form the ring, so there is
  // one place more than there are clones.
  std::vector<Transform2D> places{hero.transform};
  for (int k = 1; k <= count; k++) {
    // Splits a full turn evenly: with 4 clones the places lie a quarter turn apart, and the last
    // one is the direction the hero faces. All are worked out before anybody moves, and a wall may
    // pull a place closer than 2.
    Fixed rotation = hero.transform.Rotation + fixed::TWO_PI * k / count;
    places.push_back({upToWall(f, hero, rotate(Vec2::up(), rotation) * 2), rotation});
  }
  int own = hero.rng.nextInt(0, count + 1);
  std::vector<EntityRef> clones;
  for (int place = 0; place <= count; place++) {
    // Leaving out the hero's place fills the others with exactly count clones. If he drew a place
    // on the ring, one of the clones stands in the middle.
    if (place == own) continue;
    clone.position = places[size_t(place)].Position;
    clone.rotation = places[size_t(place)].Rotation;
    EntityRef entity = clones.emplace_back(CreateClone(f, hero, clone));
    f.add<PlayerAbilityItem>(entity, {hero.character});
    if (armed > 0) {
      f.add<AimData>(entity, {.shootingMethod = ShootingVariant::Autoshoot, .autoAim = true});
      f.add<Shooter>(entity);
    }
    Summons::healFromDamage(f, hero, entity, vampiric.floor(), HealType::PerkVampiricClone);
  }
  // He takes over the rotation as well as the position, so he faces outward like a clone on the
  // ring would.
  hero.transform = places[size_t(own)];
  f.signal(&ISignalOnEntityDuplicate::OnEntityDuplicate, hero.character, std::span<const EntityRef>(clones), true);
  return count;
}

uint16_t AbilityController::RecomputeMedkidByQuality(Frame& f, const Hero& hero, int8_t quality) {
  return amountByQuality(f, hero, quality, f.Config().medkitAddHp, BoosterType::MedkitBoost,
                         hero.entry().medkitBoost());
}

uint16_t AbilityController::RecomputeKevlarByQuality(Frame& f, const Hero& hero, int8_t quality) {
  uint16_t amount = amountByQuality(f, hero, quality, f.Config().kevlarAddKevlar, BoosterType::KevlarBoost,
                                    hero.entry().kevlarBoost());
  const TeamBoosts* team = f.GetTeamBoosts(hero.owner);
  // The team's boost multiplies what quality, booster and gear have already given: 1.5 turns 100
  // into 150. Without team boosts the amount stays as it is.
  return team ? uint16_t((team->kevlarBoost * amount).floor()) : amount;
}
