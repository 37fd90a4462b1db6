#pragma once
// For tests: a fight between bots in which time stands still.

#include "engine/core/Engine.h"
#include "game/gui/hud/screens/LooseMatch.h"
#include "game/match/hub/Moment.h"
#include "simulation/model/RuntimeConfig.h"

using namespace QV;

// Three players with different skins, one of which this version doesn't know.
inline MatchChoice dressed() {
  return {.mode = "Deathmatch", .seed = 7, .change = [](RuntimeConfig& config) {
            for (int i = 0; i < 3; i++)
              config.bots.at(size_t(i)).playerData.skinVariant = std::array<uint8_t, 3>{0, 1, 99}[size_t(i)];
          }};
}

// A fight between bots. It goes on only in engine.step(): between two steps, a test can change the match.
struct StoppedFight {
  explicit StoppedFight(const MatchChoice& choice = dressed(), double from = 20)
      : loose(choice, {.isPerson = false, .from = from}) {
    engine.drawEach = 0;
    for (int i = 0; i < 60; i++) engine.step(1 / 60.0);
    moment.emplace(loose.match().session());
  }
  template <class T> T& inMatch() { return *engine.scenes.find("GameScene1")->all<T>().front(); }

  engine::Engine engine;
  Gui::LooseMatch loose;
  std::optional<Game::Moment> moment;
};

struct EarlyFight : StoppedFight {  // all heroes have landed, and are alive
  EarlyFight() : StoppedFight(dressed(), 11) {}
};
