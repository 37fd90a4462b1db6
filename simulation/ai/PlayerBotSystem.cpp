/*
 * Every frame, runs down each bot's timers and runs its graph; movement and dash are cleared
 * first, so they last only while the graph sets them again.
 */
#include "simulation/ai/PlayerBotSystem.h"

#include "simulation/ai/Bot.h"
#include "simulation/model/Behaviour.h"

void PlayerBotSystem::Update(Frame& f) {
  constexpr Fixed DECISION_INTERVAL = 0.5_fp;
  for (auto [entity, bot] : f.each<PlayerBot>()) {
    bot.decisionTimer -= f.DeltaTime();
    bot.smallerDecisionFrame = bot.decisionTimer <= 0;
    bot.set(PlayerBot::MOVING, false);
    bot.set(PlayerBot::USE_DASH, false);
    Behaviour::update(f, entity, bot.HFSMAgent);
    // Moves towards zero from either side and then swings around it by at most a frame's time.
    bot.vehicleIgnoreTimer += bot.vehicleIgnoreTimer > 0 ? -f.DeltaTime() : f.DeltaTime();
    if (bot.smallerDecisionFrame) bot.decisionTimer = DECISION_INTERVAL;
  }
}
