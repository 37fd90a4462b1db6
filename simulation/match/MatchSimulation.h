#pragma once
// The match as a Simulation, which lockstep can run.

#include "lockstep/session/Simulation.h"
#include "simulation/rules/MatchSetup.h"

class Assets;

class MatchSimulation final : public Simulation {
 public:
  // Before Start, `assets` must hold all that the match reads: its map, the heroes, the weapons and so on. A replay
  // brings these assets along, and LoadAssets adds them.
  explicit MatchSimulation(Assets& assets);

  std::string Start(const SessionConfig& session, std::span<const uint8_t> runtimeConfig) override;
  std::unique_ptr<FrameBase> newFrame() override { return std::make_unique<Frame>(m_Setup->context); }
  void Init(FrameBase& frame) override { static_cast<Frame&>(frame).Init(); }
  void advance(FrameBase& frame, const TickInputs& inputs) override;
  std::vector<uint8_t> saveAssets() override;
  std::string LoadAssets(std::span<const uint8_t> assets) override;

  const RuntimeConfig& config() const { return m_Setup->config; }

  // Takes what the rules log. Set before the session starts.
  std::function<void(LogLevel, const std::string&)> log;

 private:
  Assets& m_Assets;
  std::optional<MatchSetup> m_Setup;
};
