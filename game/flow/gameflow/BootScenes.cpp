#include "game/flow/gameflow/BootScenes.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Engine.h"
#include "engine/core/Log.h"
#include "framework/download/ObbChecker.h"

namespace QV {

COMPONENT(Loader)
COMPONENT(InitRoutines)

static void loadAlone(const char* scene) {
  (void)engine::Engine::current().scenes.load(scene, engine::Scenes::Load::Alone);
}

engine::Task<> Loader::checkFiles() {
  using Corvane::Core::ObbChecker;
  if (!ObbChecker::isObbProperlyMounted()) co_return;
  if (ObbChecker::isMainObbInstalled()) {
    co_await engine::unscaledSeconds(0.05);
    engine::logInfo("Loading load scene");
    loadAlone("LoadingScene");
    co_return;
  }
  engine::logWarning("Main obb is missing, Restarting main activity");
  co_await engine::unscaledSeconds(0.1);
  ObbChecker::Restart();
}

engine::Task<> InitRoutines::loadMain() {
  co_await engine::nextFrame();  // the first frame is shown before the main scene is loaded, which takes long
  engine::logInfo("Loading core scene");
  engine::Scenes& scenes = engine::Engine::current().scenes;
  scenes.keep(object());  // this scene stays, or the screen would be dark until the loading cover is shown
  loadAlone("MainScene");
  co_await engine::until([&scenes] { return scenes.find("MainSystemMenu") != nullptr; });
  for (int i = 0; i < 3; i++) co_await engine::nextFrame();
  object().destroy();
}

}  // namespace QV
