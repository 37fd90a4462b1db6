/*
 * Sets up the scenes of the tutorial from the map's marks and `bonus` places, and steers what it
 * has spawned. Zombies and mercenaries spawn with a countdown, toSpawn, which finishZombies and
 * finishMercenaries lower by one a call, so these must be called frame after frame. AIMainTarget
 * links the steps: placeTarget and surroundPupil store a position there, finishZombies can send
 * the zombie to it, and holdZombies pins the zombie on it. In the same way point stores
 * interestEntity, from which goal tells where the player should go. Holder 0 is the pupil, 1 the
 * ally to revive, 2 and 3 the rivals.
 */
#include "simulation/rules/TutorialStage.h"

#include "lockstep/navigation/Agents.h"
#include "simulation/combat/DamageDealer.h"
#include "simulation/combat/ItemSpawning.h"
#include "simulation/combat/NpcDefinitions.h"
#include "simulation/combat/ShootingSystem.h"
#include "simulation/combat/WeaponDefinition.h"
#include "simulation/field/GameMapData.h"
#include "simulation/field/Layers.h"
#include "simulation/field/LimitedCollider.h"
#include "simulation/model/AbilityComponents.h"
#include "simulation/model/AiComponents.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/StatusComponents.h"
#include "simulation/model/WorldComponents.h"
#include "simulation/rules/CreateHelpers.h"

namespace {
enum Kind { FIRST_ZOMBIE = 0, TURRETS_ZOMBIE = 1, BOSS_ZOMBIE = 7 };  // indices in the list of zombie definitions
constexpr int GADGET_MODES = -10;  // a `bonus` place with mode -10 holds GadgetType 0, with -11 GadgetType 1, and so on
constexpr int32_t NEVER_EXPIRES = -2;

const ZombieDefinition& kind(const Frame& f, Kind kind) { return assetOf<NpcDefinitions>(f).zombies.at(kind); }

// Returns a direction from the origin in which nothing stops shots. If something stands in direction `way`, the
// opposite one is tried, then one turned a little farther.
Vec2 clearWay(Frame& f, Vec2 origin, Vec2 way, Vec2 halfCorridor, Fixed shootHeight) {
  // In radians. The 35 tries reach 17 turns, 3.4 in all, which is a little more than half a
  // circle; the opposite directions cover the other half.
  constexpr Fixed TURN = 0.2_fp;
  Band heights{shootHeight, shootHeight + ShootingSystem::bulletHeight};
  for (int attempt = 1; attempt <= 35; attempt++) {
    Fixed angle = signedAngle(Vec2::up(), way);
    // The box is centred halfway along `way`, so it covers the path from end to end only if
    // halfCorridor.y is half the length of `way`. Both callers choose it so.
    if (f.Physics()
            .overlap(Shape2D::box(halfCorridor), origin + way / 2, angle,
                     EngineLayers::LineOfSightCheckMask | EngineLayers::MapMask, HIT_STATICS, heights)
            .empty())
      break;
    way = -way;
    if (attempt % 2 == 0) way = rotate(way, -TURN);
  }
  // If all tries fail, the last direction, reversed once more, is returned, so the caller gets a
  // place in any case.
  return way;
}

// The zombie is still spawning when it is returned. `walksTo` has no effect until finishZombies is
// called with `walk`, or holdZombies moves the zombie there.
EntityRef placeTarget(Frame& f, Kind which, Vec2 position, Vec2 walksTo) {
  EntityRef zombie = kind(f, which).SpawnZombie(f, position, 0);
  f.need<AimData>(zombie).shootingMethod = ShootingVariant::Manual;  // the zombie never attacks by itself
  f.need<AiTargeting>(zombie).AIMainTarget = walksTo;
  f.logVerified("#TUTORIAL# zombie at {0}", position);
  return zombie;
}

// Rotation 0 looks along Vec2::up(), so the angle is measured from there.
void lookTo(Frame& f, EntityRef entity, Vec2 point) {
  Transform2D& transform = f.need<Transform2D>(entity);
  transform.Rotation = signedAngle(Vec2::up(), point - transform.Position);
}

// The place on the ring at this angle. If nobody can walk there, another place on the ring, or one near its center.
Vec2 placeInRing(Frame& f, Vec2 center, Fixed radius, Fixed angle) {
  const NavMesh& ground = mapData(f).GetMainNavmesh(f);
  uint64_t regions = f.Global().NavMeshRegions;
  Vec2 place = center + rotate(Vec2::up(), angle) * radius;
  if (ground.contains(place, regions)) return place;
  for (int turn = 0; turn < 4; turn++) {
    // The four other places lie at 225, 315, 45 and 135 degrees from the first. For an angle of 45
    // degrees they are at 270, 0, 90 and 180. The four zombies of surroundPupil thus have
    // different first substitutes, though later ones can coincide.
    Vec2 other = center + rotate(Vec2::up(), angle - fixed::QUARTER_PI + (turn + 3) * fixed::HALF_PI) * radius;
    if (ground.contains(other, regions)) return other;
  }
  auto closest = ground.closestPoint(center, 7, regions);
  if (!closest) f.logVerified("#ZOMBIE# failed to find spawn point on navmesh");
  // With no ground near the center either, the first place is used although nobody can walk there.
  return closest.value_or(place);
}

// The script takes the entity out of play; nobody is credited with the kill.
void remove(Frame& f, EntityRef entity, const LiveData& live) {
  auto* transform = f.get<Transform2D>(entity);
  auto* vertical = f.get<TransformVertical>(entity);
  // The damage equals the hit points left. Whoever has none is passed over, and
  // replaceZombiesByBoss relies on this to spare the boss.
  if (live.hp > 0 && transform && vertical)
    DamageDealer::DealDamage(f, {.damage = live.hp,
                                 .position = transform->Position,
                                 .h = vertical->Position,
                                 .force = -Vec2::up(),
                                 .target = entity,
                                 .source = owner::OFF_AREA,
                                 .type = DamageType::OffArea});
}
}  // namespace

