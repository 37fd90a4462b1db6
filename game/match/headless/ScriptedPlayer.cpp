/*
 * Decides what a scripted player does in one tick, from nothing but the frame and his slot.
 * playScript() looks for the nearest enemy, checks whether he can be hit, lets wayOf() choose
 * where to go, and packs the result into the bits of an input code, plus at most one command.
 * Nothing is remembered between ticks, so the same frame gives the same script. The other methods
 * of Script are building blocks for callers who compose their own. Throughout, a zero vector means
 * that there is no reason to move.
 */
#include "game/match/headless/ScriptedPlayer.h"

#include "simulation/combat/WeaponDefinition.h"
#include "simulation/field/CompareHelpers.h"
#include "simulation/field/GameMapData.h"
#include "simulation/field/Layers.h"
#include "simulation/field/PlayZone.h"
#include "simulation/model/AbilityComponents.h"
#include "simulation/model/AiComponents.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/ItemComponents.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/RuntimeConfig.h"

namespace {
constexpr Fixed NEAR = 5, ABILITY_RANGE = 8;

// Turns an angle into one of 512 steps, which fit into 9 bits. The mask wraps negative angles: a
// quarter turn gives 128, and minus a quarter turn gives -128, which becomes 384.
uint32_t coded(Fixed angle) { return uint32_t((angle * 512 / fixed::TWO_PI).round()) & 511; }

struct Target {
  EntityRef entity;
  Vec2 position;
  // With no target found, the distance stays the largest number, so comparisons with it need no
  // extra check for a missing entity.
  Fixed distance = fixed::LARGEST;
};

// Replaces `best` only by somebody strictly nearer, so calls for several kinds can share one
// `best` and end with the nearest of them all.
template <class Kind> void findNearer(Frame& f, PlayerRef me, Vec2 from, Target& best) {
  for (auto [entity, kind, live, transform] : f.each<Kind, LiveData, Transform2D>()) {
    Fixed far = distance(from, transform.Position);
    if (live.hp && far < best.distance && live.myOwner != me && CompareHelpers::IsShootableEnemy(f, me, live.myOwner))
      best = {entity, transform.Position, far};
  }
}

// Zombies and mercenaries count only if no player is an enemy.
Target nearestEnemy(Frame& f, PlayerRef me, Vec2 from) {
  Target best;
  findNearer<PlayerCharacter>(f, me, from, best);
  if (best.entity) return best;
  findNearer<Zombie>(f, me, from, best);
  findNearer<SimpleNPC>(f, me, from, best);
  return best;
}

// The ray is as long as target.distance, so that must be the distance from `from`; a wall behind
// the target then doesn't matter. Without a weapon nothing can be hit.
bool canHit(Frame& f, EntityRef me, Vec2 from, const Target& target) {
  const Weapon* weapon = f.get<Weapon>(me);
  if (!weapon || target.distance > assetOf<WeaponDefinition>(f).GetWeaponAttack(weapon->weaponIndex).shootRange)
    return false;
  return f.Physics()
      .raycast(from, (target.position - from).normalized(), target.distance, EngineLayers::LineOfSightCheckMask,
               HIT_STATICS, {0.5_fp, 1})
      .empty();
}

// The first corner on the path from `from` to `goal`.
Vec2 wayTo(Frame& f, Vec2 from, Vec2 goal, bool drives = false) {
  std::vector<Vec2> corners;
  const NavMesh& ground = drives ? mapData(f).GetGiantNavmesh(f) : mapData(f).GetMainNavmesh(f);
  ground.findPath(from, goal, f.Global().NavMeshRegions, corners);
  for (Vec2 corner : corners)
    if (distance(corner, from) > 0.3_fp) return corner;
  return goal;
}

// The nearest coin, scrap or gadget that he can take. What he stands on without getting it is left out.
Target nearestItem(Frame& f, EntityRef me, PlayerRef player, Vec2 from) {
  constexpr Fixed NEAR_ENOUGH = 14, AT_HIS_FEET = 0.7_fp;
  // Starting with this distance instead of the largest one leaves out all items that are 14 units
  // away or more.
  Target best{.distance = NEAR_ENOUGH};
  for (auto [entity, item, place] : f.each<TakeableItem, Transform2D>()) {
    const Fixed far = distance(from, place.Position);
    const bool isHis = item.takeingPlayer == me;
    // An item 0.5 units away is skipped unless he is already taking it; then it stays his goal
    // until he has it. What somebody else is taking is skipped at any distance.
    if (far >= best.distance || (far < AT_HIS_FEET && !isHis) || (item.takeingPlayer && !isHis)) continue;
    if (item.canTake() && CompareHelpers::IsValidItemForMe(f, entity, item, player) &&
        PlayZone(f).IsInValidSafeArea(place.Position))
      best = {entity, place.Position, far};
  }
  return best;
}

// Compares places around `here`, and returns the direction to the one that is farthest from all enemies. Zero: there is
// no such place.
Vec2 awayFrom(Frame& f, Vec2 here, const std::vector<Vec2>& enemies, Fixed farEnough) {
  constexpr Fixed STEP = 4;
  constexpr int DIRECTIONS = 12;
  Vec2 best;
  Fixed most = 0;
  for (int i = 0; i < DIRECTIONS && !enemies.empty(); i++) {
    Vec2 direction = rotate(Vec2::up(), fixed::TWO_PI * i / DIRECTIONS);
    auto place = mapData(f).GetMainNavmesh(f).closestPoint(here + direction * STEP, 1, f.Global().NavMeshRegions);
    if (!place) continue;
    // Room is capped, so all places that are far enough count the same, and the first of them
    // wins.
    Fixed room = farEnough;
    // The point halfway counts too, so that he doesn't run past an enemy to a place behind him.
    // With an enemy 3 units ahead, the place 4 units ahead has room 1, while the one behind has
    // room 5: 7 at the place itself, 5 halfway.
    for (Vec2 enemy : enemies)
      room = std::min(room, std::min(distance(enemy, *place), distance(enemy, (here + *place) / 2)));
    if (room > most) {
      most = room;
      best = *place;
    }
  }
  return most > 0 ? wayTo(f, here, best) - here : Vec2();
}

// The direction away from zombies and mercenaries that are close: against a horde, the script keeps moving.
Vec2 escape(Frame& f, Vec2 here) {
  constexpr Fixed CLOSE = 7;
  std::vector<Vec2> horde;
  auto gather = [&](const Transform2D& transform, const LiveData& live) {
    if (live.hp && distance(here, transform.Position) < CLOSE) horde.push_back(transform.Position);
  };
  for (auto [entity, zombie, live, transform] : f.each<Zombie, LiveData, Transform2D>()) gather(transform, live);
  for (auto [entity, npc, live, transform] : f.each<SimpleNPC, LiveData, Transform2D>()) gather(transform, live);
  return awayFrom(f, here, horde, CLOSE);
}

// The direction away from all heroes who could hit the player.
Vec2 awayFromEnemies(Frame& f, PlayerRef player, Vec2 here) {
  constexpr Fixed RANGE = 16;
  std::vector<Vec2> enemies;
  for (auto [entity, hero, other, transform] : f.each<PlayerCharacter, LiveData, Transform2D>())
    if (other.hp && distance(here, transform.Position) < RANGE &&
        CompareHelpers::IsShootableEnemy(f, player, other.myOwner))
      enemies.push_back(transform.Position);
  return awayFrom(f, here, enemies, RANGE);
}

// A badly hurt player keeps away from enemies until he has recovered.
Vec2 retreat(Frame& f, PlayerRef player, Vec2 here, const LiveData& live) {
  // Armour counts as health: with a maximum of 1000, 400 points and 60 of kevlar make 460, which
  // is above 450, so he fights on.
  return live.hp + live.kevlar > live.maxHP * 45 / 100 ? Vec2() : awayFromEnemies(f, player, here);
}

// Where the nearest fallen mate lies. Standing beside him for some seconds brings him back.
std::optional<Vec2> fallenMate(const Frame& f, const PlayerHolder& me, Vec2 here) {
  std::optional<Vec2> nearest;
  for (const PlayerHolder& other : f.players())
    if (f.Config().CanRevive() && other.state == PlayerState::Dead && other.team == me.team &&
        other.modeData.CanRevive(f) && (!nearest || distance(here, other.diePosition) < distance(here, *nearest)))
      nearest = other.diePosition;
  return nearest;
}

// Uses the ability or a gadget that is ready, one at a time.
std::optional<Command> useSomething(const Frame& f, EntityRef me) {
  const PlayerAbilityManager* manager = f.get<PlayerAbilityManager>(me);
  if (!manager) return {};
  // The ability goes first, and gadgets follow in the order of their slots. Timers are kept by
  // type of gadget, not by slot, so two slots with the same gadget wait for the same timer.
  if (manager->playerAbilityTimer <= 0)
    return DoAbilityCommand{.doAbility = true, .abilityIndex = DoAbilityCommand::ABILITY};
  for (int8_t slot = 0; slot < PlayerAbilityManager::GADGET_SLOTS; slot++) {
    GadgetType gadget = manager->takenGadgets[size_t(slot)].gadgetType;
    if (gadget != GadgetType::NOABILITY && manager->gadgetTimers[size_t(gadget)] <= 0)
      return DoAbilityCommand{.doAbility = true, .abilityIndex = slot};
  }
  return {};
}
}  // namespace

