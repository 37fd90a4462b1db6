// How bots behave in modes with capture circles: a bot holds the nearest circle and collects the items in it.

#include "simulation/ai/LeafFamilies.h"
#include "simulation/ai/PickTargetHelpers.h"
#include "simulation/field/GameMapData.h"

using namespace PickTargetHelpers;

namespace {
// 18 * 18: it is compared with sqrDistance(), which saves a square root for each item.
constexpr Fixed ITEM_RADIUS = 324;  // squared

bool isInside(const Circle& circle, Vec2 point, Fixed h) {
  return circle.IsInside(sqrDistance(circle.center, point), h);
}

// Picks a random goal in the circle, and drops the target entity, as the bot now walks to a place.
// The arm ends 1 short of the radius, to keep the goal off the rim.
void SetRandomPositionInside(BotOnField& bot, const Circle& circle) {
  PlayerBot& mind = bot.mind;
  mind.targetEntity = {};
  Fixed angle = bot.rng.nextFixed(0, fixed::TWO_PI), arm = bot.rng.nextFixed(0, circle.radius - 1);
  Vec2 place = circle.center + rotate(Vec2::up(), angle) * arm;
  // The ground at the circle's centre, seen from the bot's height, tells whether the circle lies
  // below, around or above that ground. Only when it lies around it can the random place be used
  // as it is.
  Fixed ground = bot.map().GetHeightForPosition(circle.center, bot.vertical.Position, 0);
  mind.validMainTarget = true;
  if (circle.hTop < ground) {
    place = bot.map().GetPointOnEdgeOfNavmesh(bot.position(), bot.vertical.Position, place);
  } else if (ground < circle.hDown) {
    // A circle above the ground can only be reached through an entry point, so the bot heads for
    // that first. Without one, the target is marked invalid, and approach() draws another place on
    // its next turn.
    std::optional<Entry> entry = CheckForEntryPoint(bot, place, circle.hDown + 0.5_fp);
    if (entry) place = entry->point;
    mind.validMainTarget = entry.has_value();
  }
  mind.mainTargetPosition = place;
}

// A negative rating means "leave it". Scraps rate 1 until there are enough for crafting, then 0.
// Items outside the circle get -2, except a useful Medkit or Kevlar while the bot's strength is
// not above aggresiveLiveLimit.
int RateItemInCircle(const BotOnField& bot, const Circle& circle, Vec2 place, Fixed h, const TakeableItemData& item) {
  if (item.itemType == ItemType::Unknown) return -2;
  int rating = item.common() ? bot.holder.scraps < bot.f.Config().GetScrapsToCrafting(bot.f, bot.holder.player)
                             : RateTakeableItem(bot.f, bot.mind, item, bot.holder);
  bool heals = item.gadget() && (*item.gadget() == GadgetType::Medkit || *item.gadget() == GadgetType::Kevlar);
  if (rating < 0 || (heals && rating > 0 && !bot.isStrongerThan(bot.difficulty.aggresiveLiveLimit))) return rating;
  return isInside(circle, place, h) ? rating : -2;
}

EntityRef CheckItemsIncircle(BotOnField& bot, const Circle& circle) {
  EntityRef best;
  // Starting at 1 leaves out items rated 0 or less.
  int bestRating = 1;
  Fixed bestDistance = ITEM_RADIUS;
  for (auto [entity, item, data, transform, vertical] :
       bot.f.each<TakeableItem, TakeableItemData, Transform2D, TransformVertical>()) {
    if (!item.canTake() || isIgnored(bot, item)) continue;
    int rating = RateItemInCircle(bot, circle, transform.Position, vertical.Position, data);
    if (rating < bestRating) continue;
    // The bot is already taking this item, so the search ends here rather than break that off.
    if (item.takeingPlayer == bot.character()) return entity;
    Fixed away = sqrDistance(transform.Position, bot.position());
    // An item of equal rating must be nearer than the best so far, while a better one may also be
    // farther away, up to ITEM_RADIUS. With the best rated 1 at squared distance 100, an item at
    // 225 wins if rated 2, but not if rated 1.
    if (item.takeingPlayer || (away >= bestDistance && (rating <= bestRating || away > ITEM_RADIUS))) continue;
    if (bot.map().GetHeightForPosition(transform.Position, bot.vertical.Position, 0) + Fixed::ratio(1, 3) <
        vertical.Position) {
      std::optional<Entry> entry = CheckForEntryPoint(bot, transform.Position, vertical.Position);
      if (!entry) continue;
      // For an item lying above the ground, the way through the entry point counts instead of the
      // straight line. It is squared to compare with bestDistance.
      away = entry->detour * entry->detour;
      if (away >= bestDistance && rating <= bestRating) continue;
    }
    best = entity;
    bestRating = rating;
    bestDistance = away;
  }
  return best;
}

struct AggresiveRoutine {
  void Update(BotOnField& bot) const {
    if (!bot.isDue()) return;
    const Circle* circle = nearestPlace(bot);
    if (!circle) {
      bot.mind.botReactionTimer = 1;
      return;
    }
    bool moved = isInside(*circle, bot.position(), bot.vertical.Position) ? hold(bot, *circle) : approach(bot, *circle);
    // A path is computed only when the goal has changed or the old path is used up. So hold() and
    // approach() must return true whenever they set a new goal.
    if (moved || !bot.hasPath()) ComputePath(bot);
    bot.actAgainIn(0.25_fp, 1);
  }