// A mark is a plain index into the areas: GRENADIER is 1, RIVALS is 5, and the second rival's
// place is 6.
Vec2 TutorialStage::at(const Frame& f, int mark) { return mapData(f).playerSpawnAreasByTeam.at(size_t(mark)).center; }

EntityRef TutorialStage::pupil(const Frame& f) { return f.Global().playerHolders[0].character; }

void TutorialStage::point(Frame& f, EntityRef thing) { f.Global().modeSpecific.tutorialData().interestEntity = thing; }

// The sources are asked in a fixed order: a trigger made for this step wins over the car, the ally
// and the thing last pointed at.
std::optional<Vec2> TutorialStage::goal(const Frame& f) {
  using enum TutorialProgress;
  const auto* script = f.Global().modeSpecific.get<TutorialSpecificData>();
  // Without the tutorial's data there is no step, and so no goal.
  if (!script) return {};
  for (const StaticCollider& collider : mapData(f).colliders()) {
    auto* step = f.assets.find<TutorialLimitedCollider>(collider.asset);
    if (step && collider.isTrigger && step->ignoreStep == script->progress) return collider.position;
  }
  // The first car found is the goal. Without a car the search goes on and ends with none, since
  // ENTER_CAR isn't among WALKS.
  if (script->progress == ENTER_CAR)
    for (auto [car, vehicle, place] : f.each<Vehicle, Transform2D>()) return place.Position;
  if (script->progress == REVIVE_ALLY) return f.Global().playerHolders[1].diePosition;
  // interestEntity keeps its value when a step places nothing new, as with surroundPupil. Hence it
  // counts as a goal in these steps alone.
  constexpr TutorialProgress WALKS[] = {MOVE_STEP,        COLLECT_COINS_STEP, MOVE_TOWARDS_1ST_ZOMBIE_STEP,
                                        GADGET_TAKE_STEP, TAKE_LAST_SCRAP,    KILL_BOSS};
  const auto* there = f.get<Transform2D>(script->interestEntity);
  const bool isWalk = std::ranges::find(WALKS, script->progress) != std::end(WALKS);
  // The thing may be gone by now, for example collected; then there is no goal.
  return isWalk && there ? std::optional(there->Position) : std::nullopt;
}

void TutorialStage::makeLasting(Frame& f, EntityRef item) {
  auto* takeable = f.get<TakeableItem>(item);
  // Spawning an item can fail; then the thing pointed at before stays.
  if (!takeable) return;
  takeable->set(TakeableItem::NEED_UI_HINT);
  takeable->dieFrame = NEVER_EXPIRES;
  point(f, item);
}

// Each scrap placed replaces the one before as the thing pointed at, so with several places of
// this mode the client shows the last.
void TutorialStage::placeScraps(Frame& f, int mode) {
  for (const Spawnpoint& place : mapData(f).bonusSpawnPoints)
    if (place.modeInfos == mode)
      makeLasting(f, ItemSpawning::TrySpawnIndexedItem(f, place.center, place.height,
                                                       ItemSpawning::indexOf(CommonItemType::Scrap)));
}

