/*
 * Brings heroes without a player into the match, runs them and scatters their loot. Update drives
 * it all: it counts down a new boss's landing, lets a living one think, use his ability and walk,
 * and hands the number present to planNext, which schedules the next. A boss first exists with
 * zero hp and no body; FinishSpawn gives him both. The plan in heroBossSpawnData holds how many
 * may still come and the frame of the next one. Death arrives separately through OnHeroBossDie.
 */
#include "simulation/rules/HeroBossSystem.h"

#include "lockstep/navigation/Agents.h"
#include "simulation/ai/NpcLife.h"
#include "simulation/combat/HeroConfigs.h"
#include "simulation/combat/ItemSpawning.h"
#include "simulation/enums/BattleEffect.h"
#include "simulation/field/GameMapData.h"
#include "simulation/field/Layers.h"
#include "simulation/model/Behaviour.h"
#include "simulation/model/Events.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/GameObjects.h"
#include "simulation/model/MotionComponents.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/SimulationConfig.h"
#include "simulation/model/WeaponComponents.h"
#include "simulation/model/WorldComponents.h"
#include "simulation/rules/CreateHelpers.h"
#include "simulation/rules/HeroMotion.h"
#include "simulation/rules/LiveObjectsSystem.h"

namespace {
// Can't be mistaken for a frame to spawn in, so planNext can tell "no date yet" from a date.
constexpr int32_t NOT_PLANNED = -1;
constexpr Fixed FROM_ABOVE = fixed::LARGEST;
enum EffectValue { TOKENS = 2, COINS, ITEMS, ITEM_QUALITY };  // indices of the battle effect's values

int effectValue(const Frame& f, EffectValue value) {
  return assetOf<BattleEffectsConfig>(f).value(BattleEffect::HeroBosses, value).floor();
}

const HeroConfigBase& heroOf(const Frame& f) { return assetOf<HeroConfigs>(f).GetHeroConfig(f.Config().heroBossData); }

// Tries up to three random points of the map area and takes the first for which the navigation
// mesh has a point nearby. If all fail, no boss is made this time.
std::optional<Vec2> findPlace(Frame& f) {
  const GameMapData& map = mapData(f);
  uint64_t regions = f.Global().NavMeshRegions;
  for (int attempt = 0; attempt < 3; attempt++) {
    Vec2 point = map.mapAreaDefinition.GetRandomPointInside(f.RNG(), &f.Global().mapData);
    if (auto onMesh = map.GetNavmesh(f, point, 0).closestPoint(point, 5, regions)) return onMesh;
  }
  return std::nullopt;
}

// Sets the maxima but not hp or kevlar, which FinishSpawn fills. npcBoost is in thousandths and
// applies before the boosters: a base of 5000 with a boost of 1200 gives 6000.
LiveData newLife(const Frame& f) {
  const HeroConfigBase& hero = heroOf(f);
  auto most = [&](bool kevlar, int base) {
    return uint16_t(
        CreateHelpers::boostedMaximum(f, f.Config().heroBossData, kevlar, base * f.Config().npcBoost / 1000));
  };
  return {.maxHP = most(false, hero.baseHp),
          .maxKevlar = most(true, hero.baseKevlar),
          .DestroyTimer = -1,
          .myOwner = owner::HERO_BOSS};
}

PlayerAbilityManager newAbility(const Frame& f) {
  const RuntimePlayer& player = f.Config().heroBossData;
  PlayerAbilityManager manager{.playerAbility = player.playerAbility};
  manager.playerAbilityCooldown = heroOf(f).abilityCooldown;
  manager.playerAbilityDuration = heroOf(f).GetAbilityDuration(player.perks);
  // He starts halfway through the cooldown: with a cooldown of 4, he has to wait 2.
  manager.playerAbilityTimer = manager.playerAbilityCooldown / 2;
  return manager;
}

void PrepareHero(Frame& f) {
  std::optional<Vec2> place = findPlace(f);
  // Leaves before available is lowered, so a failed search doesn't use up a boss. planNext still
  // clears the date and sets a new one a frame later.
  if (!place) return;
  f.Global().heroBossSpawnData.available--;
  const RuntimePlayer& player = f.Config().heroBossData;
  const DynamicGameobjectDefinition& body = characterDefinition(f);

  EntityRef boss = f.create();
  f.add<Transform2D>(boss, {*place, f.RNG().nextFixed(Fixed(), fixed::TWO_PI)});
  Fixed h = mapData(f).GetHeightForPosition(*place, FROM_ABOVE, body.shape.radius());
  f.add<TransformVertical>(boss, {h, body.height});
  f.add<PooledAsset>(boss, {PooledItem::HeroBoss});
  LiveData& live = f.add<LiveData>(boss, newLife(f));
  f.add<FallData>(boss);
  f.add<RandomGenerator>(boss, {RandomSession(f.RNG().nextInt(0, 99999999))});
  // Must come before AddStartUpgrades, which fills the magazine of this weapon.
  f.add<Weapon>(boss, {.damagePromile = f.Config().npcBoost, .weaponIndex = player.weaponIndex});
  CreateHelpers::AddStartUpgrades(f, boss, player);
  f.add<AimData>(boss, {.shootingMethod = ShootingVariant::Autoshoot, .autoAim = true});
  f.add<Shooter>(boss);
  f.add<AimHelper>(boss);
  f.add<PlayerAbilityManager>(boss, newAbility(f));
  CreateHelpers::AddBoosterAndPerkComponents(f, boss, player, heroOf(f), live.maxHP, 100);
  CommonItemType reaction = f.Config().gameType == GameType::Plunder ? CommonItemType::Coin : CommonItemType::Scrap;
  f.add<ShootableTreasure>(boss, {.dropCoins = 1, .itemType = reaction, .dropRate = uint16_t(f.updateRate())});
  // A second's worth of frames, which Update counts down before it calls FinishSpawn.
  f.add<HeroBoss>(boss, {.toSpawn = uint16_t(f.updateRate()), .HFSMAgent = Behaviour::start(f, "herobossai")});
  f.raise(EventNPCSpawned{boss, *place, h, EntityTypes::HeroBoss, 0});
}

// Makes him solid and alive. From here on his hp is above zero, and that is how Update recognises
// a boss to run through live().
void FinishSpawn(Frame& f, EntityRef boss, LiveData& live) {
  const Shape2D& shape = characterDefinition(f).shape;
  int callbacks = f.Config().ignoreNpcNpc || f.Config().ignoreNpcEnv ? Collider2D::COLLISION : 0;
  if (CreateHelpers::HurtsByRunning(f, boss)) callbacks |= Collider2D::COLLISION_ENTER;
  f.add<Collider2D>(boss, {.shape = shape, .layer = Layers::NPC, .callbacks = uint16_t(callbacks)});
  f.add<Body2D>(boss);
  f.add<AvoidanceObstacle>(boss, {.layer = Layers::NPC, .radius = shape.radius()});
  live.hp = live.maxHP;
  live.kevlar = live.maxKevlar;
}

// The boss walks to the next point of his path. If his ability lets him steer something, that walks there in his place.
HeroControl followPath(Frame& f, HeroBoss& boss, const Hero& hero) {
  // Its root is about 0.17, the distance at which a point counts as reached.
  constexpr Fixed REACHED = 0.03_fp;  // squared
  if (boss.usedPathPoints < 1) return {};
  const auto* steered = f.get<Transform2D>(hero.manager.controlledEntity);
  Vec2 here = steered ? steered->Position : hero.transform.Position;
  // The index may be negative; it has to be at least 0 before it is used on pathPoints.
  boss.pathIndex = std::max<int8_t>(boss.pathIndex, 0);
  // Several close points can be passed in one frame. Once the last is reached, the boss stands
  // still.
  while (boss.pathIndex < boss.usedPathPoints &&
         sqrDistance(here, boss.pathPoints.at(size_t(boss.pathIndex))) < REACHED)
    boss.pathIndex++;
  if (boss.pathIndex >= boss.usedPathPoints) return {};
  return {.moving = true, .moveAngle = signedAngle(Vec2::up(), boss.pathPoints.at(size_t(boss.pathIndex)) - here)};
}

// The behaviour runs before followPath, so a path it changes is walked in the same frame. Falling
// comes first and doesn't depend on the hero's other components.
void live(Frame& f, EntityRef entity, HeroBoss& boss) {
  NpcLife::fall(f, entity);
  std::optional<Hero> hero = Hero::of(f, entity);
  if (!hero || !f.has<Body2D>(entity)) return;
  Behaviour::update(f, entity, boss.HFSMAgent);
  hero->manager.UpdateGadgetCooldowns(f);
  // He decides once in ten frames, and the entity's index spreads the bosses over them: index 3
  // decides in frames 7, 17 and 27.
  bool decides = (f.Number + entity.index) % 10 == 0;
  if (decides && hero->manager.playerAbilityTimer <= 0 && heroOf(f).CanHeroBossAbility(f, entity))
    hero->manager.DoAbility(f, entity, PlayerAbilityManager::HERO_ABILITY);
  heroOf(f).UpdatePlayerAbility(f, *hero);
  moveHero(f, entity, followPath(f, boss, *hero));
}

// Works in two steps: a frame with room for a boss sets the date, and the frame of that date
// creates him. Testing for the exact frame is enough, because present can't grow and available
// can't shrink while a date is pending.
void planNext(Frame& f, int present) {
  HeroBossData& plan = f.Global().heroBossSpawnData;
  const HeroBossSettings& settings = f.Config().heroBossSettings;
  if (present >= settings.oneTime || plan.available == 0) return;
  if (plan.nextSpawnFrame == f.Number) {
    PrepareHero(f);
    plan.nextSpawnFrame = NOT_PLANNED;
  } else if (plan.nextSpawnFrame == NOT_PLANNED) {
    plan.nextSpawnFrame = f.Number + settings.respawnFrames + 1;
  }
}

// Spreads the tokens evenly on a circle from a random start: four fly off 90 degrees apart, each
// from half a unit off the centre. how is a copy, so the caller's throw stays as it was.
void throwTokens(Frame& f, RandomSession& rng, ItemThrow how, int tokens) {
  Vec2 center = how.position;
  Fixed start = rng.nextFixed(Fixed(), fixed::TWO_PI);
  for (int i = 0; i < tokens; i++) {
    how.direction = rotate(Vec2::up(), start + i * fixed::TWO_PI / tokens);
    how.position = center + how.direction / 2;
    how.force = rng.nextFixed(Fixed(5), Fixed(12));
    if (EntityRef token =
            ItemSpawning::TryThrowIndexedItem(f, rng, ItemSpawning::indexOf(CommonItemType::HeroToken), how))
      ItemSpawning::AddForAllPlayers(f, token);  // each player may take the token once
  }
}
}  // namespace

