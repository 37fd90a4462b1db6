#pragma once
// What bots want, where they stand to get it, and how they get there.
//
// A bot's target is a thing (targetEntity) and a point to stand at (mainTargetPosition). Raised parts of the map have
// enter points, and bots reach the things up there by way of these.

#include "simulation/ai/Bot.h"

class NavMesh;
struct TakeableItem;
struct TakeableItemData;

namespace PickTargetHelpers {
// How much the bot wants an item, from 3 (most) to 0 (least). Negative: the bot never goes for the item.
int RateTakeableItem(const Frame& f, const PlayerBot& bot, const TakeableItemData& item, const PlayerHolder& holder);

// The best item around a point that rates at least `pickLimit`.
EntityRef PickBestItemToTakeInNear(BotOnField& bot, int pickLimit, Vec2 center, Fixed radiusSqr);
// Whether the bot ignores the item, because a bot at the same height failed to reach it some seconds ago. From another
// height, such as that of a bridge, the item may be within reach.
bool isIgnored(const BotOnField& bot, const TakeableItem& item);

// Whether the bot can still collect its targetEntity: an item, a crate or a treasure.
bool HaveValidTargetEntity(BotOnField& bot);
bool HaveValidItemToTake(BotOnField& bot);                         // the same, but only for items
bool CheckCrateTDMInterestRate(BotOnField& bot, EntityRef crate);  // false when enough friends are after it

bool IsPointInPoisonCloud(Frame& f, PlayerRef player, Vec2 point, Fixed h);
inline bool isPoisoned(BotOnField& bot, Vec2 point) {
  return IsPointInPoisonCloud(bot.f, bot.holder.player, point, bot.vertical.Position);
}

// Where a bot enters a raised part of the map on its shortest way to a place there.
struct Entry {
  Vec2 point;
  Fixed detour;  // length of the whole way: from the bot to `point`, and on to the place
};
std::optional<Entry> CheckForEntryPoint(const BotOnField& bot, Vec2 place, Fixed h);

// Sets mainTargetPosition to where the bot must stand to get its targetEntity. True if the bot needs a new path.
bool ValidateItemPosition(BotOnField& bot);
bool ValidateItemPositionForGiantMesh(BotOnField& bot);  // whether a car can get near targetEntity
void LimitTargetToDistance(BotOnField& bot);
// The bot goes to a random place between `low` and `high` from the center. False if 7 tries found none inside the zone.
bool PickRandomPointInRing(BotOnField& bot, Vec2 center, Fixed low, Fixed high);

// Finds the path to mainTargetPosition; `from` replaces the character's own place.
void ComputePath(BotOnField& bot, bool vehiclePath = false, const Transform2D* from = nullptr);
inline void ComputePathIfEnded(BotOnField& bot) {
  if (!bot.hasPath()) ComputePath(bot);
}

// Run the timers of a bot's phases. In some phases it fights lazily ("lama"), in others with zeal; in some it collects
// items, in others it ignores them.
void UpdateLamaTimer(BotOnField& bot);
void UpdateItemIgnoreTimer(BotOnField& bot);
}  // namespace PickTargetHelpers
