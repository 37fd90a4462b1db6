#pragma once
// A scene of the game has one Scene with its SceneInstaller, and services that live as long as the scene:
//
//   class Shop : public GameManager {
//    public:
//     NEEDS(m_Wallet)
//     engine::Task<> InitAsync() override {
//       hear<Purchase>([this](auto& purchase) { deliver(purchase); });
//       m_Offers = co_await m_Wallet->loadOffers();
//     }
//     ...
//
// With `SceneInstaller servesLaterScenes=yes` in a scene's template, all scenes that are loaded later can use its
// services. All InitAsync of a scene run side by side. When all have ended, SceneInitializedEvent goes out and the
// services are called each frame. If one fails, the scene's services are never called, only disposed.

#include "engine/core/Task.h"
#include "framework/modules/BaseModule.h"

namespace Corvane::Core {

class CoreManager;
class GameManager;
class SceneInstaller;

class Scene : public engine::Component {
 public:
  void Construct(CoreManager& coreManager, EventAggregator& eventAggregator);
  void AddGameManager(GameManager& manager) { m_GameManagers.push_back(&manager); }
  void DoUpdate();
  void OnQuit();

  void onStarted() override { (void)Initialize(); }
  void onDestroyed() override;

  engine::Ref<SceneInstaller> installer;

 private:
  engine::Task<> Initialize();
  engine::Ref<CoreManager> m_CoreManager;
  engine::Ref<EventAggregator> m_EventAggregator;
  std::vector<engine::Ref<GameManager>> m_GameManagers;  // in the order of their injection
  bool m_GameManagersInitialized = false;
};

// A component that its scene's container can inject into others.
struct IInjectable {
  virtual ~IInjectable() = default;
};

class GameManager : public Listener, public IInjectable {
 public:
  void Construct(Scene& scene, EventAggregator& eventAggregator);

  virtual engine::Task<> InitAsync();
  virtual void DoUpdate() {}
  virtual void OnQuit() {}
  virtual void Dispose() { disposables.Clear(); }  // may be called twice

 protected:
  engine::Ref<Scene> m_Scene;

 private:
  bool m_ManagerAddedToScene = false;
};

// Fills the scene's own container with its Scene and all that is injectable in it. A game's scene may derive from this
// and bind more.
class SceneInstaller : public engine::Component {
 public:
  virtual void InstallBindings(engine::Container& container);
  engine::Container& GetContainer() { return *m_Container; }
  void onDestroyed() override;
  FIELDS(m_InjectInactive, m_ServesLaterScenes)

 private:
  friend class Project;
  void install(engine::Container& parent);
  void bindBelow(engine::Container& container, const engine::Object& object);
  std::unique_ptr<engine::Container> m_Container;
  bool m_InjectInactive = true;      // true: also injects objects that are switched off in the scene's file
  bool m_ServesLaterScenes = false;  // true: scenes that are loaded later can use this scene's services
};

}  // namespace Corvane::Core
