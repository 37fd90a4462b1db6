#pragma once
// What the engine knows about a class of components. The .cpp file of each such class says once, outside of any
// function:
//
//   COMPONENT(HeroCard)
//
// The rest is read from the class itself: its name in templates, its fields (FIELDS), what its container gives it
// (NEEDS, and the parameters of a method Construct or Constructor) and which frame hooks it has. Only .cpp files that
// define components include this header.

#include "engine/core/Container.h"
#include "engine/core/Operation.h"

namespace engine {

struct ComponentClass {
  const std::type_info* type = nullptr;
  std::unique_ptr<Component> (*make)() = nullptr;  // none for an abstract class
  const void* fieldList = nullptr;  // address of FIELD_NAMES, which the class may inherit from a base class
  const RecordType* fields = nullptr;
  void* (*self)(Component&) = nullptr;  // casts the component to this class
  void (*inject)(Component&, Container&) = nullptr;
  bool onFrame = false, onLateFrame = false;
  bool needsRect = false;  // the object gets a Rect with the component, if the class has a constant NEEDS_RECT

  std::string name() const;
  // This class and those of its bases that declare fields or needs of their own; bases come first.
  const std::vector<const ComponentClass*>& lineage() const;

  static const ComponentClass* named(std::string_view name);  // none if no class, or several, have this name
  static const ComponentClass& of(const std::type_info& type);
  // What is wrong if several classes share this name: "ShopItem is several components: engine::ShopItem
  // QV::Gui::ShopItem"; empty if they don't.
  static std::string sharing(std::string_view name);
  static std::vector<std::string> allSharing();

 private:
  mutable std::vector<const ComponentClass*> m_Lineage;
};

bool registerClass(ComponentClass described);

// Whether T declares the method itself instead of inheriting it.
template <class Method, class T> constexpr bool belongsTo = false;
template <class Result, class T, class... Needs> constexpr bool belongsTo<Result (T::*)(Needs...), T> = true;

// Finds all needs before it fills the first member: if one is missing, it throws, and no member is filled.
template <class... Members> void fill(std::tuple<Members&...> members, const Container& container) {
  members = std::tuple<Members...>(container.need<Members>()...);
}
template <class T, class... Needs> void injectInto(T& component, void (T::*method)(Needs...), Container& container) {
  auto give = [&](Needs... needs) {
    if constexpr (belongsTo<decltype(&T::needs), T>) fill(component.needs(), container);
    (component.*method)(std::forward<Needs>(needs)...);
  };
  give(container.need<Needs>()...);
}
template <class Hook> constexpr bool isInherited = std::is_same_v<Hook, void (Component::*)()>;

template <class T> ComponentClass describe() {
  constexpr bool hasFields = requires { T::FIELD_NAMES; };
  constexpr bool hasNeeds = requires { &T::needs; };
  constexpr bool hasMethods = requires { &T::Construct, &T::Constructor; };
  static_assert(hasFields, "FIELDS(...) belongs in the public part of the class");
  static_assert(hasNeeds, "NEEDS(...) belongs in the public part of the class");
  static_assert(hasMethods, "what is injected comes through one public method");
  ComponentClass result;
  result.type = &typeid(T);
  if constexpr (!std::is_abstract_v<T>)
    result.make = []() -> std::unique_ptr<Component> { return std::make_unique<T>(); };
  result.fieldList = &T::FIELD_NAMES;
  result.fields = &recordType<T>();
  result.self = [](Component& component) -> void* { return static_cast<T*>(&component); };
  if constexpr (belongsTo<decltype(&T::needs), T>)
    result.inject = [](Component& c, Container& container) { fill(static_cast<T&>(c).needs(), container); };
  if constexpr (belongsTo<decltype(&T::Construct), T>)
    result.inject = [](Component& c, Container& container) {
      injectInto(static_cast<T&>(c), &T::Construct, container);
    };
  if constexpr (belongsTo<decltype(&T::Constructor), T>)
    result.inject = [](Component& c, Container& container) {
      injectInto(static_cast<T&>(c), &T::Constructor, container);
    };
  // Each is true if the class overrides that hook: &T::onFrame isn't Component's own, then. A private override can't be
  // named here, so the inner `requires` fails, and the result is true as well.
  result.onFrame = !requires { requires isInherited<decltype(&T::onFrame)>; };
  result.onLateFrame = !requires { requires isInherited<decltype(&T::onLateFrame)>; };
  result.needsRect = requires { T::NEEDS_RECT; };
  return result;
}

#define COMPONENT(Class) COMPONENT_AT(Class, __COUNTER__)
#define COMPONENT_AT(Class, line) COMPONENT_NAMED(Class, line)
#define COMPONENT_NAMED(Class, line) \
  [[maybe_unused]] static const bool registered_##line = ::engine::registerClass(::engine::describe<Class>());

#define OPERATION(Class, name) OPERATION_AT(Class, name, __COUNTER__)
#define OPERATION_AT(Class, name, line) OPERATION_NAMED(Class, name, line)
#define OPERATION_NAMED(Class, name, line)               \
  [[maybe_unused]] static const bool registered_##line = \
      ::engine::registerOperation(::engine::describeOperation<&Class::name>(#name, &Class::name));

}  // namespace engine
