/*
 * Helps bots to choose items and crates, to check that a target is still worth the way, and to
 * turn it into a path. PickBestItemToTakeInNear compares ratings and distances,
 * HaveValidTargetEntity tests a chosen target again, ValidateItemPosition turns it into a place to
 * stand, and ComputePath fills pathPoints. They hand results on through PlayerBot: validMainTarget
 * must be true before ComputePath, and rawTargetPosition remembers what the last path was made
 * for. Two timers, counted down once per call, switch a bot between careful and careless play and
 * between collecting and ignoring items.
 */
#include "simulation/ai/PickTargetHelpers.h"

#include "simulation/field/CompareHelpers.h"
#include "simulation/field/GameMapData.h"
#include "simulation/field/Layers.h"
#include "simulation/model/AreaComponents.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/WorldComponents.h"

namespace {
constexpr Fixed STEP_UP = Fixed::fromRaw(21844);  // about a third: what lies higher is on another level
constexpr Fixed SAME_CORNER = 0.01_fp;            // the square of a distance of 0.1
constexpr Fixed ARRIVED_WITHIN = 0.0625_fp;       // the square of a distance of 0.25

// Ratings are compared with a caller's pickLimit: 0 marks something of no use at present, -2 is
// lower still, and higher numbers are more urgent.
int RateCommonItem(const Frame& f, const PlayerBot& bot, const PlayerHolder& holder, const TakeableItemData& item) {
  const std::vector<BotPreset>& presets = f.Config().bots;
  // A holder beyond the list has no preset, and its bot then rates both kinds of token at -2.
  const BotPreset* preset = bot.holder < presets.size() ? &presets[bot.holder] : nullptr;
  switch (*item.common()) {
    // Worth 1 until the holder has the scraps that crafting takes, then 0.
    case CommonItemType::Scrap: return holder.scraps < f.Config().GetScrapsToCrafting(f, holder.player);
    case CommonItemType::Coin:
      return !f.Global().modeSpecific.get<PlunderSpecificData>() ? 0 : item.quality > 1 ? 3 : 2;
    case CommonItemType::ScavengeToken: return preset && preset->knowScavangeHunt ? 1 : -2;
    case CommonItemType::HeroToken: return preset && preset->knowHotW ? 1 : -2;
  }
  return 0;
}

int RateGadget(const Frame& f, const PlayerBot& bot, const BotDifficultyDefinition& difficulty, EntityRef character,
               GadgetType gadget) {
  const LiveData* live = f.get<LiveData>(character);
  const auto* manager = f.get<PlayerAbilityManager>(character);
  if (!live || !manager) return -2;
  int strength = live->hp + live->kevlar;
  bool isHeal = gadget == GadgetType::Medkit && live->hp < live->maxHP,
       isArmour = gadget == GadgetType::Kevlar && live->kevlar < live->maxKevlar;
  if (isHeal || isArmour) {
    // Kevlar counts towards strength here. With maxHP 100, hp 30 and kevlar 10, strength is 40: a
    // hpFractToForceHeal of 0.5 gives 3, one of 0.3 gives 2, because 2 * 40 is below 100.
    if (Fixed(strength) < difficulty.hpFractToForceHeal * live->maxHP) return 3;
    if (2 * strength < live->maxHP) return 2;
    // Armour below a quarter is worth fetching even for a healthy bot, unless it is running away.
    if (isArmour && 4 * live->kevlar < live->maxKevlar && bot.runAwayTimer <= 0) return 2;
  }
  int rating = -2;
  // An empty slot makes the gadget worth 1, but the loop goes on, because the same gadget at top
  // quality in a later slot must still bring it down to 0.
  for (const GadgetCommonData& slot : manager->takenGadgets) {
    if (slot.gadgetType == gadget && slot.quality >= f.Config().maxGadgetQuality) return 0;
    if (slot.gadgetType == GadgetType::NOABILITY) rating = 1;
  }
  return rating;
}

bool isOutOfPlay(const BotOnField& bot, Vec2 position, Fixed margin) {
  return !bot.zone().IsInMapCircle(position, margin) || bot.map().IsInsideOffmapPart(position);
}

// Pushes a point out of the walls around it, and back onto the mesh.
void MovePointFarFromColliders(BotOnField& bot, Vec2& point, const NavMesh& mesh) {
  constexpr Fixed ROOM = 0.75_fp;
  // The pushes are summed and applied once after the loop, so each is measured from the original
  // point, whatever the order of the walls.
  Vec2 push;
  for (const Hit2D& hit : bot.f.Physics().overlap(Shape2D::circle(ROOM), point, 0, EngineLayers::MapMask, HIT_STATICS,
                                                  Band::of(bot.vertical))) {
    const StaticCollider& wall = bot.f.Physics().staticAt(hit.staticIndex);
    Vec2 away = point - wall.position;
    if (wall.shape.kind == Shape2D::CIRCLE) {
      Fixed distance = away.length();
      // At the very centre of a round wall there is no direction to take, and dividing by the
      // length would fail, so the point goes up.
      Vec2 direction = distance < 0.01_fp ? Vec2::up() : away / distance;
      // With a wall of radius 2 and the point 2.5 from its centre, the push is 2 + 0.75 - 2.5 =
      // 0.25.
      push += direction * (wall.shape.radius() + ROOM - distance);
      continue;
    }
    Vec2 local = rotate(away, -wall.rotation);
    // In the wall's own axes, x and y tell how far it is to the outside on either side, and the
    // shorter way is taken. For extents of 3 by 1 and a local point (1, -0.5) they are 2.75 and
    // 1.25, so the point moves to y = -1.75.
    Fixed x = wall.shape.extents.x + ROOM - fixed::abs(local.x), y = wall.shape.extents.y + ROOM - fixed::abs(local.y);
    Vec2 out = x < y ? Vec2{local.x < 0 ? -x : x, 0} : Vec2{0, local.y < 0 ? -y : y};
    push += rotate(out, wall.rotation);
  }
  point += push;
  uint64_t regions = bot.f.Global().NavMeshRegions;
  // The push may lead off the mesh. If no mesh is close enough either, the pushed point is kept as
  // it is.
  if (!mesh.contains(point, regions)) point = mesh.closestPoint(point, NavMesh::CORRECTION, regions).value_or(point);
}

// Whether the bot has arrived and the item is free, but the bot isn't taking it. An edge or a gap may lie between them.
bool isOutOfReach(const BotOnField& bot, const TakeableItem& item, Vec2 reachedFrom) {
  // An equal rawTargetPosition shows that the last path was made for this very place, so standing
  // at its end without taking the item means that it can't be reached from there.
  const PlayerBot& mind = bot.mind;
  return item.canTake() && !item.takeingPlayer && mind.validMainTarget && mind.rawTargetPosition == reachedFrom &&
         sqrDistance(mind.mainTargetPosition, bot.position()) < ARRIVED_WITHIN;
}

// The bot gives up its target. If that is an item, all bots at this height ignore it for some seconds.
void giveUpTarget(BotOnField& bot, TakeableItem* item, Vec2 place, Fixed h, int seconds) {
  bot.mind.targetEntity = {};
  bot.mind.validMainTarget = false;
  // A crate has no TakeableItem, so it is dropped without being ignored afterwards.
  if (item) {
    item->ignoreFrame = bot.f.In(seconds);
    item->ignoreY = bot.vertical.Position;
  }
  bot.f.logVerified("#BOT# frame {4}: {5} invalidate path to item (pos {0}, h {1}) for character (pos {2}, h {3})",
                    place, h, bot.position(), bot.vertical.Position, bot.f.Number, bot.character());
}
}  // namespace

