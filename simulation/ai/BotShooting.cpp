// Bots press and release the trigger as slowly as people do, and look out for friends who need to be revived.

#include "simulation/ai/LeafFamilies.h"
#include "simulation/ai/PickTargetHelpers.h"
#include "simulation/field/CompareHelpers.h"
#include "simulation/field/GameMapData.h"

namespace {
struct BotShootAction {  // presses or releases the trigger; AutoaimSystem chooses the target, `aim.aimed`
  void Update(BotOnField& bot) const {
    PlayerBot& mind = bot.mind;
    if (bot.aim.shootingMethod != ShootingVariant::Manual) return;
    const AimHelper* helper = bot.get<AimHelper>();
    // Tested before any delay, so a transformed bot below half its health lets go at once: with a
    // maxHP of 1000 at 499, but not at 500.
    if (helper && helper->IsTransformed() && 2 * bot.live.hp < bot.live.maxHP)
      return mind.set(PlayerBot::SHOOTING, false);
    PickTargetHelpers::UpdateLamaTimer(bot);
    bool wanted = isWorthIt(bot);
    if (wanted == mind.shooting()) return;
    int delay = mind.shooting() ? mind.shootReactionFrames / 2 : mind.shootReactionFrames;
    // The wait counts from aimedOnFrame, not from when the wish changed. With a reaction of 10
    // frames a press needs a difference of 11, and a release, whose delay is 5, needs 6.
    if (bot.f.Number - bot.aim.aimedOnFrame <= delay) return;
    mind.set(PlayerBot::SHOOTING, wanted);
    // Drawn only after a real change, so the delay stays the same for as long as the bot waits.
    mind.shootReactionFrames = bot.difficulty.drawShootReaction(bot.rng);
  }

 private:
  static bool isWorthIt(const BotOnField& bot) {
    if (!bot.aim.aimed) return false;
    const Vec2* aimed = bot.positionOf(bot.aim.aimed);
    bool isCareless = bot.mind.lamaTimer > 0 && bot.aim.aimed != bot.mind.targetEntity && aimed;
    // isCareless includes the null test of aimed, so the pointer is read only when it is set. The
    // limit is a squared distance, about 3.2 units.
    return !isCareless || sqrDistance(*aimed, bot.position()) <= 10;
  }
};

struct ReviveCheckAction {
  void Update(BotOnField& bot) const {
    constexpr int IGNORE_REVIVE_FRAMES = 480;
    PlayerBot& mind = bot.mind;
    // The old value is compared, so a counter of 480 returns 479 times and the 480th call makes
    // the check. While reviving is off the counter stands still.
    if (!bot.f.Config().CanRevive() || mind.reviveCheckIn-- > 1) return;
    bool helps =
        mind.interestEntity.type != EntityTypes::None || bot.rng.nextFraction() <= bot.difficulty.TeamPlayProbability;
    if (!helps) {
      mind.reviveCheckIn = IGNORE_REVIVE_FRAMES;
      return;
    }
    if (!bot.isMinigunRunning()) {
      InterestItem fallen = nearestFallenFriend(bot);
      if (fallen.type != EntityTypes::None &&
          CompareHelpers::InterestItemHavePriority(bot.f, mind.interestEntity, fallen, false))
        mind.interestEntity = fallen;
    }
    // Capped before the cast, because a larger number wouldn't fit into int16_t.
    mind.reviveCheckIn = int16_t(std::min(
        bot.rng.nextInt(bot.difficulty.reviveReactionFramesMin, bot.difficulty.reviveReactionFramesMax), 32767));
  }

 private:
  static InterestItem nearestFallenFriend(BotOnField& bot) {
    InterestItem nearest;
    Fixed best = fixed::LARGEST;
    for (int slot = 0; slot < bot.f.PlayerCount(); slot++) {
      const PlayerHolder& other = bot.f.Global().playerHolders[slot];
      if (slot == bot.mind.holder || other.team != bot.holder.team || other.state != PlayerState::Dead ||
          !other.modeData.CanRevive(bot.f))
        continue;
      Vec2 place = other.diePosition;
      if (!bot.zone().IsInMapCircle(place, 0, bot.live.hp > bot.live.maxHP / 3) || bot.map().IsInsideOffmapPart(place))
        continue;
      // For a friend who fell higher up, the distance is measured to the entry point. Without one
      // he is passed over.
      if (bot.vertical.Position < other.dieH) {
        auto entry = PickTargetHelpers::CheckForEntryPoint(bot, place, other.dieH);
        if (!entry) continue;
        place = entry->point;
      }
      // At equal distances the lower slot stays chosen.
      if (sqrDistance(place, bot.position()) >= best) continue;
      best = sqrDistance(place, bot.position());
      nearest = {EntityTypes::PlayerHolder, {slot, 0}};  // a slot, not an entity: no entity has version 0
    }
    return nearest;
  }
};
}  // namespace

void addBotShooting(Leaves& leaves) {
  addBotLeaf<BotShootAction>(leaves, "BotShootAction");
  addBotLeaf<ReviveCheckAction>(leaves, "ReviveCheckAction");
}
