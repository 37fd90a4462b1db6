#pragma once
#include "engine/core/Object.h"
#include "engine/core/Task.h"
#include "framework/events/EventAggregator.h"

namespace engine {
class Scene;
}

namespace Corvane::Core {

// Loads scenes beside those that are open, unloads them, and tells of each step (SceneEvents.h).
class SceneLoader : public engine::Component {
 public:
  using Names = std::vector<std::string>;
  NEEDS(m_EventAggregator)

  engine::Task<> LoadScenesAsync(Names names);  // one after another
  void LoadScenes(Names names) { (void)LoadScenesAsync(std::move(names)); }
  engine::Task<> SwitchScenes(Names toUnload, Names toLoad, bool switchLastToActive = false);
  engine::Task<> DestroySceneAsync(std::string sceneName);
  void SetActive(std::string_view sceneName);

 private:
  engine::Task<> loadScene(std::string name, float progressBefore, float share);
  engine::Task<> unloadScenes(Names names);
  void unloadScene(const std::string& name);

  engine::Ref<EventAggregator> m_EventAggregator;
  std::vector<engine::Ref<engine::Scene>> m_Loaded;  // scenes that this loader has loaded
};

}  // namespace Corvane::Core