void TutorialStage::placeGadgets(Frame& f) {
  for (const Spawnpoint& place : mapData(f).bonusSpawnPoints) {
    // Modes above -10 belong to scraps, including LAST_SCRAP. A place with mode -12 passes and
    // gives GadgetType 2.
    if (place.modeInfos > GADGET_MODES) continue;
    EntityRef item = ItemSpawning::TrySpawnIndexedItem(
        f, place.center, place.height, ItemSpawning::indexOf(GadgetType(GADGET_MODES - place.modeInfos)), 0);
    if (!item) continue;
    f.need<TakeableItem>(item).dieFrame = NEVER_EXPIRES;
    // The gadget is marked as belonging to player 0, the pupil. Unlike the scraps, gadgets aren't
    // pointed at.
    f.need<TakeableItem>(item).ownPlayer = 0;
  }
}

void TutorialStage::placeMercenaries(Frame& f) {
  const NpcDefinitions& npcs = assetOf<NpcDefinitions>(f);
  // Each mercenary gets the mark of his kind and is turned by half a circle, away from Vec2::up().
  // He becomes ready through finishMercenaries.
  for (auto [index, mark] : {std::pair{npcs.ftueGrenadierIndex, GRENADIER}, {npcs.ftueShotgunnerIndex, SHOTGUNNER}})
    f.need<Transform2D>(npcs.definitions.at(size_t(index)).SpanNPC(f, at(f, mark), 0)).Rotation = fixed::PI;
}

void TutorialStage::placeZombies(Frame& f, MarkMode mode) {
  for (const Spawnpoint& mark : mapData(f).playerSpawnAreasByTeam) {
    if (mark.modeInfos != mode) continue;
    EntityRef zombie = kind(f, FIRST_ZOMBIE).SpawnZombie(f, mark.center, 0);
    // Zombies for the start skip the countdown. Those on the bridge wait until finishZombies has
    // run it down.
    if (mode == AT_START) ZombieDefinition::FinishSpawn(f, zombie);
  }
}

void TutorialStage::placeFirstZombie(Frame& f, bool isPointedAt) {
  Vec2 origin = f.need<Transform2D>(pupil(f)).Position;
  const WeaponDefinition& weapons = assetOf<WeaponDefinition>(f);
  const WeaponAttack& gun = weapons.GetWeaponAttack(f.need<Weapon>(pupil(f)).weaponIndex);
  // The corridor's half-length is half the distance to the place: with a shootRange of 8 the
  // zombie stands 12 away, and the box reaches 6 to either side of its middle. Its full width is
  // eight bullet sizes.
  Vec2 corridor{weapons.GetBulletSize(gun.weaponType) * 4, gun.shootRange * 3 / 4};
  Vec2 place = origin + clearWay(f, origin, Vec2::up() * gun.shootRange * 3 / 2, corridor, gun.shootHeight);
  // The zombie's target is its own place, so holdZombies keeps it where it was spawned.
  EntityRef zombie = placeTarget(f, FIRST_ZOMBIE, place, place);
  if (isPointedAt) point(f, zombie);
}

void TutorialStage::placeTurretsZombie(Frame& f) {
  static const AttackDefinition plain;
  auto* found = f.assets.find<AttackDefinition>("Resources/DB/GameItems/turret-attack");
  // If the turret's definition isn't among the assets, the default values of AttackDefinition
  // decide the corridor.
  const AttackDefinition& turret = found ? *found : plain;
  const Transform2D& player = f.need<Transform2D>(pupil(f));
  Vec2 origin = player.Position + player.Right() * 2;  // where the turret stands
  Vec2 corridor{assetOf<WeaponDefinition>(f).GetBulletSize(turret.weaponType) * 4, 5};
  // The zombie starts 10 away from the turret's place and has that place as its target, so
  // finishZombies with `walk` sends it towards the turret.
  EntityRef zombie = placeTarget(f, TURRETS_ZOMBIE,
                                 origin + clearWay(f, origin, Vec2::up() * 10, corridor, turret.shootHeight), origin);
  LiveData& live = f.need<LiveData>(zombie);
  // Half as much again, rounded down: 101 becomes 151. The result fits into 16 bits for a maxHP of
  // up to 43690.
  live.maxHP = uint16_t(live.maxHP + live.maxHP / 2);
  lookTo(f, zombie, origin);
}

