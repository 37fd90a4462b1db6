// Survival: bots are heroes that somebody summoned, and stay with him.

#include "simulation/ai/LeafFamilies.h"
#include "simulation/ai/PickTargetHelpers.h"

using namespace PickTargetHelpers;

namespace {
// The summoner's slot is the bot's team.
EntityRef ownerOf(const BotOnField& bot) { return bot.holder.team < MAX_PLAYERS ? bot.f.Global().playerHolders[int(bot.holder.team)].character : EntityRef{}; }

std::optional<Fixed> sqrDistanceToOwner(const BotOnField& bot) {
  const Vec2* owner = bot.positionOf(ownerOf(bot));
  return owner ? std::optional(sqrDistance(*owner, bot.position())) : std::nullopt;
}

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
      mind.validMainTarget = false;
      return;
    }
    if (mind.validMainTarget && sqrDistance(mind.mainTargetPosition, *owner) <= 2 && bot.hasPath()) return;
    bot.goTo(*owner);
    ComputePath(bot);
  }
};

struct IsGameType {
  GameType is{};
  FIELDS(is)
  bool Decide(Bot& bot) const { return bot.f.Config().gameType == is; }
};
}  // namespace

void addBotOwners(Leaves& leaves) {
  addBotLeaf<SurviveFarFromOwner>(leaves, "SurviveFarFromOwner");
  addBotLeaf<SurviveCloseFromOwner>(leaves, "SurviveCloseFromOwner");
  addBotLeaf<ReturnToOwner>(leaves, "ReturnToOwner");
  addBotLeaf<IsGameType>(leaves, "IsGameType");
}
