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

  // Called once, before the first frame. Returns what is wrong with the configuration, which may come from another
  // participant; empty if nothing is.
  virtual std::string Start(const SessionConfig& session, std::span<const uint8_t> runtimeConfig) = 0;

  virtual std::unique_ptr<FrameBase> newFrame() = 0;
  virtual void Init(FrameBase& frame) = 0;                               // the first frame of a fresh match
  virtual void advance(FrameBase& frame, const TickInputs& inputs) = 0;  // by one tick; frame.Number is set already

  // The assets are what the match reads besides its configuration. A replay contains them, as the game's tables may
  // change later. LoadAssets is called before Start, and returns what is wrong with them; empty if nothing is.
  virtual std::vector<uint8_t> saveAssets() = 0;
  virtual std::string LoadAssets(std::span<const uint8_t> assets) = 0;
};