// Puts four zombies around the pupil, at 45, 135, 225 and 315 degrees, all facing him. With
// grenades he gets them at distance 4, otherwise at 8.
void TutorialStage::surroundPupil(Frame& f) {
  auto& manager = f.need<PlayerAbilityManager>(pupil(f));
  manager.playerAbilityTimer = 0;  // ready
  Vec2 center = f.need<Transform2D>(pupil(f)).Position;
  Fixed radius = manager.HasAbility(PlayerAbility::Grenades) ? 4 : 8;
  for (int i = 0; i < 4; i++) {
    EntityRef zombie =
        kind(f, FIRST_ZOMBIE).SpawnZombie(f, placeInRing(f, center, radius, fixed::QUARTER_PI + i * fixed::HALF_PI), 0);
    lookTo(f, zombie, center);
    // The center is where he stands now; AIToFollow names the pupil himself, who may move on.
    f.need<AiTargeting>(zombie).AIMainTarget = center;
    f.need<AiTargeting>(zombie).AIToFollow = pupil(f);
  }
}

void TutorialStage::replaceZombiesByBoss(Frame& f) {
  // The boss has to stay unfinished until the loop below is over, since that loop meets him too.
  EntityRef boss = kind(f, BOSS_ZOMBIE).SpawnZombie(f, at(f, BOSS), 0);
  f.need<Transform2D>(boss).Rotation = fixed::HALF_PI + fixed::QUARTER_PI;
  point(f, boss);
  // Kills all who have hit points: the boss has none yet.
  for (auto [entity, zombie, live] : f.each<Zombie, LiveData>()) remove(f, entity, live);
}

void TutorialStage::placeRivals(Frame& f) {
  for (int i = 0; i < 2; i++) {
    PlayerHolder& rival = f.Global().playerHolders[i + 2];
    const RuntimePlayer* player = f.GetPlayerOrBotData(rival);
    // A holder without data for a player or bot gets no character; the other rival is placed all
    // the same.
    if (!player) continue;
    Vec2 place = at(f, RIVALS + i);
    // Without AutoHeal, the rival doesn't recover by that component.
    f.remove<AutoHeal>(CreateHelpers::CreateCharacter(f, rival, place, *player));
    PlayerBot* bot = f.get<PlayerBot>(rival.bot);
    if (!bot) continue;
    // The first rival goes for the pupil, the second for the ally. Their characters must exist by
    // now, or the bot gets no target.
    bot->targetEntity = f.Global().playerHolders[i].character;
    bot->abilityTimer = fixed::LARGEST;  // the bot never uses its abilities
    bot->mainTargetPosition = place;
  }
}

void TutorialStage::finishMercenaries(Frame& f) {
  // With toSpawn at 3, the third call finishes him. At 0 he is done, and further calls pass him
  // over.
  for (auto [entity, npc] : f.each<SimpleNPC>())
    if (npc.toSpawn > 0 && --npc.toSpawn == 0) MerceneryDefinition::FinishSpawn(f, entity);
}

// `walk` matters only in the call in which a zombie's countdown ends. Zombies finished earlier
// keep their speed and target.
void TutorialStage::finishZombies(Frame& f, bool walk) {
  for (auto [entity, zombie, targeting] : f.each<Zombie, AiTargeting>()) {
    if (zombie.toSpawn == 0 || --zombie.toSpawn > 0) continue;
    ZombieDefinition::FinishSpawn(f, entity);
    if (!walk) continue;
    // Half of its usual speed.
    f.need<SteeringAgent>(entity).maxSpeed = targeting.moveSpeed / 2;
    f.need<PathFinder>(entity).setTarget(f, targeting.AIMainTarget,
                                         mapData(f).GetNavmesh(f, f.need<Transform2D>(entity).Position, 0));
  }
}

// Undoes, at each call, whatever has moved the zombies. A zombie whose target lies elsewhere, like
// the one for the turret, would jump to that target at once.
void TutorialStage::holdZombies(Frame& f) {
  for (auto [entity, zombie, targeting, transform, body] : f.each<Zombie, AiTargeting, Transform2D, Body2D>()) {
    body.velocity = {};
    transform.Position = targeting.AIMainTarget;
  }
}

void TutorialStage::destroyCars(Frame& f) {
  for (auto [entity, car, live] : f.each<Vehicle, LiveData>()) remove(f, entity, live);
}
