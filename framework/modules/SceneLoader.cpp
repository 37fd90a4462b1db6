/*
 * Loads and unloads scenes by name through the engine's scene list and publishes events on the
 * way. Scenes are loaded one at a time, each with an equal share of the progress. SwitchScenes()
 * unloads first, then loads, and last may choose the active scene. The tasks run at once up to
 * their first wait, so part of the work is done when a call returns.
 */
#include "framework/modules/SceneLoader.h"

#include <stdexcept>

#include "engine/core/ComponentClass.h"
#include "engine/core/Engine.h"
#include "engine/core/Log.h"
#include "framework/modules/SceneEvents.h"

namespace Corvane::Core {

COMPONENT(SceneLoader)

namespace {
constexpr std::string_view TAG = "#SceneLoading# ";
void log(std::string_view text) { engine::logInfo(std::string(TAG) + std::string(text)); }
engine::Scenes& scenes() { return engine::Engine::current().scenes; }

std::string textOf(const SceneLoader::Names& names) {
  if (names.empty()) return "empty";
  std::string text = "scenes: ";
  for (const std::string& name : names) text += "\"" + (name.empty() ? "empty string" : name) + "\", ";
  return text;
}
}  // namespace

engine::Task<> SceneLoader::LoadScenesAsync(Names names) {
  // Without names there is no first one to publish and nothing to divide the progress by.
  if (names.empty()) co_return;
  log("LoadScenesAsync: " + textOf(names));
  m_EventAggregator->Publish(SceneLoadingStartedEvent(names[0], int(names.size())));
  float share = 1 / float(names.size());
  // A scene that can't be loaded throws out of this loop: if the second of three fails, the first
  // stays loaded and the third isn't tried.
  for (size_t i = 0; i < names.size(); i++) co_await loadScene(names[i], float(i) * share, share);
}

engine::Task<> SceneLoader::loadScene(std::string name, float progressBefore, float share) {
  if (scenes().find(name)) {
    // This is no failure: the caller's loop goes on, and no progress is published for this scene.
    m_EventAggregator->Publish(SceneAlreadyLoadedEvent(name));
    engine::logWarning(std::string(TAG) + "Scene " + name + " already loaded");
    co_return;
  }
  log("Scene " + name + " loading started");
  // The references point into the coroutine's frame, which lives on while load() is awaited. Half
  // of the second of three scenes gives 1/3 + 0.5/3 = 0.5.
  std::function<void(float)> tell = [&](float part) {
    m_EventAggregator->Publish(SceneLoadProgressEvent(name, progressBefore + part * share));
  };
  tell(0);
  engine::Ref<engine::Scene> scene = co_await scenes().load(name, engine::Scenes::Load::Beside, tell);
  if (!scene) {
    m_EventAggregator->Publish(SceneFailedEvent(name));
    throw std::runtime_error("the scene " + name + " can't be loaded");
  }
  m_Loaded.push_back(scene);
  log("Scene " + name + " loading finished");
  m_EventAggregator->Publish(SceneLoadedEvent(name, scene));
}

engine::Task<> SceneLoader::SwitchScenes(Names toUnload, Names toLoad, bool switchLastToActive) {
  co_await unloadScenes(std::move(toUnload));
  // Passes a copy, as toLoad is still needed afterwards. If the loading throws, the active scene
  // isn't set.
  co_await LoadScenesAsync(toLoad);
  if (switchLastToActive && !toLoad.empty()) SetActive(toLoad.back());
}

// The pauses give the device time to free memory before the next scenes need it.
engine::Task<> SceneLoader::unloadScenes(Names names) {
  log("Disabling root game object in scenes to be destroyed");
  // All the scenes are switched off before the first is unloaded, because the unloading is spread
  // over several frames.
  for (const std::string& name : names)
    if (engine::Scene* scene = scenes().find(name))
      for (size_t i = 0; i < scene->roots().size(); i++) scene->roots()[i]->setActive(false);
  log("DestroyScenesAsync: " + textOf(names));
  for (const std::string& name : names) {
    unloadScene(name);
    co_await engine::nextFrame();
  }
  co_await engine::unscaledSeconds(0.1);
  log("Unloading assets: ");
  co_await engine::unscaledSeconds(0.05);
}

void SceneLoader::unloadScene(const std::string& name) {
  engine::Scene* scene = scenes().find(name);
  if (!scene) return engine::logError(std::string(TAG) + "Cannot unload scene " + name + " - not found or not loaded");
  // A scene that was opened by other means is unloaded too, only with a warning.
  if (std::erase(m_Loaded, engine::Ref<engine::Scene>(scene)))
    log("Unloading scene " + name + " and removing from loaded list");
  else engine::logWarning(std::string(TAG) + "Unloading scene " + name + " that is missing in loaded list");
  scenes().unload(*scene);
  m_EventAggregator->Publish(SceneDestroyedEvent(name));
}

engine::Task<> SceneLoader::DestroySceneAsync(std::string sceneName) {
  unloadScene(sceneName);
  co_await engine::nextFrame();
}

void SceneLoader::SetActive(std::string_view sceneName) {
  if (engine::Scene* scene = scenes().find(sceneName)) scenes().setActive(*scene);
}

}  // namespace Corvane::Core
