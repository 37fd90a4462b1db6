// Game type Survival: bots are heroes that a player has summoned, and stay with him.

#include "simulation/ai/LeafFamilies.h"
#include "simulation/ai/PickTargetHelpers.h"

using namespace PickTargetHelpers;

namespace {
// A summoned bot's team has the number of its summoner's slot.
EntityRef ownerOf(const BotOnField& bot) {
  // A team number beyond the player slots has no summoner. The check keeps the index in range and
  // gives an empty reference.
  return bot.holder.team < MAX_PLAYERS ? bot.f.Global().playerHolders[int(bot.holder.team)].character : EntityRef{};
}

std::optional<Fixed> sqrDistanceToOwner(const BotOnField& bot) {
  // Empty while the owner has no position on the field, which callers must handle.
  const Vec2* owner = bot.positionOf(ownerOf(bot));
  return owner ? std::optional(sqrDistance(*owner, bot.position())) : std::nullopt;
}

// Without an owner the distance counts as 0: this is then false, and SurviveCloseFromOwner is true
// for any limit but 0.
struct SurviveFarFromOwner {
  Fixed limit;
  FIELDS(limit)
  bool Decide(BotOnField& bot) const { return sqrDistanceToOwner(bot).value_or(0) > limit * limit; }
};
struct SurviveCloseFromOwner {
  Fixed limit;
  FIELDS(limit)
  bool Decide(BotOnField& bot) const { return sqrDistanceToOwner(bot).value_or(0) < limit * limit; }
};

struct ReturnToOwner {
  void Update(BotOnField& bot) const {
    PlayerBot& mind = bot.mind;
    mind.targetEntity = ownerOf(bot);
    const Vec2* owner = bot.positionOf(mind.targetEntity);
    if (!owner) {
      // With nobody to return to, the old destination must not count as valid.
      mind.validMainTarget = false;
      return;
    }
    // The path is kept while its end lies within about 1.4 units of the owner, so it isn't
    // computed anew for each small step he takes.
    if (mind.validMainTarget && sqrDistance(mind.mainTargetPosition, *owner) <= 2 && bot.hasPath()) return;
    bot.goTo(*owner);
    ComputePath(bot);
  }
};

// Collects items around the owner. Without any items, the bot strolls around him.
struct KeepCompany {
  static constexpr Fixed NEAR = 9;

  void Update(BotOnField& bot) const {
    // Runs before the check of the timer, so it happens on each update and not just when the bot
    // is due.
    UpdateItemIgnoreTimer(bot);
    if (!bot.isDue()) return;
    // Set before the owner is looked up, so a bot without one waits as well.
    bot.actAgainIn(0.25_fp, 0.75_fp);
    const Vec2* owner = bot.positionOf(ownerOf(bot));
    if (!owner) return;
    PlayerBot& mind = bot.mind;
    // Items are measured from the owner, not from the bot, which keeps it from being lured away.
    if (!HaveValidItemToTake(bot)) mind.targetEntity = PickBestItemToTakeInNear(bot, 1, *owner, NEAR * NEAR);
    bool isNearBy = mind.validMainTarget && sqrDistance(mind.mainTargetPosition, *owner) <= NEAR * NEAR;
    // An item as target takes precedence. Otherwise a new point 3 to 9 units from the owner is
    // drawn, unless the bot is still on its way to one near him.
    bool moved = mind.targetEntity ? ValidateItemPosition(bot)
                                   : !(isNearBy && bot.hasPath()) && PickRandomPointInRing(bot, *owner, 3, NEAR);
    if (moved || !bot.hasPath()) ComputePath(bot);
  }
};
}  // namespace

void addBotOwners(Leaves& leaves) {
  addBotLeaf<SurviveFarFromOwner>(leaves, "SurviveFarFromOwner");
  addBotLeaf<SurviveCloseFromOwner>(leaves, "SurviveCloseFromOwner");
  addBotLeaf<ReturnToOwner>(leaves, "ReturnToOwner");
  addBotLeaf<KeepCompany>(leaves, "KeepCompany");
}
