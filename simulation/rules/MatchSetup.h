#pragma once
// What all frames of a match share. Everybody who plays the same match must make it from the same configuration.
//
//   MatchSetup setup(config, assets, 10);
//   setup.context.events = &events;
//   Frame frame(setup.context);

#include "simulation/model/Frame.h"
#include "simulation/model/RuntimeConfig.h"

struct MatchSetup {
  MatchSetup(RuntimeConfig config, const Assets& assets, int playerCount);
  MatchSetup(const MatchSetup&) = delete;

  const RuntimeConfig config;
  const Systems systems;
  FrameContextUser context;
};
