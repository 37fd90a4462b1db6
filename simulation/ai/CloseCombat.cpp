// Some abilities reach only a few steps. Who has one runs up to his enemy while it is ready or at work.

#include "simulation/ai/LeafFamilies.h"
#include "simulation/ai/PickTargetHelpers.h"
#include "simulation/combat/HeroConfigs.h"
#include "simulation/model/FixedAsset.h"

namespace {
struct WantsToBeClose {
  bool Decide(BotOnField& bot) const {
    const PlayerAbilityManager& manager = bot.manager;
    const RuntimePlayer* player = bot.f.GetPlayerOrBotData(bot.holder);
    const Vec2* enemy = bot.isCharacter(bot.mind.targetEntity) ? bot.positionOf(bot.mind.targetEntity) : nullptr;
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

struct RunUpToEnemy {
  void Update(BotOnField& bot) const {
    if (!bot.isDue()) return;
    bot.actAgainIn(0.1_fp, 0.25_fp);
    const Vec2* enemy = bot.positionOf(bot.mind.targetEntity);
    if (!enemy) return;
    Vec2 place = *enemy + rotate((bot.position() - *enemy).normalized(), 0.5_fp * bot.side()) * 2;
    if (PickTargetHelpers::IsPoisoned(bot, place)) return;
    bot.goTo(place);
    PickTargetHelpers::ComputePath(bot);
  }
};
}  // namespace

void addCloseCombat(Leaves& leaves) {
  addBotLeaf<WantsToBeClose>(leaves, "WantsToBeClose");
  addBotLeaf<RunUpToEnemy>(leaves, "RunUpToEnemy");
}
