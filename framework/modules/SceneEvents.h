#pragma once
#include "engine/core/Scene.h"
#include "framework/events/PolymorphicEvent.h"

namespace Corvane::Core {

struct SceneEvent : PolymorphicEvent {  // its subscribers hear all events of scenes
  explicit SceneEvent(std::string sceneName) : sceneName(std::move(sceneName)) {}
  std::string sceneName;
};
struct SceneLoadingStartedEvent : SceneEvent {  // sceneName is that of the first scene
  SceneLoadingStartedEvent(std::string name, int count) : SceneEvent(std::move(name)), loadingSceneCount(count) {}
  int loadingSceneCount;
};
struct SceneLoadProgressEvent : SceneEvent {
  SceneLoadProgressEvent(std::string name, float progress) : SceneEvent(std::move(name)), progress(progress) {}
  float progress;  // 0 to 1 over all scenes that are being loaded
};
struct SceneLoadedEvent : SceneEvent {
  SceneLoadedEvent(std::string name, engine::Ref<engine::Scene> scene)
      : SceneEvent(std::move(name)), sceneInstance(std::move(scene)) {}
  engine::Ref<engine::Scene> sceneInstance;
};
struct SceneAlreadyLoadedEvent : SceneEvent {
  using SceneEvent::SceneEvent;
};
struct SceneInitializedEvent : SceneEvent {  // all services of the scene are ready
  using SceneEvent::SceneEvent;
};
// The scene doesn't exist, or one of its services couldn't start. In that case, none of its services is used.
struct SceneFailedEvent : SceneEvent {
  using SceneEvent::SceneEvent;
};
struct SceneDestroyedEvent : SceneEvent {
  using SceneEvent::SceneEvent;
};

}  // namespace Corvane::Core
