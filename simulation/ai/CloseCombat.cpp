// Some abilities reach only a few steps. A bot that has such an ability runs up to its enemy while the ability is ready
// or active; a bot that charges runs into an enemy.

#include "simulation/ai/LeafFamilies.h"
#include "simulation/ai/PickTargetHelpers.h"
#include "simulation/combat/HeroConfigs.h"
#include "simulation/model/FixedAsset.h"

namespace {
// The position of the bot's target, else of the enemy at whom it aims: a bot that holds a place or walks beside a
// machine has no enemy as its target.
const Vec2* enemyPosition(const BotOnField& bot) {
  for (EntityRef entity : {bot.mind.targetEntity, bot.aim.aimed})
    if (bot.isCharacter(entity)) return bot.positionOf(entity);
  return nullptr;
}

struct WantsToBeClose {
  bool Decide(BotOnField& bot) const {
    const PlayerAbilityManager& manager = bot.manager;
    const RuntimePlayer* player = bot.f.GetPlayerOrBotData(bot.holder);
    const Vec2* enemy = enemyPosition(bot);
    if (!player || !enemy || sqrDistance(*enemy, bot.position()) > 100) return false;
    if (manager.playerAbilityTimer > 0 && manager.playerAbilityRemainingDuration <= 0) return false;
    const HeroConfigBase& hero = assetOf<HeroConfigs>(bot.f).GetHeroConfig(*player);
    auto uses = [&](bool isReallyNear) {
      return hero.BotCanAbility(bot.f,
                                {bot.character(), bot.mind, bot.difficulty, bot.live, true, true, isReallyNear, false});
    };
    return uses(true) && !uses(false);
  }
};

void runTo(BotOnField& bot, Vec2 place) {
  if (PickTargetHelpers::isPoisoned(bot, place)) return;
  bot.goTo(place);
  PickTargetHelpers::ComputePath(bot);
}

struct RunUpToEnemy {
  void Update(BotOnField& bot) const {
    if (!bot.isDue()) return;
    bot.actAgainIn(0.1_fp, 0.25_fp);
    if (const Vec2* enemy = enemyPosition(bot))
      runTo(bot, *enemy + rotate((bot.position() - *enemy).normalized(), 0.5_fp * bot.side()) * 2);
  }
};

bool isSeen(const BotOnField& bot, const PlayerHolder& holder) {
  const LiveData* live = bot.f.get<LiveData>(holder.character);
  const TransformVertical* vertical = bot.f.get<TransformVertical>(holder.character);
  const Vec2* place = bot.positionOf(holder.character);
  return live && vertical && place && AimHelper::IsTargetable(bot.f, bot.f.get<AimHelper>(holder.character), *live) &&
         !AimHelper::IsInHideCloud(bot.f, *place, vertical->Position, bot.holder.player);
}

// The nearest enemy whom a charging bot sees within reach; none while the bot doesn't charge.
const Vec2* victimOf(const BotOnField& bot) {
  if (!bot.manager.HaveActive(PlayerAbility::Charge)) return nullptr;
  const Vec2* victim = nullptr;
  Fixed nearest = 144;  // squared
  for (const PlayerHolder& holder : bot.f.players()) {
    if (holder.state != PlayerState::Live || !bot.isEnemy(holder.player) || !isSeen(bot, holder)) continue;
    const Vec2* place = bot.positionOf(holder.character);
    Fixed away = sqrDistance(*place, bot.position());
    if (away >= nearest) continue;
    nearest = away;
    victim = place;
  }
  return victim;
}

struct IsCharging {
  bool Decide(BotOnField& bot) const { return victimOf(bot); }
};

struct ChargeAtEnemy {
  void Update(BotOnField& bot) const {
    if (!bot.isDue()) return;
    bot.actAgainIn(0.05_fp, 0.1_fp);
    if (const Vec2* victim = victimOf(bot)) runTo(bot, *victim);
  }
};
}  // namespace

void addCloseCombat(Leaves& leaves) {
  addBotLeaf<WantsToBeClose>(leaves, "WantsToBeClose");
  addBotLeaf<RunUpToEnemy>(leaves, "RunUpToEnemy");
  addBotLeaf<IsCharging>(leaves, "IsCharging");
  addBotLeaf<ChargeAtEnemy>(leaves, "ChargeAtEnemy");
}
