/*
 * Makes, lends and takes back copies of a prefab. Init starts the preloading, the pools'
 * CreateInstance calls copyPrefab for a new copy, and Rent and Return keep m_ActiveObjects,
 * against which the limit is checked.
 */
#include "framework/basics/ObjectPools.h"

#include "engine/core/Container.h"

namespace Corvane::Core {

void BasicObjectPool::Init(engine::Object* parent, engine::Container* container) {
  m_Parent = parent;
  m_Container = container;
  m_CreatedInstances.clear();
  // Instances still to be preloaded count as active until Return takes them off again, so
  // meanwhile they use up part of the limit. With a maximum of 2 and a preloadCount of 5, only 2
  // are preloaded.
  m_ActiveObjects = limitedSize ? std::min(maximalPoolSize, preloadCount) : preloadCount;
  if (m_ActiveObjects > 0) (void)PreloadAsync(m_ActiveObjects, 1);
}

engine::Component* BasicObjectPool::Rent() {
  if (limitedSize && m_ActiveObjects >= maximalPoolSize) return nullptr;
  m_ActiveObjects++;
  return ComponentPool::Rent();
}

void BasicObjectPool::Return(engine::Component* instance) {
  ComponentPool::Return(instance);
  m_ActiveObjects--;
}

void BasicObjectPool::ReturnAndSetCommonParent(engine::Component* instance) {
  instance->object().setParent(m_Parent, engine::Keep::Local);
  Return(instance);
}

// The template is switched on or off while it is copied: so the copy begins in that state, and none of its hooks runs
// too early.
engine::Component* BasicObjectPool::copyPrefab(bool isOn, engine::Container* container) {
  engine::Object& prefab = m_Prefab->object();
  bool wasOn = prefab.isSwitchedOn();
  prefab.setActive(isOn);
  engine::Object& copy = prefab.copy(m_Parent, container);
  prefab.setActive(wasOn);
  copy.setName(prefab.name() + " " + std::to_string(m_CreatedInstances.size()));
  auto& components = prefab.components();
  // Relies on the copy having its components in the prefab's order: the position of m_Prefab then
  // finds its counterpart, even among several components of one class.
  size_t index =
      size_t(std::find_if(components.begin(), components.end(), [&](auto& c) { return c.get() == m_Prefab.get(); }) -
             components.begin());
  engine::Component* instance = copy.components()[index].get();
  m_CreatedInstances.push_back(instance);
  if (auto* pooled = dynamic_cast<IPooledObject*>(instance)) pooled->pool = this;
  return instance;
}

void HideObjectPool::Init(engine::Object* givenParent, engine::Container* container) {
  BasicObjectPool::Init(parent ? parent.get() : givenParent, container);
}

engine::Component* HideObjectPool::CreateInstance() {
  // Copied switched on, since this pool's OnBeforeRent won't switch it on later.
  engine::Component* instance = copyPrefab(true, nullptr);
  instance->object().setPosition(hidePosition);
  return instance;
}

}  // namespace Corvane::Core