int PickTargetHelpers::RateTakeableItem(const Frame& f, const PlayerBot& bot, const TakeableItemData& item,
                                        const PlayerHolder& holder) {
  // An item whose data doesn't match its type falls through to the error and is rated 0.
  if (item.itemType == ItemType::CommonItem && item.common()) return RateCommonItem(f, bot, holder, item);
  if (item.itemType == ItemType::Gadget && item.gadget())
    return RateGadget(f, bot, assetOf<BotDifficulties>(f)[bot.difficulty], holder.character, *item.gadget());
  f.logError("#AI# try rate unknown item type {0}", int(item.itemType));
  return 0;
}

bool PickTargetHelpers::isIgnored(const BotOnField& bot, const TakeableItem& item) {
  // The heights must be exactly equal, so a bot on another level may still try the item. The frame
  // stored in ignoreFrame is itself included.
  return item.ignoreFrame >= bot.f.Number && item.ignoreY == bot.vertical.Position;
}

std::optional<PickTargetHelpers::Entry> PickTargetHelpers::CheckForEntryPoint(const BotOnField& bot, Vec2 place,
                                                                              Fixed h) {
  std::optional<Entry> best;
  if (const NavMeshArea* area = bot.map().GetNavmeshArea(place, h))
    for (Vec2 point : area->enterPoints) {
      // Adds two straight lines, from the bot to the entrance and from there to the item; walls on
      // the way aren't considered.
      Fixed detour = distance(point, place) + distance(point, bot.position());
      if (!best || detour < best->detour) best = Entry{point, detour};
    }
  return best;
}