void Script::move(Vec2 direction) {
  // Bit 31 says that he moves, and bits 0 to 8 say where. The flag is needed because straight up
  // is coded as 0. A zero direction sets nothing, so he stands.
  if (direction != Vec2()) input.inputCode |= 1u << 31 | coded(signedAngle(Vec2::up(), direction));
}
// The same with bit 30 as the flag and the angle in bits 9 to 17, so he can dash in another
// direction than he walks.
void Script::dash(Vec2 direction) { input.inputCode |= 1u << 30 | coded(signedAngle(Vec2::up(), direction)) << 9; }
void Script::shoot(Vec2 direction) {
  // The angle takes bits 18 to 26, clear of those for walking and dashing.
  input.inputCode |= 1u << 29 | 1u << 28 | coded(signedAngle(Vec2::up(), direction)) << 18;
}

void Script::walk(Frame& f, Vec2 from, Vec2 goal, bool drives) { move(wayTo(f, from, goal, drives) - from); }

void Script::flee(Frame& f, PlayerRef player, Vec2 from) {
  constexpr int ROUND = 600;  // ticks in which he walks a circle while nobody is near
  // Getting back into the zone comes before enemies.
  if (!PlayZone(f).IsInValidSafeArea(from)) return move(PlayZone(f).ToSafeDirectionNormalized(from));
  const Vec2 way = awayFromEnemies(f, player, from);
  // The circle turns with the frame number, so it needs no state: 150 ticks into a round, he walks
  // at a quarter turn from up.
  move(way == Vec2() ? rotate(Vec2::up(), fixed::TWO_PI * (f.Number % ROUND) / ROUND) : way);
}

