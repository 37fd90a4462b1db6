// Shows a match of bots as players see it: ./run watch --mode Plunder --seed 7 --at 45 --picture FILE
// rooms: game/match/view game/match/entities game/match/effects game/match/input game/match/headless engine framework simulation lockstep
#include <cstdio>

#include "engine/core/ScriptedRun.h"
#include "engine/window/Program.h"
#include "framework/core/Project.h"
#include "framework/core/SceneLoader.h"
#include "game/match/headless/HeadlessMatch.h"
#include "game/match/hub/MatchRunner.h"
#include "game/match/view/Scenery.h"

using namespace engine;

namespace {
struct Wish {
  MatchChoice match;
  double at = 0;
  std::string picture;
};

// Takes the options that are for the match; the others are the window's.
std::vector<char*> read(int argc, char** argv, Wish& wish) {
  std::vector<char*> others;
  for (int i = 0; i < argc; i++) {
    const std::string_view option = argv[i];
    const std::string value = i + 1 < argc ? argv[i + 1] : "";
    if (option == "--mode") wish.match.mode = value;
    else if (option == "--map") wish.match.map = value;
    else if (option == "--seed") wish.match.seed = std::stoi(value);
    else if (option == "--players") wish.match.players = std::stoi(value);
    else if (option == "--at") wish.at = std::stod(value);
    else if (option == "--picture") wish.picture = value;
    else {
      others.push_back(argv[i]);
      continue;
    }
    i++;
  }
  return others;
}

void show(HeadlessMatch& match) {
  Object& map = Object::create("Map");
  buildScenery(mapData(match.frame()), map);
  QV::Game::MatchRunner* runner = Engine::current().scenes.find("GameScene1")->all<QV::Game::MatchRunner>().front();
  runner->Run(match.session());
}
}  // namespace

int main(int argc, char** argv) {
  Wish wish;
  std::vector<char*> others = read(argc, argv, wish);
  std::unique_ptr<HeadlessMatch> match;
  return runProgram(int(others.size()), others.data(), {.title = "Match", .isHidden = !wish.picture.empty()},
                    [&](Engine& engine) {
                      using namespace Corvane::Core;
                      match = std::make_unique<HeadlessMatch>(wish.match);
                      for (double seconds = 0; seconds + 1 < wish.at; seconds += 1 / 60.0) match->tick();
                      engine.scenes.loaded.add([&](engine::Scene& scene) {
                        if (scene.name() == "GameScene1") show(*match);
                      });
                      Project::start().container().get<SceneLoader>().LoadScenes({"GameScene1"});
                      if (wish.picture.empty()) return;
                      ScriptedRun run(engine);
                      run.until("Match");
                      run.wait(1);
                      run.picture(wish.picture);
                      engine.quit();
                    });
}
