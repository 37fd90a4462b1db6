#include "simulation/model/Registry.h"

#include "lockstep/machines/MachineAgent.h"
#include "lockstep/navigation/Agents.h"
#include "lockstep/physics/Physics.h"
#include "lockstep/state/FrameBase.h"
#include "simulation/model/AbilityComponents.h"
#include "simulation/model/AiComponents.h"
#include "simulation/model/AreaComponents.h"
#include "simulation/model/BulletComponents.h"
#include "simulation/model/Dump.h"
#include "simulation/model/GrenadeComponents.h"
#include "simulation/model/ItemComponents.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/Members.h"
#include "simulation/model/MotionComponents.h"
#include "simulation/model/StatusComponents.h"
#include "simulation/model/WeaponComponents.h"
#include "simulation/model/WorldComponents.h"

namespace {
// Stands in the list below for a type that this build doesn't use, so that the types behind it keep their numbers.
template <int> struct Unused { FIELDS() };

template <class T> constexpr bool ownsLists() {
  return T{}.withFields(
      [](auto&... fields) { return (false || ... || isHeapList<std::remove_cvref_t<decltype(fields)>>); });
}

template <class T> void freeList(FrameBase&, T&) {}
template <class T> void freeList(FrameBase& f, HeapList<T>& list) { f.list(list).free(); }

// Frees the lists of a component when it is removed.
template <class T> void freeLists(FrameBase& f, EntityRef, void* component) {
  static_cast<T*>(component)->withFields([&f](auto&... fields) { (freeList(f, fields), ...); });
}

// Whether a component's counters stay within its own lists: in a frame from another device they may be anything.
template <class T> bool staysInside(const T&) { return true; }
bool staysInside(const PathFinder& finder) {
  const bool isWalking = finder.isActive && !finder.needsPath;
  return finder.count <= finder.corners.size() && (finder.next < finder.count || !isWalking);
}
bool staysInside(const PlayerBot& bot) { return size_t(bot.usedPathPoints) <= bot.pathPoints.size(); }
bool staysInside(const Collider2D& collider) { return collider.layer < Physics2D::LAYERS; }
bool staysInside(const HeroBoss& boss) { return size_t(boss.usedPathPoints) <= boss.pathPoints.size(); }

struct Reader {
  void (*dump)(const void* component, const std::string& path, Dump& dump);
  bool (*isSound)(const void* component, Heap& heap);
};
std::array<Reader, Entities::MAX_TYPES> readers{};

template <class T> void setReader() {
  readers[componentId<T>] = {[](const void* component, const std::string& path, Dump& dump) {
                               dump.add(path, *static_cast<const T*>(component));
                             },
                             [](const void* component, Heap& heap) {
                               const T& value = *static_cast<const T*>(component);
                               return hasOnlyMembers(value, heap) && staysInside(value);
                             }};
}

template <class T> void add(std::string_view name) {
  if constexpr (ownsLists<T>()) Components::add<T>(name, &freeLists<T>);
  else Components::add<T>(name);
  setReader<T>();
}
template <class T> void addSingleton(std::string_view name) {
  Components::addSingleton<T>(name);
  setReader<T>();
}
}  // namespace

void dumpComponent(int type, const void* component, const std::string& path, Dump& dump) {
  std::string name = path + " " + std::string(Components::type(type).name);
  if (readers[size_t(type)].dump) readers[size_t(type)].dump(component, name, dump);
}

bool isComponentSound(int type, const void* component, Heap& heap) {
  return !readers[size_t(type)].isSound || readers[size_t(type)].isSound(component, heap);
}

