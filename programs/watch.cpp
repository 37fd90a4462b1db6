// Opens a fight against bots: ./run watch --mode Plunder; with --at 45 --picture FILE it shows one of bots alone
// rooms: game/gui/hud game/match/view game/match/entities game/match/effects game/match/control game/match/input game/match/headless engine framework simulation lockstep
#include <cstdio>

#include "engine/core/ScriptedRun.h"
#include "engine/window/Program.h"
#include "framework/core/Project.h"
#include "framework/core/SceneLoader.h"
#include "framework/gui/GUIMenu.h"
#include "game/gui/hud/parts/ScriptedThumbs.h"
#include "game/match/headless/HeadlessMatch.h"
#include "game/match/hub/MatchRunner.h"
#include "game/match/input/LocalInput.h"
#include "game/match/view/Scenery.h"

using namespace engine;

namespace {
struct Wish {
  MatchChoice match;
  double at = 0;
  std::string picture;
  int thumbs = 0;  // that play in a person's place, through the glass

  bool isPlayed() const { return picture.empty() || thumbs > 0; }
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
    else if (option == "--thumbs") wish.thumbs = std::stoi(value);
    else {
      others.push_back(argv[i]);
      continue;
    }
    i++;
  }
  return others;
}

template <class T> T& inMatch() { return *Engine::current().scenes.find("GameScene1")->all<T>().front(); }

void show(const Wish& wish, HeadlessMatch& match) {
  Object& map = Object::create("Map");
  buildScenery(mapData(match.frame()), map);
  inMatch<QV::Game::MatchRunner>().Run(match.session());
  if (wish.isPlayed()) inMatch<Corvane::Core::GUIMenu>().Open("Hud");
  if (wish.thumbs > 0) Object::create("Thumbs").add<QV::Gui::ScriptedThumbs>().thumbs = wish.thumbs;
}
}  // namespace

int main(int argc, char** argv) {
  Wish wish;
  std::vector<char*> others = read(argc, argv, wish);
  std::unique_ptr<HeadlessMatch> match;
  return runProgram(
      int(others.size()), others.data(), {.title = "Match", .isHidden = !wish.picture.empty()}, [&](Engine& engine) {
        using namespace Corvane::Core;
        if (wish.isPlayed())
          wish.match.person = [](int player) { return inMatch<QV::Game::LocalInput>().PollInput(player); };
        match = std::make_unique<HeadlessMatch>(wish.match);
        const double seen = wish.isPlayed() ? wish.at : 1;
        for (double seconds = seen; seconds < wish.at; seconds += 1 / 60.0) match->tick();
        engine.scenes.loaded.add([&](engine::Scene& scene) {
          if (scene.name() == "GameScene1") show(wish, *match);
        });
        Project::start().container().get<SceneLoader>().LoadScenes({"GameScene1"});
        if (wish.picture.empty()) return;
        ScriptedRun run(engine);
        run.until("Match");
        run.wait(seen);
        run.picture(wish.picture);
        engine.quit();
      });
}
