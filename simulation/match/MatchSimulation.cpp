#include "simulation/match/MatchSimulation.h"

#include "lockstep/state/WireForms.h"
#include "simulation/match/MatchAssets.h"

MatchSimulation::MatchSimulation(Assets& assets) : m_Assets(assets) { nameAssetForms(); }

std::string MatchSimulation::Start(const SessionConfig& session, std::span<const uint8_t> runtimeConfig) {
  std::string error;
  std::optional<RuntimeConfig> config = RuntimeConfig::FromByteArray(runtimeConfig, &error);
  if (!config) return "The match's configuration can't be read: " + error;
  if (session.playerCount > MAX_PLAYERS) return "The match has more players than slots.";
  try {
    m_Setup.emplace(std::move(*config), m_Assets, session.playerCount);
  } catch (const std::runtime_error& error) {  // it came from another device
    return error.what();
  }
  m_Setup->context.updateRate = session.updateRate;
  m_Setup->context.debugAllowed = session.debugCommands;
  m_Setup->context.log = log;
  return "";
}

void MatchSimulation::Advance(FrameBase& frame, const TickInputs& inputs) {
  auto& f = static_cast<Frame&>(frame);
  for (int slot = 0; slot < f.PlayerCount(); slot++) {
    const SlotInput& input = inputs[size_t(slot)];
    f.SetPlayerInput(slot, {input.word}, input.flags, input.payload);
  }
  f.Update();
}

std::vector<uint8_t> MatchSimulation::SaveAssets() {
  return written([this](FrameSerializer& s) { m_Assets.Serialize(s); });
}

std::string MatchSimulation::LoadAssets(std::span<const uint8_t> assets) {
  return readFrom(assets, [this](FrameSerializer& s) { m_Assets.Serialize(s); });
}
