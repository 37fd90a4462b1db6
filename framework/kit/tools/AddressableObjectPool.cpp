/*
 * Loads a template once and makes the pool's items as copies of it, each with a PooledCopy, the
 * component that stands for the whole copy.
 */
#include "framework/kit/tools/AddressableObjectPool.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Template.h"

namespace Corvane::Core {

COMPONENT(PooledCopy)

engine::Task<> AddressableObjectPool::PreloadAssetAsync() {
  m_LoadedAsset = engine::Template::prototype(asset);
  if (!m_LoadedAsset) throw std::runtime_error("a pool can't load " + asset);
  co_return;
}

void AddressableObjectPool::Return(engine::Component* instance) {
  // Looks up the PooledCopy from whichever component the caller holds, since that is the one
  // CreateInstance gave out.
  ComponentPool::Return(instance ? instance->object().above<PooledCopy>() : nullptr);
}

engine::Component* AddressableObjectPool::CreateInstance() {
  if (!m_LoadedAsset) return nullptr;
  engine::Object& copy = m_LoadedAsset->copy(parent, diContainer);
  copy.setName(copy.name() + std::to_string(m_InstanceCounter++));
  for (IPooledObject* pooled : copy.all<IPooledObject>()) pooled->pool = this;
  return &copy.add<PooledCopy>();
}

}  // namespace Corvane::Core
