#pragma once
// Pools of objects that are needed only for a short time, one for each template. A pool is made when it is first
// needed. Rent takes a copy of the template and returns the copy's component of the wanted type:
//
//   if (auto* view = m_Pool->Rent<SimObjectPooled>("Zombie")) ...
//   if (auto* bar = m_Pool->Rent<HealthBarSimple>()) ...
//
// A rented copy is switched off; whoever rents it switches it on. If a template has no IPooledObject, as those of
// effects, a component of the wanted type is added to the template.

#include <map>
#include <memory>

#include "engine/core/ClassName.h"
#include "framework/basics/ObjectPools.h"

namespace Corvane::Core {

class TemplatePools : public engine::Component {
 public:
  NEEDS(m_Container)

  // None if there is no such template; the log says so, once.
  template <class T> T* Rent(std::string_view poolName = "") {
    if (poolName.empty()) return dynamic_cast<T*>(rent(engine::shortName(engine::className(typeid(T))), typeid(T)));
    return dynamic_cast<T*>(rent(poolName, typeid(T)));
  }
  void Return(engine::Component* instance);  // switches it off
  // Makes `count` copies over the next frames.
  template <class T> void preload(std::string_view poolName, int count) {
    if (auto* pool = poolOf(poolName, typeid(T))) (void)pool->PreloadAsync(count, 1);
  }
  int rented() const;  // copies that are rented now

 protected:
  engine::Component* rent(std::string_view name, const std::type_info& type);

 private:
  BasicObjectPool* poolOf(std::string_view name, const std::type_info& type);
  engine::Ref<engine::Container> m_Container;
  std::map<std::string, std::unique_ptr<BasicObjectPool>, std::less<>> m_Pools;
};

}  // namespace Corvane::Core