void HeroBossSystem::OnInit(Frame& f) {
  // Update relies on the plan made below, so without the effect the system turns itself off.
  if (!f.Config().IsBattleEffectActive(BattleEffect::HeroBosses)) return f.SystemDisable<HeroBossSystem>();
  const HeroBossSettings& settings = f.Config().heroBossSettings;
  f.Global().heroBossSpawnData = {.available = settings.total,
                                  .nextSpawnFrame = f.Number + settings.afterStartFrames + 1};
}

void HeroBossSystem::Update(Frame& f) {
  int present = 0;
  for (auto [entity, boss, health] : f.each<HeroBoss, LiveData>()) {
    // Taken before FinishSpawn changes hp, so he counts as present in the frame he lands, too. His
    // first live() comes a frame later.
    bool isSpawning = health.hp == 0 && boss.toSpawn > 0;
    if (isSpawning && --boss.toSpawn == 0) FinishSpawn(f, entity, health);
    else if (health.hp > 0) live(f, entity, boss);
    present += isSpawning || health.hp > 0;
    // What follows is for dead bosses with BioticField: live() no longer runs for them, so the
    // ability is stopped here.
    if (isSpawning || health.hp > 0 || f.Config().heroBossData.playerAbility != PlayerAbility::BioticField) continue;
    if (std::optional<Hero> dead = Hero::of(f, entity)) heroOf(f).StopAbility(f, *dead);
  }
  planNext(f, present);
}

