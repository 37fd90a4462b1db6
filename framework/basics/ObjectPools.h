#pragma once
// Pools of copies of a template's object. They differ in how an instance is made, and in what happens to it when it is
// rented and returned:
//
//                        made                      rented         returned
//   BasicObjectPool      as a copy                 switched on    switched off
//   InjectPool           as an injected copy       switched on    switched off
//   BasicGuiPool         as an injected copy       as it is       switched off
//   GameItemPool         as a copy                 as it is       as it is
//   GameItemInjectPool   as an injected copy       as it is       as it is
//   HideObjectPool       as a copy, switched on    as it is       moved out of sight

#include "engine/core/ComponentPool.h"

namespace Corvane::Core {

// A component that knows its pool and can return itself to it: `pool->Return(this)`.
struct IPooledObject {
  virtual ~IPooledObject() = default;
  engine::Ref<engine::ComponentPool> pool;
};

class BasicObjectPool : public engine::ComponentPool {
 public:
  explicit BasicObjectPool(engine::Component* prefab = nullptr) : m_Prefab(prefab) {}
  std::string poolName;
  int preloadCount = 0;
  bool limitedSize = false;
  int maximalPoolSize = 0;  // if limitedSize: the most instances that may be rented at once
  engine::Ref<engine::Component> m_Prefab;
  FIELDS(poolName, preloadCount, limitedSize, maximalPoolSize, m_Prefab)

  // Begins to preload instances, one in each frame.
  virtual void Init(engine::Object* parent, engine::Container* container = nullptr);
  engine::Component* Rent() override;  // null: no more instances may be rented at present
  template <class T> T* Rent() { return static_cast<T*>(Rent()); }
  void Return(engine::Component* instance) override;
  void ReturnAndSetCommonParent(engine::Component* instance);
  void CancelActivePreloadTask() { cancelPreload(); }

  const std::vector<engine::Ref<engine::Component>>& instances() const { return m_CreatedInstances; }
  int activeObjects() const { return m_ActiveObjects; }  // the rented instances, plus those still to be preloaded

 protected:
  engine::Component* CreateInstance() override { return copyPrefab(false, nullptr); }
  engine::Component* copyPrefab(bool isOn, engine::Container* container);
  engine::Ref<engine::Object> m_Parent;
  engine::Container* m_Container = nullptr;

 private:
  std::vector<engine::Ref<engine::Component>> m_CreatedInstances;
  int m_ActiveObjects = 0;
};

class InjectPool : public BasicObjectPool {
 public:
  using BasicObjectPool::BasicObjectPool;

 protected:
  engine::Component* CreateInstance() override { return copyPrefab(false, m_Container); }
};

class BasicGuiPool : public InjectPool {
 protected:
  void OnBeforeRent(engine::Component*) override {}
};

// For views, models and particles, which switch themselves on and off: the pool does neither.
class GameItemPool : public BasicObjectPool {
 public:
  using BasicObjectPool::BasicObjectPool;

 protected:
  void OnBeforeRent(engine::Component*) override {}
  void OnBeforeReturn(engine::Component*) override {}
};

class GameItemInjectPool : public InjectPool {
 public:
  using InjectPool::InjectPool;

 protected:
  void OnBeforeRent(engine::Component*) override {}
  void OnBeforeReturn(engine::Component*) override {}
};

// For objects that cost much to switch on: returned instances stay on, and are only moved out of sight.
class HideObjectPool : public BasicObjectPool {
 public:
  engine::Vector3 hidePosition;
  engine::Ref<engine::Object> parent;  // if it is set, Init's parent is ignored
  void Init(engine::Object* parent, engine::Container* container = nullptr) override;

 protected:
  engine::Component* CreateInstance() override;
  void OnBeforeRent(engine::Component*) override {}
  void OnBeforeReturn(engine::Component* instance) override { instance->object().setPosition(hidePosition); }
};

}  // namespace Corvane::Core