void Script::fight(Frame& f, EntityRef me, EntityRef enemy) {
  const Transform2D *here = f.get<Transform2D>(me), *there = f.get<Transform2D>(enemy);
  if (!here || !there) return;
  Vec2 way = there->Position - here->Position;
  // From out of range or behind a wall he only walks closer and doesn't shoot.
  if (!canHit(f, me, here->Position, {enemy, there->Position, way.length()}))
    return walk(f, here->Position, there->Position);
  shoot(way);
  // need() can rely on a weapon being there, since canHit() has just found one.
  const WeaponAttack& gun = assetOf<WeaponDefinition>(f).GetWeaponAttack(f.need<Weapon>(me).weaponIndex);
  // With a range of 10, he backs off from an enemy at 8 units but stands still for one at 9.5.
  bool fliesOver = WeaponDefinition::HaveGrenadeBullet(gun.weaponType) && way.length() < gun.shootRange * 0.9_fp;
  if (fliesOver)
    move(awayFrom(f, here->Position, {there->Position}, gun.shootRange));  // shells come down at the end of their range
}

// Where the player wants to go: the most urgent reason decides.
static Vec2 wayOf(Frame& f, const PlayerHolder& me, const LiveData& live, Vec2 here, const Target& enemy,
                  bool isSighted) {
  // The order of these returns is the order of urgency: the zone, danger, a fallen mate, items,
  // and last the enemy.
  if (!PlayZone(f).IsInValidSafeArea(here)) return PlayZone(f).ToSafeDirectionNormalized(here);
  const bool survives = f.Config().gameType == GameType::Survival;
  if (Vec2 away = survives ? escape(f, here) : retreat(f, me.player, here, live); away != Vec2()) return away;
  if (const auto mate = fallenMate(f, me, here))
    return distance(*mate, here) < 1 ? Vec2() : wayTo(f, here, *mate) - here;
  // An enemy in sight keeps him from collecting. Otherwise an item has to be nearer than the
  // enemy, which holds for any item if there is no enemy.
  if (!isSighted)
    if (const Target item = nearestItem(f, me.character, me.player, here);
        item.entity && item.distance < enemy.distance)
      return wayTo(f, here, item.position) - here;
  if (!enemy.entity) return {};
  const Vec2 way = wayTo(f, here, enemy.position) - here;
  const bool isNear = isSighted && enemy.distance < NEAR;
  // Odd and even slots turn to opposite sides.
  return isNear ? rotate(way, me.player.slot() % 2 ? fixed::HALF_PI : -fixed::HALF_PI) : way;  // circles the enemy
}

Script playScript(Frame& f, PlayerRef player) {
  const PlayerHolder& me = f.Global().playerHolders[player];
  const Transform2D* transform = f.get<Transform2D>(me.character);
  const LiveData* live = f.get<LiveData>(me.character);
  // Without a living character the script is empty, which stands for no input at all.
  if (!transform || !live || !live->hp) return {};
  const Vec2 here = transform->Position;
  const Target target = nearestEnemy(f, player, here);
  const bool isSighted = target.entity && canHit(f, me.character, here, target);
  const Vec2 way = wayOf(f, me, *live, here, target, isSighted);

  Script script;
  script.move(way);
  // Every four seconds, shifted by 37 ticks for each slot so that not all dash at once: slot 0
  // dashes in frame 240, slot 1 in frame 203.
  if (way != Vec2() && (f.Number + player.slot() * 37) % 240 == 0) script.dash(way);
  if (isSighted) script.shoot(target.position - here);
  if (target.distance < ABILITY_RANGE && f.Number % 30 == 0) script.command = useSomething(f, me.character);
  // Frame 7 of each second is never divisible by 30, so this doesn't overwrite an ability chosen
  // in the line above.
  if (f.Config().gameType == GameType::Survival && f.Number % 60 == 7) script.command = SpawnFriendlyHeroCommand{};
  return script;
}