EntityRef PickTargetHelpers::PickBestItemToTakeInNear(BotOnField& bot, int pickLimit, Vec2 center, Fixed radiusSqr) {
  Frame& f = bot.f;
  // A mounted bot takes items through its mount, so that is the entity to compare with
  // takeingPlayer.
  EntityRef taker = bot.hero.mount ? bot.hero.mount : bot.character(), best;
  // Starting at pickLimit and radiusSqr, an item rated exactly pickLimit must also be closer to
  // the bot than the radius, while a better rated one need not be.
  int bestRating = pickLimit;
  Fixed bestDistance = radiusSqr, radius = fixed::sqrt(radiusSqr);
  for (auto [entity, item, data, place] : f.each<TakeableItem, TakeableItemData, Transform2D>()) {
    if (!item.canTake() || isIgnored(bot, item)) continue;
    if (item.takeingPlayer && item.takeingPlayer != taker) continue;
    if (!CompareHelpers::IsValidItemForMe(f, entity, item, bot.holder.player)) continue;
    int rating = RateTakeableItem(f, bot.mind, data, bot.holder);
    if (rating < pickLimit) continue;
    const TransformVertical* vertical = f.get<TransformVertical>(entity);
    Fixed h = vertical ? vertical->Position : 0;
    if (isOutOfPlay(bot, place.Position, 1) || IsPointInPoisonCloud(f, bot.holder.player, place.Position, h)) continue;
    // An item that this bot is already taking wins at once, whatever else lies around, but only
    // after the tests above.
    if (item.takeingPlayer == taker) return entity;
    if (rating < bestRating || distance(place.Position, center) > radius) continue;
    // The radius was measured from center, whereas items compete by their squared distance from
    // the bot. From here on, this variable hides the function of the same name.
    Fixed distance = sqrDistance(place.Position, bot.position());
    // A higher rating wins at any distance; with equal ratings the nearer item wins. If the best
    // has rating 2 at 50, rating 3 at 300 replaces it, but rating 2 at 60 doesn't.
    if (distance >= bestDistance && rating <= bestRating) continue;
    // The item lies on a higher level, so it counts only if there is an entrance, and with the
    // length of the detour. The detour is squared to match the other distances and must then pass
    // the same comparison again.
    if (h > bot.map().GetHeightForPosition(place.Position, bot.vertical.Position, 0) + STEP_UP) {
      std::optional<Entry> entry = CheckForEntryPoint(bot, place.Position, h);
      if (!entry) continue;
      distance = entry->detour * entry->detour;
      if (distance >= bestDistance && rating <= bestRating) continue;
    }
    best = entity;
    bestRating = rating;
    bestDistance = distance;
  }
  return best;
}

bool PickTargetHelpers::HaveValidTargetEntity(BotOnField& bot) {
  Frame& f = bot.f;
  EntityRef target = bot.mind.targetEntity;
  if (!f.exists(target)) return false;
  if (f.has<TakeableItem>(target)) return HaveValidItemToTake(bot);
  if (!f.has<BonusCrate>(target) && !f.has<SmallCrate>(target) && !f.has<Treasure>(target)) return false;
  const LiveData* live = f.get<LiveData>(target);
  const Vec2* place = bot.positionOf(target);
  // 484 is the square of 22, so a crate or treasure farther away than that is no longer a valid
  // target.
  return live && live->hp && place && sqrDistance(*place, bot.position()) < 484;
}

