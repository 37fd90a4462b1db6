// What a bot forgets when it enters or leaves a state.

#include "simulation/ai/Bot.h"
#include "simulation/ai/LeafFamilies.h"

namespace {
// Sets back parts of a bot's memory, so that targets, timers and flags of one state don't leak
// into the next. The structs are leaves for behaviour graphs and write only to the bot's mind. The
// two broad resets share standStill but differ: ResetBotData also ends shooting, while
// ClearAllBotData also drops the chosen ability and the thing of interest.
void startCollecting(Bot& bot) {
  // A median of 10 gives -10 to -5. Searches for items need a timer of 0 or less, so the bot may
  // collect at once.
  bot.mind.itemPickTimer = bot.f.RNG().nextFixed(-1, -0.5_fp) * bot.difficulty.itemCollectingDurationMedian;
}

void standStill(PlayerBot& mind) {
  mind.validMainTarget = false;
  mind.pathIndex = PlayerBot::NO_PATH;
  mind.targetEntity = {};
  mind.set(PlayerBot::MOVING, false);
  mind.set(PlayerBot::USE_DASH, false);
}

struct ResetTimer {
  Fixed resetTo;  // seconds
  FIELDS(resetTo)
  void Update(Bot& bot) const { bot.mind.botReactionTimer = resetTo; }
};
struct ResetTimerRandom {
  Fixed resetToMin, resetToMax;
  FIELDS(resetToMin, resetToMax)
  void Update(Bot& bot) const { bot.mind.botReactionTimer = bot.f.RNG().nextFixed(resetToMin, resetToMax); }
};
struct SetVehicleIgnoreTimer {
  Fixed setTo;  // seconds for which the bot ignores cars; below 0: seconds for which it may use them
  FIELDS(setTo)
  void Update(Bot& bot) const { bot.mind.vehicleIgnoreTimer = setTo; }
};
struct ResetByPrespawTimer {
  void Update(Bot& bot) const {
    RandomSession& rng = bot.f.RNG();
    // Keeps 2 seconds in reserve: 8 seconds left give a delay of 0.5 to 6, but 3 or less give -1,
    // which has already run out.
    Fixed time = bot.f.Config().ToPrespawnTime(bot.f, bot.holder) - 2;
    bot.mind.botReactionTimer = time > 1 ? rng.nextFixed(0.5_fp, time) : Fixed(-1);
    bot.mind.dashTimer = rng.nextFixed(0.5_fp, 1);
    bot.mind.abilityCode = PlayerBot::NO_ABILITY;
  }
};
struct ResetBotData {
  void Update(Bot& bot) const {
    standStill(bot.mind);
    bot.mind.set(PlayerBot::SHOOTING, false);
    bot.mind.ridingFrames = 0;
    // The timer for collecting restarts only if the character exists.
    if (bot.f.exists(bot.character())) startCollecting(bot);
  }
};
struct ClearAllBotData {
  void Update(Bot& bot) const {
    standStill(bot.mind);
    bot.mind.abilityCode = PlayerBot::NO_ABILITY;
    // The bot waits 2 seconds before it considers an ability again.
    bot.mind.abilityTimer = 2;
    bot.mind.interestEntity.type = EntityTypes::None;
    startCollecting(bot);
  }
};
struct InvalidateBotTarget {
  void Update(Bot& bot) const {
    bot.mind.validMainTarget = false;
    // The chase ends too. The path stays, unlike in standStill.
    bot.mind.targetEntity = bot.mind.chasingTargetEntity = {};
    bot.mind.set(PlayerBot::SHOOTING, false);
  }
};
struct KeepOnlyCollectibleTargets {
  void Update(Bot& bot) const {
    // Items and crates stay targets; only characters are dropped.
    if (bot.f.has<PlayerCharacter>(bot.mind.targetEntity)) bot.mind.targetEntity = {};
  }
};
}  // namespace

void addBotResets(Leaves& leaves) {
  addBotLeaf<ResetTimer>(leaves, "ResetTimer");
  addBotLeaf<ResetTimerRandom>(leaves, "ResetTimerRandom");
  addBotLeaf<SetVehicleIgnoreTimer>(leaves, "SetVehicleIgnoreTimer");
  addBotLeaf<ResetByPrespawTimer>(leaves, "ResetByPrespawTimer");
  addBotLeaf<ResetBotData>(leaves, "ResetBotData");
  addBotLeaf<ClearAllBotData>(leaves, "ClearAllBotData");
  addBotLeaf<InvalidateBotTarget>(leaves, "InvalidateBotTarget");
  addBotLeaf<KeepOnlyCollectibleTargets>(leaves, "KeepOnlyCollectibleTargets");
}
