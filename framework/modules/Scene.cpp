/*
 * Runs a scene's services from injection to disposal. The installer makes the scene's container,
 * binds the Scene and its injectable components, then injects the roots; during this each
 * GameManager adds itself to its Scene, and the Scene to the CoreManager. After the start
 * Initialize() waits for all services, and only if all succeed do DoUpdate() and OnQuit() reach
 * them.
 */
#include "framework/modules/Scene.h"

#include <map>
#include <typeindex>

#include "engine/core/ComponentClass.h"
#include "engine/core/Log.h"
#include "engine/core/Scene.h"
#include "framework/modules/CoreManager.h"
#include "framework/modules/SceneEvents.h"

namespace Corvane::Core {

COMPONENT(Scene)
COMPONENT(GameManager)
COMPONENT(SceneInstaller)

void Scene::Construct(CoreManager& coreManager, EventAggregator& eventAggregator) {
  m_CoreManager = &coreManager;
  m_EventAggregator = &eventAggregator;
  coreManager.AddScene(*this);
}

// Calls InitAsync. An override that isn't a coroutine may throw at once: here that becomes a failed task, which
// Initialize() handles like any other.
static engine::Task<> initialized(GameManager& manager) { co_await manager.InitAsync(); }

// Reports services that exist twice in a scene: both would react to events, but whoever asks for the service only gets
// the first.
static void reportTwins(const std::vector<engine::Ref<GameManager>>& managers) {
  std::map<std::type_index, const GameManager*> known;
  for (const auto& ref : managers) {
    const GameManager* const manager = ref.get();
    if (!manager) continue;
    // typeid of the object itself gives its actual class, so a derived service is no twin of its
    // base. The first of a type stays in the map, and each further one is reported against it.
    const auto [first, isNew] = known.try_emplace(typeid(*manager), manager);
    if (!isNew)
      engine::logError("a service is there twice: " + first->second->object().name() + " and " +
                       manager->object().name());
  }
}

engine::Task<> Scene::Initialize() {
  engine::logInfo("Initialize managers " + std::to_string(m_GameManagers.size()));
  reportTwins(m_GameManagers);
  std::vector<engine::Task<>> tasks;
  for (size_t i = 0; i < m_GameManagers.size(); i++) tasks.push_back(initialized(*m_GameManagers[i]));
  try {
    co_await engine::whenAll(std::move(tasks));
  } catch (...) {
    // The flag stays false, so the services remain unused until they are disposed.
    m_EventAggregator->Publish(SceneFailedEvent(object().scene().name()));
    throw;
  }
  m_GameManagersInitialized = true;
  m_EventAggregator->Publish(SceneInitializedEvent(object().scene().name()));
}

void Scene::DoUpdate() {
  if (!m_GameManagersInitialized) return;
  // By index and looked up anew each time: a service's code may destroy others, whose references
  // are then null, or add some, which can move the vector's storage.
  for (size_t i = 0; i < m_GameManagers.size(); i++)
    if (GameManager* manager = m_GameManagers[i]) callGuarded(*manager, "DoUpdate", [&] { manager->DoUpdate(); });
}

void Scene::OnQuit() {
  if (!m_GameManagersInitialized) return;
  for (size_t i = 0; i < m_GameManagers.size(); i++)
    if (GameManager* manager = m_GameManagers[i]) callGuarded(*manager, "OnQuit", [&] { manager->OnQuit(); });
}

void Scene::onDestroyed() {
  engine::logInfo("On scene destroy '" + object().name() + "'");
  // Done first, so that the CoreManager no longer calls a scene whose services are being disposed.
  // The loop below doesn't ask whether the scene was initialized, as services of a failed one may
  // hold subscriptions too.
  if (m_CoreManager) m_CoreManager->RemoveScene(*this);
  for (size_t i = 0; i < m_GameManagers.size(); i++)
    if (GameManager* manager = m_GameManagers[i]) callGuarded(*manager, "Dispose", [&] { manager->Dispose(); });
}

void GameManager::Construct(Scene& scene, EventAggregator& eventAggregator) {
  m_Scene = &scene;
  m_EventAggregator = &eventAggregator;
  // Should injection come again, the Scene must still list the service once, or it would be called
  // twice per frame.
  if (!std::exchange(m_ManagerAddedToScene, true)) scene.AddGameManager(*this);
}

engine::Task<> GameManager::InitAsync() { co_return; }

void SceneInstaller::install(engine::Container& parent) {
  m_Container = std::make_unique<engine::Container>(&parent);
  // Everything is bound before anything is injected, so a component can be given one that stands
  // after it in the scene.
  InstallBindings(*m_Container);
  for (auto& root : object().scene().roots()) m_Container->inject(*root);
}

void SceneInstaller::InstallBindings(engine::Container& container) {
  Scene* scene = get<Scene>();
  container.bind(*scene);
  for (auto& root : object().scene().roots()) bindBelow(container, *root);
  scene->installer = this;
}

// Goes down depth first. If m_InjectInactive is false, a child that is switched off is skipped
// with all below it; the roots are bound either way.
void SceneInstaller::bindBelow(engine::Container& container, const engine::Object& object) {
  for (auto& component : object.components())
    if (dynamic_cast<IInjectable*>(component.get())) container.bind(*component);
  for (auto& child : object.children())
    if (m_InjectInactive || child->isSwitchedOn()) bindBelow(container, *child);
}

void SceneInstaller::onDestroyed() {
  if (m_Container) m_Container->clear();
}

}  // namespace Corvane::Core