bool PickTargetHelpers::HaveValidItemToTake(BotOnField& bot) {
  Frame& f = bot.f;
  EntityRef target = bot.mind.targetEntity;
  const TakeableItem* item = f.get<TakeableItem>(target);
  const Vec2* place = bot.positionOf(target);
  if (!item || !place) return false;
  const Collider2D* collider = f.get<Collider2D>(target);
  // An item in flight can't be taken yet but remains a valid target, recognized by the layer of
  // its collider.
  if (!item->canTake() && (!collider || collider->layer != Layers::FLYING_ITEM)) return false;
  if (item->takeingPlayer && item->takeingPlayer != bot.character() &&
      (!bot.hero.mount || item->takeingPlayer != bot.hero.mount))
    return false;
  if (isOutOfPlay(bot, *place, 0.1_fp)) {
    // Only an item out of play is dropped here. After the other failures the target stays set, and
    // the caller has to act on the result.
    bot.mind.targetEntity = {};
    bot.mind.validMainTarget = false;
    return false;
  }
  const TransformVertical* vertical = f.get<TransformVertical>(target);
  return !IsPointInPoisonCloud(f, bot.holder.player, *place, vertical ? vertical->Position : 0);
}

bool PickTargetHelpers::CheckCrateTDMInterestRate(BotOnField& bot, EntityRef crate) {
  int takers = 0;
  for (auto [entity, character, live] : bot.f.each<PlayerCharacter, LiveData>()) {
    if (bot.isEnemy(live.myOwner) || !live.myOwner.valid()) continue;
    const PlayerBot* other = bot.f.get<PlayerBot>(bot.f.Global().playerHolders[live.myOwner].bot);
    // The count rises only for friendly bots that aim at this crate, and the third one ends the
    // search. The asking bot isn't left out.
    if (other && other->targetEntity == crate && ++takers >= 3) return false;
  }
  return true;
}

bool PickTargetHelpers::IsPointInPoisonCloud(Frame& f, PlayerRef player, Vec2 point, Fixed h) {
  // Looks at a thin band just above h, so a cloud on another level doesn't matter. A cloud counts
  // only if its owner is an enemy whom the player could shoot.
  for (const Hit2D& hit : f.Physics().overlap(Shape2D::circle(0.5_fp), point, 0, EngineLayers::of(Layers::DAMAGE_AREA),
                                              HIT_MOVING | HIT_TRIGGERS, {h, h + 0.2_fp})) {
    const DamageArea* area = f.get<DamageArea>(hit.entity);
    if (area && CompareHelpers::IsShootableEnemy(f, player, area->owner)) return true;
  }
  return false;
}

// The result tells whether the target now differs from the one that the last path was made for. It
// doesn't tell whether the target is valid; validMainTarget does.
bool PickTargetHelpers::ValidateItemPosition(BotOnField& bot) {
  Frame& f = bot.f;
  PlayerBot& mind = bot.mind;
  EntityRef target = mind.targetEntity;
  const Vec2* found = bot.positionOf(target);
  if (!found) return false;
  Vec2 place = *found;
  const GameMapData& map = bot.map();
  TakeableItem* item = f.get<TakeableItem>(target);
  const TransformVertical* vertical = f.get<TransformVertical>(target);
  Fixed ground = map.GetHeightForPosition(place, bot.vertical.Position, 0), h = vertical ? vertical->Position : ground;
  // An item that hasn't landed is judged by the ground beneath it, not by its height in the air.
  if (item && !item->has(TakeableItem::LANDED)) h = map.GetHeightForPosition(place, h, 0);
  // For an item at a platform's very edge, the nearest place to stand would be on the ground below: the bot takes it
  // from farther in.
  const NavMeshArea* platform = map.GetNavmeshArea(place, h);
  const Vec2 reachedFrom = platform ? platform->awayFromEdge(place, 0.75_fp) : place;

  if (fixed::abs(h - ground) > STEP_UP) {
    if (ground >= h) {
      // The item lies below the ground at the bot's level, so the bot goes to the edge of its mesh
      // on the way there.
      mind.mainTargetPosition = map.GetPointOnEdgeOfNavmesh(bot.position(), bot.vertical.Position, place);
    } else if (std::optional<Entry> entry = CheckForEntryPoint(bot, place, h)) {
      mind.mainTargetPosition = entry->point;
    } else {
      // No entrance is known, so the item is ignored for 2 seconds. One that the bot stood next to
      // in vain is ignored for 10.
      giveUpTarget(bot, item, place, h, 2);
      return mind.mainTargetPosition != mind.rawTargetPosition;
    }
  } else if (item && isOutOfReach(bot, *item, reachedFrom)) {
    giveUpTarget(bot, item, place, h, 10);
    return false;
  } else if (bool big = f.has<BonusCrate>(target); big || f.has<SmallCrate>(target)) {
    // On foot, the bot stops 2 or 3 units short of the crate. From higher ground, or in a car, it goes right up to it.
    bool isAboveIt = bot.vertical.Position > h + STEP_UP;
    Fixed shortOf = isAboveIt ? Fixed(0) : bot.hero.mount ? 0.1_fp : Fixed(big ? 3 : 2);
    // From 10 units away on foot, a small crate gives a target 8 units ahead. A bot that is
    // already closer than shortOf gets a point behind itself.
    mind.mainTargetPosition = place - (place - bot.position()).normalized() * shortOf;
    LimitTargetToDistance(bot);
  } else if (f.has<Treasure>(target)) {
    // The bot stops 5 units from the treasure, on the side from which it comes.
    mind.mainTargetPosition = place + (bot.position() - place).normalized() * 5;
    LimitTargetToDistance(bot);
  } else {
    mind.mainTargetPosition = reachedFrom;
  }
  mind.validMainTarget = true;
  return mind.mainTargetPosition != mind.rawTargetPosition;
}

