/*
 * Finds a bot something to walk to: an item, crate or treasure that lies about, an item crafted
 * from scraps, or else a point to roam to. The first two put their find into `targetEntity`, while
 * roaming sets a goal position and can draw the bot towards its team. Each search reports whether
 * it found something and leaves the old `targetEntity` alone if not, so they can be tried one
 * after another. Distances are compared as squares throughout.
 */
#include "simulation/ai/ItemSearch.h"

#include "simulation/ai/PickTargetHelpers.h"
#include "simulation/combat/ItemSpawning.h"
#include "simulation/field/CompareHelpers.h"
#include "simulation/field/GameMapData.h"
#include "simulation/model/WorldComponents.h"

using namespace PickTargetHelpers;

namespace {
constexpr Fixed FARTHEST_CRATE = 484;  // squared, of crates and treasures

bool isInPlay(const BotOnField& bot, Vec2 place) {
  return bot.zone().IsInMapCircle(place, 1) && !bot.map().IsInsideOffmapPart(place);
}

// Considers only the first crate from the sky, even if another one is nearer. `approach` becomes a place beside the
// crate where the bot can stand.
EntityRef findBigCrate(BotOnField& bot, Vec2& approach) {
  Frame& f = bot.f;
  for (auto [entity, crate, live, collider, transform, vertical] :
       f.each<BonusCrate, LiveData, Collider2D, Transform2D, TransformVertical>()) {
    // The ground under the crate is compared with the crate's own height below: one that is a full
    // crate height or more off it, for example still falling, is left alone.
    Fixed ground = bot.map().GetHeightForPosition(transform.Position, bot.vertical.Position, 0);
    // The limit is compared with a squared distance, so a value of 100 means 10 away.
    if (!live.hp || sqrDistance(transform.Position, bot.position()) >= bot.difficulty.checkCrateDistanceSqrt) return {};
    if (fixed::abs(ground - vertical.Position) >= vertical.Height) return {};
    // Three steps from the crate towards the bot: for a crate at (10, 0) and a bot at (0, 0) this
    // is (7, 0). It is set before the last test, so it means something only if a crate is
    // returned.
    approach = transform.Position + (bot.position() - transform.Position).normalized() * 3;
    bool isSafe = !IsPointInPoisonCloud(f, bot.holder.player, approach, vertical.Position) && isInPlay(bot, approach);
    return isSafe ? entity : EntityRef{};
  }
  return {};
}

// `best` goes in as the squared limit and comes out as the distance of the find, or unchanged if
// there is none. A second search with the same variable therefore finds only what is nearer still.
template <class Kind> EntityRef nearest(BotOnField& bot, bool mindsPoison, Fixed& best) {
  EntityRef result;
  for (auto [entity, kind, live, transform, vertical] : bot.f.each<Kind, LiveData, Transform2D, TransformVertical>()) {
    Fixed away = sqrDistance(transform.Position, bot.position());
    if (!live.hp || away >= best || !isInPlay(bot, transform.Position)) continue;
    if (mindsPoison && IsPointInPoisonCloud(bot.f, bot.holder.player, transform.Position, vertical.Position)) continue;
    result = entity;
    best = away;
  }
  return result;
}
}  // namespace

// `within` is squared and shrinks to the distance of the crate found.
EntityRef ItemSearch::nearestSmallCrate(BotOnField& bot, Fixed& within) {
  return nearest<SmallCrate>(bot, true, within);
}

// An ordinary item wins over crates and treasures, and the big crate comes last. The distances of
// the crates found limit how far the bot looks for items, so that it doesn't pass a crate to fetch
// something much farther off.
bool ItemSearch::findTarget(BotOnField& bot, const Range& range) {
  Vec2 approach;
  EntityRef bigCrate = findBigCrate(bot, approach), other;
  int pickLimit = 2;
  // Crates and treasures may be somewhat farther away than items: a `sqrRadius` of 100 gives 150,
  // and one of 400 gives 484 because of the cap.
  Fixed radius = range.sqrRadius, best = fixed::min(FARTHEST_CRATE, range.sqrRadius * 3 / 2);
  if (bigCrate) {
    Fixed away = sqrDistance(approach, bot.position());
    // With the big crate's approach 10 away, items count up to a squared distance of 120, about
    // 11, while small crates and treasures must be nearer than 10.
    radius = fixed::min(radius, away * 1.2_fp);
    best = fixed::min(best, away);
  } else {
    // Becomes 1 for a choosy bot whose draw exceeds its collector probability, else 0. A bot that
    // isn't choosy draws no number.
    pickLimit = range.isChoosy && bot.rng.nextInt(0, 100) > bot.mind.collectorProbability;
  }
  if (EntityRef crate = nearestSmallCrate(bot, best)) {
    other = crate;
    pickLimit = 2;
    // May also widen the radius: with a `sqrRadius` of 100 and a crate at 140, items up to 140 are
    // considered.
    radius = best;
  }
  // `best` is now the small crate's distance, so a treasure replaces the crate only if it is
  // nearer. Poison doesn't put the bot off here.
  if (EntityRef treasure = nearest<Treasure>(bot, false, best)) {
    other = treasure;
    pickLimit = 2;
    radius = best;
  }
  EntityRef chosen = PickBestItemToTakeInNear(bot, pickLimit, bot.position(), radius);
  if (!chosen) chosen = other;
  // A bot that hunts in a team goes for the big crate only if the interest check agrees.
  if (!chosen && bigCrate && (!bot.isHuntingInTeam() || CheckCrateTDMInterestRate(bot, bigCrate))) chosen = bigCrate;
  if (!chosen) return false;
  bot.mind.targetEntity = chosen;
  return true;
}

