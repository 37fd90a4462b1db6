#include "simulation/match/MatchSimulation.h"

#include "lockstep/state/WireForms.h"
#include "simulation/match/MatchAssets.h"

MatchSimulation::MatchSimulation(Assets& assets) : m_Assets(assets) { nameAssetForms(); }

// Beyond these limits, each crate that breaks and each wave of an ambush would keep every device busy for seconds.
// Ordinary matches have up to 4 items in a crate, and one ambush with up to 4 zombies every 40 seconds.
static bool isTooMuch(const RuntimeConfig& config) {
  constexpr int MOST_ITEMS = 100, MOST_ZOMBIES = 10, LEAST_SECONDS = 10;
  if (std::max(config.bigCrateItems, config.smallCrateItems) > MOST_ITEMS) return true;
  bool hasAmbush = false;
  for (const IngameEvent& event : config.ingameEvents)
    if (auto* ambush = event.as<AmbushEvent>()) {
      if (std::exchange(hasAmbush, true)) return true;
      for (const AmbushEvent::SpawnDefinition& wave : ambush->toSpawn)
        if (wave.totalSum() > MOST_ZOMBIES || ambush->minBetween < LEAST_SECONDS) return true;
    }
  return false;
}

std::string MatchSimulation::Start(const SessionConfig& session, std::span<const uint8_t> runtimeConfig) {
  std::string error;
  std::optional<RuntimeConfig> config = RuntimeConfig::FromByteArray(runtimeConfig, &error);
  if (!config) return "The match's configuration can't be read: " + error;
  if (isTooMuch(*config)) return "The match would have more items or zombies than anybody can play with.";
  if (session.playerCount > MAX_PLAYERS) return "The match has more players than slots.";
  try {
    m_Setup.emplace(std::move(*config), m_Assets, session.playerCount);
  } catch (const std::runtime_error& error) {  // the configuration comes from another device, and may be wrong
    return error.what();
  }
  m_Setup->context.updateRate = session.updateRate;
  m_Setup->context.debugAllowed = session.debugCommands;
  m_Setup->context.log = log;
  return "";
}

void MatchSimulation::advance(FrameBase& frame, const TickInputs& inputs) {
  auto& f = static_cast<Frame&>(frame);
  for (int slot = 0; slot < f.PlayerCount(); slot++) {
    const SlotInput& input = inputs[size_t(slot)];
    f.SetPlayerInput(slot, {input.word}, input.flags, input.payload);
  }
  f.Update();
}

std::vector<uint8_t> MatchSimulation::saveAssets() {
  return written([this](FrameSerializer& s) { m_Assets.Serialize(s); });
}

std::string MatchSimulation::LoadAssets(std::span<const uint8_t> assets) {
  return readFrom(assets, [this](FrameSerializer& s) { m_Assets.Serialize(s); });
}
