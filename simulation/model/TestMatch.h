#pragma once
// A match for tests: everything that a frame needs, to be changed before start().
//
//   TestMatch match(4);
//   match.config.gameType = GameType::Plunder;
//   Frame& f = match.start<PlunderSystem>();

#include <optional>

#include "lockstep/state/Assets.h"
#include "simulation/model/Frame.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/SimulationConfig.h"

struct TestMatch {
  Assets assets;
  Systems systems;
  RuntimeConfig config;
  SimulationConfig simulation;
  EventQueue events;
  std::vector<std::string> errors;  // what the rules logged as errors
  FrameContextUser context;
  std::optional<Frame> frame;

  explicit TestMatch(int players = 2)
      : context{.assets = assets,
                .systems = systems,
                .runtimeConfig = config,
                .simulationConfig = simulation,
                .playerCount = players,
                .debugAllowed = true,
                .events = &events,
                .log = [this](LogLevel level, const std::string& text) {
                  if (level == LogLevel::Error) errors.push_back(text);
                }} {
    config.bots.resize(size_t(players));
    config.npcBoost = 1000;
  }
  TestMatch(const TestMatch&) = delete;

  // A verified frame with one system of each class, in this order, after their OnInit. Each slot has its player.
  template <class... S> Frame& start() {
    (systems.add<S>(), ...);
    Frame& f = frame.emplace(context);
    f.IsVerified = true;
    f.Number = 60;
    for (int i = 0; i < MAX_PLAYERS; i++) f.Global().playerHolders[i].player = i;
    f.Init();
    return f;
  }

  void tick(int frames = 1) {
    for (; frames > 0; frames--) {
      frame->Number++;
      frame->Update();
    }
  }

  template <class Event> std::vector<Event> raised() {  // since the last call; events of other kinds are forgotten
    std::vector<Event> result;
    for (const RaisedEvent& event : events.take())
      if (event.id == Event::KIND.id) result.push_back(event.as<Event>());
    return result;
  }
};
