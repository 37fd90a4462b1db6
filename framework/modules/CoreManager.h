#pragma once
#include "framework/modules/ModuleManager.h"

namespace Corvane::Core {

class Scene;

// Passes the engine's calls on: starts, ticks and ends the modules, and ticks the scenes after them.
class CoreManager : public engine::Component {
 public:
  void InstallBindings(engine::Container& container);
  void AddScene(Scene& scene);
  void RemoveScene(Scene& scene);

  void onStarted() override { moduleManager->Init(); }
  void onFrame() override;
  void onAppQuit() override;  // ends the scenes first, then the modules
  void onDestroyed() override { moduleManager->Dispose(); }

  engine::Ref<ModuleManager> moduleManager;
  FIELDS(moduleManager)

 private:
  std::vector<Scene*> m_Scenes;
};

}  // namespace Corvane::Core