void HeroBossSystem::OnHeroBossDie(Frame& f, EntityRef npc, Vec2 killDirection, Place place, int moreItems,
                                   PlayerRef source) {
  if (!place.transform || !place.vertical) return;
  RandomSession& rng = f.RNG(npc);
  ItemThrow how{place.transform->Position, place.vertical->Position, ItemSpawning::towardsKiller(rng, killDirection), 2,
                source};
  if (f.Config().gameType == GameType::Plunder) {
    ItemSpawning::throwCoinRings(f, rng, how, moreItems + effectValue(f, COINS));
  } else {
    Fixed fan;
    Vec2 base = how.direction;
    // The fan moves on even when the drawn index stands for no item, which leaves a gap in the
    // spread.
    for (int i = moreItems + effectValue(f, ITEMS); i > 0; i--, fan = ItemSpawning::nextInFan(fan, 0.5_fp)) {
      int index = f.Config().heroBossDrops.GetRandomItemIndex(rng);
      how.direction = rotate(base, fan);
      if (index < ItemSpawning::INDEX_COUNT)
        ItemSpawning::TryThrowIndexedItem(f, rng, index, how, int8_t(effectValue(f, ITEM_QUALITY)));
    }
    // The loop turned the direction for each item; the next throws start from the original one
    // again.
    how.direction = base;
  }
  ItemSpawning::OverspawnThrowCheck(f, rng, how);
  throwTokens(f, rng, how, effectValue(f, TOKENS));
  if (f.Global().gameEnded) return;
  // Whatever his ability had placed and is still alive dies with him.
  for (auto [entity, item, live] : f.each<PlayerAbilityItem, LiveData>())
    if (item.owner == npc && live.hp > 0) dieWithMaster(f, entity, live, how.h);
}
