/*
 * Builds what the frames of a match share, in an order where each part rests on the one before it.
 */
#include "simulation/rules/MatchSetup.h"

#include "simulation/model/SimulationConfig.h"
#include "simulation/rules/SystemSetup.h"

// Adds what bots and the hero boss gain from their weapons' attachments. Configurations are sent without it.
static RuntimeConfig completed(RuntimeConfig config, const Assets& assets) {
  for (BotPreset& bot : config.bots) completePlayer(bot.playerData, assets);
  completePlayer(config.heroBossData, assets);
  return config;
}

static const SimulationConfig& numbersOf(const RuntimeConfig& config, const Assets& assets) {
  // Throwing here stops the setup before any frame can run without its numbers.
  if (auto* found = assets.find<SimulationConfig>(config.SimulationConfig)) return *found;
  throw std::runtime_error("the match's configuration names numbers of the world that are not there");
}

// Members are initialized in the order of their declaration: the systems and the context need the
// completed config, so it must stay declared first.
MatchSetup::MatchSetup(RuntimeConfig matchConfig, const Assets& assets, int playerCount)
    : config(completed(std::move(matchConfig), assets)),
      systems(SystemSetup::CreateSystems(config)),
      context{.assets = assets,
              .systems = systems,
              .runtimeConfig = config,
              .simulationConfig = numbersOf(config, assets),
              .playerCount = playerCount} {}