// Crafts only with enough scraps, after the frame from which crafting is allowed, and with a free
// gadget slot. If nothing is made, the old target stays.
bool ItemSearch::craftTarget(BotOnField& bot) {
  Frame& f = bot.f;
  if (bot.holder.scraps < f.Config().GetScrapsToCrafting(f, bot.holder.player) ||
      f.Number < bot.holder.allowCrafingFrame || !bot.hasFreeGadgetSlot())
    return false;
  EntityRef made = ItemSpawning::CraftItem(f, bot.holder, bot.transform, bot.vertical, bot.rng, bot.live);
  if (made) bot.mind.targetEntity = made;
  return bool(made);
}

// Once the bot is within 9 of its goal this is false, so it gets its next point before it arrives
// and doesn't stop in between. A goal outside the next safe area is dropped as well.
bool ItemSearch::isOnItsWay(const BotOnField& bot) {
  Vec2 target = bot.mind.mainTargetPosition;
  return bot.mind.validMainTarget && bot.zone().IsInNextSafeArea(target) && sqrDistance(target, bot.position()) > 81;
}

// False has two meanings: the bot is still on its way, or no point without poison was found.
bool ItemSearch::findRoamingPoint(BotOnField& bot, bool withTeam) {
  return !isOnItsWay(bot) && goToNewRoamingPoint(bot, withTeam);
}

bool ItemSearch::goToNewRoamingPoint(BotOnField& bot, bool withTeam) {
  for (int attempt = 0; attempt < 3; attempt++) {
    Vec2 point = bot.zone().GetRandomPointInNextPlayArea(0, bot.rng);
    // The team's center replaces the random point if it is more than 10 away, as 100 is squared. A
    // vector of almost zero length means that there is no center to go to.
    if (withTeam && bot.isHuntingInTeam())
      if (Vec2 center = FlockingBehaviour::TeamCenterOfMass(bot.f, bot.position(), bot.live.myOwner, 100);
          center.sqrLength() > 0.01_fp)
        point = center;
    // If all three tries end in poison, the bot is left without a valid goal.
    if (isPoisoned(bot, point)) {
      bot.mind.validMainTarget = false;
      continue;
    }
    bot.goTo(point);
    LimitTargetToDistance(bot);
    return true;
  }
  return false;
}

// Nearer teammates weigh more, by 1 / (squared distance + 1): from x = 0, mates at 2 and 3 weigh
// 0.2 and 0.1, and the center is 0.7 / 0.3, about 2.3. Mates within 1 are left out. The result is
// zero if nobody counts or if the center is already within `maxDistFromTeam`, which is squared
// despite its name.
Vec2 FlockingBehaviour::TeamCenterOfMass(Frame& f, Vec2 position, PlayerRef owner, int maxDistFromTeam) {
  Vec2 sum;
  Fixed weights;
  for (auto [entity, character, transform, live, aim] : f.each<PlayerCharacter, Transform2D, LiveData, AimData>()) {
    if (live.myOwner == owner || CompareHelpers::IsShootableEnemy(f, owner, live.myOwner)) continue;
    Fixed away = sqrDistance(transform.Position, position);
    if (away <= 1) continue;
    Fixed weight = Fixed(1) / (away + 1);
    sum += transform.Position * weight;
    weights += weight;
  }
  if (weights <= 0) return {};
  Vec2 center = sum / weights;
  return sqrDistance(center, position) > maxDistFromTeam ? center : Vec2{};
}
