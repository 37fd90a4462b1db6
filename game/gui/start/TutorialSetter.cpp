#include "engine/core/Scene.h"
#include "framework/gui/WindowKit.h"
#include "framework/modules/SceneEvents.h"
#include "game/flow/events/IGameFlow.h"
#include "game/match/builders/GameModeSetting.h"

namespace QV::FTUE {
using namespace Gui;

// Gives a tutorial battle its teacher. The teacher is created in the battle's scene, where it finds the services that
// it needs, and is destroyed with that scene.
class TutorialSetter : public GameManager {
 public:
  NEEDS(m_GameFlow)
  Task<> InitAsync() override {
    hear<SceneLoadedEvent>([this](const SceneLoadedEvent& loaded) { onSceneLoaded(loaded); });
    co_return;
  }

 private:
  void onSceneLoaded(const SceneLoadedEvent& loaded) {
    const auto mode = m_GameFlow->StartedGameMode();
    if (loaded.sceneName != "GameScene1" || !mode) return;
    const bool isFirst = mode->isTutorial();
    if (!isFirst && mode->simulationModeType != GameType::Tutorial2) return;
    SceneInstaller* installer = loaded.sceneInstance->all<SceneInstaller>().front();
    Template::create(isFirst ? "FirstLesson" : "SecondLesson", &installer->object(), &installer->GetContainer());
  }
  Ref<IGameFlow> m_GameFlow;
};
COMPONENT(TutorialSetter)

}  // namespace QV::FTUE