// Only tests whether the giant mesh comes within 5 units of the target; the bot's own target stays
// as it is. A target without a position counts as unreachable.
bool PickTargetHelpers::ValidateItemPositionForGiantMesh(BotOnField& bot) {
  const Vec2* place = bot.positionOf(bot.mind.targetEntity);
  if (place && bot.map().GetGiantNavmesh(bot.f).closestPoint(*place, 5, bot.f.Global().NavMeshRegions)) return true;
  bot.f.logVerified("#BOT# player {0}, the item is not reachable in giant navmesh with position {1} ",
                    bot.holder.player, place ? *place : Vec2{});
  return false;
}

bool PickTargetHelpers::PickRandomPointInRing(BotOnField& bot, Vec2 center, Fixed low, Fixed high) {
  // After seven misses the result is false and the bot's target remains unchanged.
  for (int attempt = 0; attempt < 7; attempt++) {
    Fixed angle = bot.rng.nextFixed(0, fixed::TWO_PI);
    Vec2 point = center + rotate(Vec2::up(), angle) * bot.rng.nextFixed(low, high);
    if (!bot.zone().IsInMapCircle(point, 0) || bot.map().IsInsideOffmapPart(point)) continue;
    bot.goTo(point);
    return true;
  }
  return false;
}

void PickTargetHelpers::LimitTargetToDistance(BotOnField& bot) {
  constexpr Fixed FARTHEST = 20;
  Vec2& target = bot.mind.mainTargetPosition;
  // Keeps the real target before it is shortened: one 50 units away becomes a point 20 units along
  // the same line.
  bot.mind.nonLimitedTarget = target;
  Vec2 way = target - bot.position();
  if (way.sqrLength() > FARTHEST * FARTHEST) target = bot.position() + way.normalized() * FARTHEST;
}