void registerComponents() {
  Components::setUp([] {
    registerPhysicsComponents();
    registerNavigationComponents();
    setReader<Transform2D>();
    setReader<TransformVertical>();
    setReader<Collider2D>();
    setReader<Body2D>();
    setReader<PathFinder>();
    add<Unused<1>>("blackboard");
    add<AddHPEffect>("AddHPEffect");
    add<AddKevlarArea>("AddKevlarArea");
    add<AddKevlarEffect>("AddKevlarEffect");
    add<AdditionalTrap>("AdditionalTrap");
    add<AiTargeting>("AiTargeting");
    add<AimData>("AimData");
    add<AimDisrupted>("AimDisrupted");
    add<AimHelper>("AimHelper");
    addSingleton<AmbushEventData>("AmbushEventData");
    add<AssitingToKill>("AssitingToKill");
    add<AttackData>("AttackData");
    add<AutoHeal>("AutoHeal");
    add<Unused<2>>("behaviour tree");
    add<Barrel>("Barrel");
    add<BioticField>("BioticField");
    add<Bleeding>("Bleeding");
    add<BonusCrate>("BonusCrate");
    add<Bullet>("Bullet");
    add<BulletIgnore>("BulletIgnore");
    add<BulletShield>("BulletShield");
    add<ChainBullet>("ChainBullet");
    add<ChainPreset>("ChainPreset");
    add<Unused<3>>("several behaviour trees");
    add<ContinuousDamage>("ContinuousDamage");
    add<ControllableEntity>("ControllableEntity");
    add<DamageArea>("DamageArea");
    add<DamageAreaHelper>("DamageAreaHelper");
    add<DamageBoosAbility>("DamageBoosAbility");
    add<DamageBoost>("DamageBoost");
    add<DamageIncreaseLimitted>("DamageIncreaseLimitted");
    add<DamagePathSpawner>("DamagePathSpawner");
    add<DamageReduction>("DamageReduction");
    add<DashRamData>("DashRamData");
    add<Drone>("Drone");
    add<ElementExplosion>("ElementExplosion");
    add<ExtraDamage>("ExtraDamage");
    add<FallData>("FallData");
    add<Flying>("Flying");
    add<FlyingRocket>("FlyingRocket");
    add<FollowTarget>("FollowTarget");
    add<FrameReduction>("FrameReduction");
    add<FriendlyNoBlock>("FriendlyNoBlock");
    add<Unused<4>>("planner");
    add<GadgetIngameItem>("GadgetIngameItem");
    add<Grenade>("Grenade");
    add<GrenadeAimer>("GrenadeAimer");
    add<GrenadeThrower>("GrenadeThrower");
    add<MachineAgent>("MachineAgent");
    add<HealingArea>("HealingArea");
    add<HealingPole>("HealingPole");
    add<HeroBoss>("HeroBoss");
    add<HideFriendly>("HideFriendly");
    add<HideingCloud>("HideingCloud");
    add<HitCraftTrap>("HitCraftTrap");
    add<InvisibilityPole>("InvisibilityPole");
    add<JumpPad>("JumpPad");
    add<KnocBackEnemies>("KnocBackEnemies");
    add<KnockingBack>("KnockingBack");
    add<LandEffects>("LandEffects");
    add<LimitedLiveObject>("LimitedLiveObject");
    add<LiveData>("LiveData");
    add<MortarAimer>("MortarAimer");
    add<MovingTreasure>("MovingTreasure");
    add<MultiShooting>("MultiShooting");
    add<MultiTakeItem>("MultiTakeItem");
    add<OffAreaDamager>("OffAreaDamager");
    add<OverHeal>("OverHeal");
    add<Payload>("Payload");
    add<PenetratingProjectile>("PenetratingProjectile");
    add<PlaceHideCloud>("PlaceHideCloud");
    add<PlayerAbilityItem>("PlayerAbilityItem");
    add<PlayerAbilityManager>("PlayerAbilityManager");
    add<PlayerBot>("PlayerBot");
    add<PlayerCharacter>("PlayerCharacter");
    add<PlayerClone>("PlayerClone");
    add<PooledAsset>("PooledAsset");
    add<RandomGenerator>("RandomGenerator");
    add<RocketBarrageMark>("RocketBarrageMark");
    add<RotatingAxe>("RotatingAxe");
    addSingleton<ScavengeHuntSpawner>("ScavengeHuntSpawner");
    add<ShieldSphere>("ShieldSphere");
    add<ShootableTreasure>("ShootableTreasure");
    add<Shooter>("Shooter");
    add<ShootingDamageBoost>("ShootingDamageBoost");
    add<ShotBoostDamage>("ShotBoostDamage");
    add<SimpleNPC>("SimpleNPC");
    add<SlowDown>("SlowDown");
    add<SlowDownEffect>("SlowDownEffect");
    add<SmallCrate>("SmallCrate");
    add<SpeedUp>("SpeedUp");
    add<Spiderling>("Spiderling");
    add<TakeableItem>("TakeableItem");
    add<TakeableItemData>("TakeableItemData");
    add<TauntStationPole>("TauntStationPole");
    add<Trap>("Trap");
    add<Trapped>("Trapped");
    add<Treasure>("Treasure");
    add<Turret>("Turret");
    add<Unused<5>>("utility");
    add<Undying>("Undying");
    add<Vehicle>("Vehicle");
    add<Weapon>("Weapon");
    add<WeaponLeveling>("WeaponLeveling");
    add<WraithDrone>("WraithDrone");
    add<Zombie>("Zombie");
  });
}
