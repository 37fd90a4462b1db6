/*
 * Lends copies of templates by name. rent() gets the pool from poolOf, which makes it on the first
 * request, and Return finds the way back through the pool pointer that copyPrefab stored in the
 * instance.
 */
#include "framework/basics/TemplatePools.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Container.h"
#include "engine/core/Log.h"
#include "engine/core/Template.h"

namespace Corvane::Core {

COMPONENT(TemplatePools)

BasicObjectPool* TemplatePools::poolOf(std::string_view name, const std::type_info& type) {
  auto known = m_Pools.find(name);
  if (known != m_Pools.end()) return known->second.get();
  std::unique_ptr<BasicObjectPool> pool;
  engine::Object* prototype = engine::Template::prototype(name);
  if (prototype) {
    const auto& all = prototype->components();
    auto own = std::find_if(all.begin(), all.end(), [](auto& c) { return dynamic_cast<IPooledObject*>(c.get()); });
    pool = std::make_unique<GameItemInjectPool>(own == all.end() ? &prototype->add(type) : own->get());
    pool->poolName = name;
    pool->Init(&object(), m_Container);
  } else {
    engine::logError("#POOL# doesn't contain name " + std::string(name));
  }
  // A missing template is stored as null too, so later requests end at the lookup above and the
  // error isn't logged again.
  return m_Pools.emplace(name, std::move(pool)).first->second.get();
}

engine::Component* TemplatePools::rent(std::string_view name, const std::type_info& type) {
  BasicObjectPool* pool = poolOf(name, type);
  return pool ? pool->Rent() : nullptr;
}

void TemplatePools::Return(engine::Component* instance) {
  auto* pooled = dynamic_cast<IPooledObject*>(instance);
  // Has to happen here, because the OnBeforeReturn of GameItemInjectPool is empty and leaves the
  // object as it is.
  instance->object().setActive(false);
  if (pooled && pooled->pool) return pooled->pool->Return(instance);
  engine::logError("#POOL# failed return " + instance->object().name() + " - wrong type");
}

int TemplatePools::rented() const {
  int count = 0;
  // If 5 copies were made and 2 are idle, 3 are rented.
  for (const auto& [name, pool] : m_Pools)
    if (pool) count += int(pool->instances().size()) - pool->idleCount();
  return count;
}

}  // namespace Corvane::Core
