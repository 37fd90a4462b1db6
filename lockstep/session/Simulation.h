#pragma once
// What a session needs of the game that it runs.

#include <memory>
#include <span>
#include <string>

#include "lockstep/session/SessionConfig.h"
#include "lockstep/session/TickInputs.h"
#include "lockstep/state/FrameBase.h"

class Simulation {
 public:
  virtual ~Simulation() = default;

  // Once, before the first frame. The configuration may be another participant's: says what is wrong with it, or
  // nothing.
  virtual std::string Start(const SessionConfig& session, std::span<const uint8_t> runtimeConfig) = 0;

  virtual std::unique_ptr<FrameBase> newFrame() = 0;
  virtual void Init(FrameBase& frame) = 0;                               // the first frame of a fresh match
  virtual void advance(FrameBase& frame, const TickInputs& inputs) = 0;  // by one tick; its number is set already

  // What the match reads besides its configuration, for a replay that outlives today's tables. Loading comes before
  // Start and says what is wrong, or nothing.
  virtual std::vector<uint8_t> saveAssets() = 0;
  virtual std::string LoadAssets(std::span<const uint8_t> assets) = 0;
};
