#pragma once
#include "engine/core/Scene.h"

namespace Corvane::Core {

struct SceneEvent {
  std::string sceneName;
};
struct SceneLoadingStartedEvent : SceneEvent {  // names the first of them
  int loadingSceneCount;
};
struct SceneLoadProgressEvent : SceneEvent {
  float progress;  // 0 to 1 over all scenes that are being loaded
};
struct SceneLoadedEvent : SceneEvent {
  engine::Ref<engine::Scene> sceneInstance;
};
struct SceneAlreadyLoadedEvent : SceneEvent {};
struct SceneInitializedEvent : SceneEvent {};  // all services of the scene are ready
struct SceneFailedEvent : SceneEvent {};       // it isn't there, or one of them couldn't start: nobody will call them
struct SceneDestroyedEvent : SceneEvent {};

}  // namespace Corvane::Core