// Replaces the bot's path with one to mainTargetPosition. If from is given, the path starts there
// instead of at the bot.
void PickTargetHelpers::ComputePath(BotOnField& bot, bool vehiclePath, const Transform2D* from) {
  Frame& f = bot.f;
  PlayerBot& mind = bot.mind;
  if (!mind.validMainTarget)
    return f.logVerified("#BOT-PATH# try compute path to non valid target for {0} ({1})", bot.holder.player,
                         bot.character());

  const GameMapData& map = bot.map();
  const Vec2 position = from ? from->Position : bot.position();
  const NavMesh& mesh = vehiclePath ? map.GetGiantNavmesh(f) : map.GetNavmesh(f, position, bot.vertical.Position);
  const uint64_t regions = f.Global().NavMeshRegions;
  // Records the wish before it is moved onto the mesh, because mainTargetPosition later becomes
  // the path's end and the two are compared to see whether the aim has changed.
  Vec2 target = mind.rawTargetPosition = mind.mainTargetPosition;
  if (!mesh.contains(target, regions)) {
    std::optional<Vec2> onMesh = mesh.closestPoint(target, 5, regions);
    // On the main mesh, a target with no mesh within 5 units is unreachable and is given up. On
    // another mesh the bot goes to the edge nearest its aim instead.
    if (!onMesh && &mesh == &map.GetMainNavmesh(f)) {
      mind.validMainTarget = false;
      mind.targetEntity = {};
      return f.logVerified("#BOT-PATH# {1} can not find path target position on the main navmesh for {0}", target,
                           bot.holder.player);
    }
    target = onMesh ? *onMesh : map.GetPointOnEdgeOfNavmesh(position, bot.vertical.Position, target);
  }
  Vec2 start = mind.rawStartPosition = position;
  if (!mesh.contains(start, regions)) {
    // A start beside the mesh moves onto it if it is within 5 units; otherwise the point is first
    // pushed out of the walls.
    if (std::optional<Vec2> onMesh = mesh.closestPoint(start, 5, regions)) start = *onMesh;
    else MovePointFarFromColliders(bot, start, mesh);
  }
  // The old path is cleared before the search, so a failed search leaves no path rather than an
  // outdated one.
  mind.usedPathPoints = 0;
  mind.pathIndex = PlayerBot::NO_PATH;
  mind.computeFromPosition = start;

  std::vector<Vec2> corners;
  PathResult result = mesh.findPath(start, target, regions, corners);
  if (corners.empty())
    return f.logVerified("#BOT-PATH# {0} failed find path from {1} to {2} because {3}", mind.targetEntity, start,
                         target, std::string(text(result)));
  mind.mainTargetPosition = corners.back();
  // Starting from the position itself drops a first corner where the bot already stands. From (0,
  // 0), the corners (0.05, 0), (4, 0), (4, 0.05), (4, 6) leave (4, 0) and (4, 6).
  Vec2 kept = position;
  for (Vec2 corner : corners) {
    // A long path is cut off when pathPoints is full, although mainTargetPosition is already its
    // true end.
    if (size_t(mind.usedPathPoints) == mind.pathPoints.size()) break;
    if (sqrDistance(corner, kept) > SAME_CORNER) kept = mind.pathPoints[size_t(mind.usedPathPoints++)] = corner;
  }
  // If no corner was kept, pathIndex stays NO_PATH.
  if (mind.usedPathPoints) mind.pathIndex = 0;
}

// Above 0, lamaTimer tells for how many frames the bot still plays carelessly. Below 0, the bot plays well for another
// `lamaTimer - ACTIVE` frames.
void PickTargetHelpers::UpdateLamaTimer(BotOnField& bot) {
  // Lies just above the lowest int16_t value, -32768, so the countdown can pass it by one without
  // overflow.
  constexpr int ACTIVE = -32758;
  int before = bot.mind.lamaTimer, now = before - 1;
  auto frames = [&bot](Fixed median) {
    // A median of 10 seconds at 60 updates gives 300 to 900 frames. The cap fits int16_t and keeps
    // ACTIVE + 32700 = -58 below 0, so a spell of good play can't turn into a careless one.
    return std::min((median * bot.f.updateRate() * (0.5_fp + bot.rng.nextFraction())).floor(), 32700);
  };
  // When good play runs out, chance decides what comes next, but a careless spell is always
  // followed by a good one.
  if (now < ACTIVE)
    now = bot.rng.nextInt(0, 100) < bot.difficulty.lamaProbability
              ? frames(bot.difficulty.lamaDurationMedian)
              : frames(bot.difficulty.notLamaDurationMedian) + ACTIVE;
  else if (before >= 1 && now <= 0) now = frames(bot.difficulty.notLamaDurationMedian) + ACTIVE;
  bot.mind.lamaTimer = int16_t(now);
}

// itemPickTimer above 0: the seconds for which the bot ignores items. Below 0 it collects them.
void PickTargetHelpers::UpdateItemIgnoreTimer(BotOnField& bot) {
  // Only timer is a reference; before is a copy and keeps the old value, which is needed to notice
  // the step across 0.
  Fixed &timer = bot.mind.itemPickTimer, before = timer;
  bool isPlunder = bot.f.Global().modeSpecific.get<PlunderSpecificData>();
  timer -= bot.f.DeltaTime();
  // With a collecting median of 10, crossing 0 takes off another 5 to 15 seconds, so collecting
  // lasts 5 to 15 seconds until -20. In plunder it starts at about 0 and lasts the full 20, and
  // the ignoring after it is shorter, at most 0.6 of its median instead of 1.5.
  if (timer < -2 * bot.difficulty.itemCollectingDurationMedian)
    timer = bot.difficulty.itemIgnoringDurationMedian * (0.5_fp + bot.rng.nextFixed(0, isPlunder ? 0.1_fp : Fixed(1)));
  else if (!isPlunder && before > 0 && timer <= 0)
    timer -= bot.difficulty.itemCollectingDurationMedian * (0.5_fp + bot.rng.nextFraction());
}
