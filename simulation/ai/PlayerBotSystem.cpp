#include "simulation/ai/PlayerBotSystem.h"

#include "simulation/ai/Behaviour.h"
#include "simulation/ai/Bot.h"

void PlayerBotSystem::Update(Frame& f) {
  constexpr Fixed DECISION_INTERVAL = 0.5_fp;
  for (auto [entity, bot] : f.each<PlayerBot>()) {
    bot.decisionTimer -= f.DeltaTime();
    bot.smallerDecisionFrame = bot.decisionTimer <= 0;
    bot.set(PlayerBot::MOVING, false);
    bot.set(PlayerBot::USE_DASH, false);
    Behaviour::update(f, entity, bot.HFSMAgent);
    bot.vehicleIgnoreTimer += bot.vehicleIgnoreTimer > 0 ? -f.DeltaTime() : f.DeltaTime();
    if (bot.smallerDecisionFrame) bot.decisionTimer = DECISION_INTERVAL;
  }
}

void PlayerBotSystem::SetBotAwareOfDanger(Frame& f, PlayerBot& bot, const BotDifficultyDefinition& difficulty,
                                          const LiveData& botLive, Vec2 dangerPosition, bool isScared, bool ignoreHp) {
  if (bot.runAwayTimer > 0.1_fp) return;
  bool isStrong = Fixed(botLive.hp + botLive.kevlar) >= difficulty.SelfAwarenessHpLimit * botLive.maxHP;
  if (isStrong && !isScared && !ignoreHp) return;
  auto* random = f.get<RandomGenerator>(f.Global().playerHolders[bot.holder].character);
  bot.dangerEntityPosition = dangerPosition;
  bot.runAwayTimer = 1 + (random ? random->RNG : f.RNG()).nextFixed(1, 1.5_fp);
}
