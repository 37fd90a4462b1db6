/*
 * Binds instances, finds them by type and injects them into components. Lookups are cached per
 * type until the next bind(), and go on to the parent if nothing fits here. An Engine must exist
 * for as long as a container does, since both constructor and destructor use its list.
 */
#include "engine/core/Container.h"

#include "engine/core/ClassName.h"
#include "engine/core/ComponentClass.h"
#include "engine/core/Engine.h"
#include "engine/core/Log.h"

namespace engine {

Container::Container(Container* parent) : m_Parent(parent) {
  bind(*this);
  Engine::current().m_Containers.push_back(this);
}

Container::~Container() { std::erase(Engine::current().m_Containers, this); }

void Container::bind(Referable& instance) {
  m_Found.clear();
  m_Bindings.push_back({&instance, dynamic_cast<Ticked*>(&instance)});
}

void Container::clear() {
  m_Found.clear();
  m_Bindings.clear();
  bind(*this);
}

void* Container::find(const std::type_info& type, void* (*as)(Referable& instance)) const {
  auto [known, isNew] = m_Found.try_emplace(type);
  Found& found = known->second;
  // Searches again if the cached instance has died. A cached miss stays until bind() clears it,
  // but the parent is still asked each time.
  if (isNew || (found.as && !found.handle.isAlive())) {
    Referable* best = nullptr;
    found.as = nullptr;
    for (const Binding& binding : m_Bindings) {
      Referable* instance = binding.instance.get();
      void* match = instance ? as(*instance) : nullptr;
      if (!match || (best && (typeid(*instance) != type || typeid(*best) == type))) continue;
      best = instance;
      found.as = match;
    }
    found.handle = Handle(best);
  }
  return found.as || !m_Parent ? found.as : m_Parent->find(type, as);
}

Component& Container::bindNew(const std::type_info& type, Object& on) {
  Component& component = on.attach(ComponentClass::of(type));
  bind(component);
  // Comes before create(), so that onCreated() can already use what was injected.
  inject(component);
  component.create();
  component.follow();
  return component;
}

void Container::inject(Component& component) {
  for (const ComponentClass* part : component.m_Class->lineage()) {
    if (!part->inject) continue;
    // Each class of the lineage is tried on its own: if a base lacks a need, the derived class
    // still gets its turn.
    try {
      part->inject(component, *this);
    } catch (...) {
      logCaught("injecting " + part->name() + " of " + component.object().name());
    }
  }
}

void Container::inject(Object& tree) {
  for (size_t i = 0; i < tree.components().size(); i++) inject(*tree.components()[i]);
  for (size_t i = 0; i < tree.children().size(); i++) inject(*tree.children()[i]);
}

void Container::tick() {
  // Goes by index because Tick() may bind more instances and move the vector's elements; those are
  // ticked in the same pass.
  for (size_t i = 0; i < m_Bindings.size(); i++) {
    Ticked* ticked = m_Bindings[i].ticked;
    if (!ticked || !m_Bindings[i].instance) continue;
    try {
      ticked->Tick();
    } catch (...) {
      logCaught(className(typeid(*ticked)) + "::Tick");
    }
  }
}

void Container::throwUnbound(const std::type_info& type) {
  throw std::runtime_error("nothing is bound as " + className(type));
}

}  // namespace engine