 private:
  static const Circle* nearestPlace(const BotOnField& bot) {
    const Circle* nearest = nullptr;
    for (const Circle& place : bot.map().dominancePlaces)
      if (!nearest || sqrDistance(place.center, bot.position()) < sqrDistance(nearest->center, bot.position()))
        nearest = &place;
    return nearest;
  }

  // Without an item to fetch, a new random place is drawn on every turn, which keeps the bot
  // moving inside the circle.
  static bool hold(BotOnField& bot, const Circle& circle) {
    EntityRef item = CheckItemsIncircle(bot, circle), before = bot.mind.targetEntity;
    if (item) {
      bot.mind.targetEntity = item;
      ValidateItemPosition(bot);
    } else if (!HaveValidTargetEntity(bot)) {
      bot.mind.targetEntity = {};
    }
    if (bot.mind.targetEntity) return bot.mind.targetEntity != before;
    SetRandomPositionInside(bot, circle);
    return true;
  }

  // On the way to the circle, the bot keeps or picks up an item target. It heads for a random
  // place in the circle only when no valid goal is left.
  static bool approach(BotOnField& bot, const Circle& circle) {
    PlayerBot& mind = bot.mind;
    bool moved = false, hasItem = false;
    if (!bot.f.exists(mind.targetEntity)) {
      mind.targetEntity = PickBestItemToTakeInNear(bot, 1, bot.position(), ITEM_RADIUS);
      if (mind.targetEntity) ValidateItemPosition(bot);
      moved = hasItem = bool(mind.targetEntity);
    } else if (const TakeableItem* item = bot.f.get<TakeableItem>(mind.targetEntity)) {
      const TakeableItemData* data = bot.f.get<TakeableItemData>(mind.targetEntity);
      bool isTaken = item->takeingPlayer && item->takeingPlayer != bot.character();
      if (isTaken || !data || RateTakeableItem(bot.f, mind, *data, bot.holder) < 0) mind.targetEntity = {};
      else moved = ValidateItemPosition(bot);
      hasItem = bool(mind.targetEntity);
    }
    // With no item, an earlier goal still counts if it lies in this circle, so the bot doesn't
    // turn to a new place each time.
    if (mind.validMainTarget && !hasItem)
      mind.validMainTarget = isInside(circle, mind.mainTargetPosition,
                                      bot.map().GetHeightForPosition(circle.center, bot.vertical.Position, 0));
    if (mind.validMainTarget) return moved;
    SetRandomPositionInside(bot, circle);
    return true;
  }
};
}  // namespace

void addDominanceRoutine(Leaves& leaves) { addBotLeaf<AggresiveRoutine>(leaves, "AggresiveRoutine"); }
