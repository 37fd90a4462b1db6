#pragma once
// What the engine knows about a class of components. Its .cpp file says once, outside of any function:
//
//   COMPONENT(HeroCard)
//
// From the class itself follow its name in templates, its fields (FIELDS), what is injected into it (a method
// Construct or Constructor, whose parameters are what it needs) and which frame hooks it has. Only .cpp files that
// define components include this header.

#include <climits>
#include <limits>
#include <stdexcept>

#include "engine/core/ClassName.h"
#include "engine/core/Container.h"
#include "engine/core/Object.h"
#include "engine/core/Value.h"
#include "tools/names/Enum.h"

namespace engine {

using Copies = std::unordered_map<const Referable*, Referable*>;  // from an original to its copy

// A type of field: how it is read, copied, and pointed at an object of the tree.
struct FieldType {
  void (*read)(const Value& from, void* to, Object& owner) = nullptr;
  void (*copy)(const void* from, void* to, const Copies& copies) = nullptr;
  bool (*refer)(void* field, Object* target) = nullptr;  // references and lists of them; false: not of that type
  bool (*isEmpty)(const void* field) = nullptr;
  bool isList = false, isOptional = false;
  const std::type_info* target = nullptr;  // of references
};

struct RecordType {
  std::string_view names;
  std::vector<const FieldType*> types;
  void (*addresses)(void* record, void** fields) = nullptr;  // in the same order

  std::vector<std::string_view> fieldNames() const;
  std::vector<void*> addressesIn(void* record) const;
  void read(const Value& from, void* to, Object& owner) const;
  void copy(const void* from, void* to, const Copies& copies) const;
};

struct ComponentClass {
  const std::type_info* type = nullptr;
  std::unique_ptr<Component> (*make)() = nullptr;  // none for an abstract class
  const void* fieldList = nullptr;                 // tells own fields from inherited ones
  const RecordType* fields = nullptr;
  void* (*self)(Component&) = nullptr;  // the component as this class
  void (*inject)(Component&, Container&) = nullptr;
  bool onFrame = false, onLateFrame = false, onFixedStep = false;

  std::string name() const;
  // This class and its bases with fields or needs of their own, bases first.
  const std::vector<const ComponentClass*>& lineage() const;

  static const ComponentClass* named(std::string_view name);  // none, if unknown or shared by several
  static const ComponentClass& of(const std::type_info& type);

 private:
  mutable std::vector<const ComponentClass*> m_Lineage;
};

bool registerClass(ComponentClass described);
template <class T> const FieldType& fieldType();
template <class... Fields> struct TypeList {
  static std::vector<const FieldType*> types() { return {&fieldType<Fields>()...}; }
};
struct ListTypes {
  template <class... Fields> TypeList<Fields...> operator()(Fields&...) const { return {}; }
};

template <class T> const RecordType& recordType() {
  static const RecordType type{T::FIELD_NAMES, decltype(std::declval<T&>().withFields(ListTypes{}))::types(),
                               [](void* record, void** out) {
                                 static_cast<T*>(record)->withFields([&](auto&... fields) { ((*out++ = &fields), ...); });
                               }};
  return type;
}

namespace field {
bool isNamed(std::string_view field, std::string_view written);
template <class T> constexpr bool isReference = false;
template <class T> constexpr bool isReference<Ref<T>> = true;
template <class T> constexpr bool isReference<OptionalRef<T>> = true;
template <class T> constexpr bool isVector = false;
template <class T> constexpr bool isVector<std::vector<T>> = true;
template <class T> concept Readable = requires(const Value& from, T& to) { read(from, to); };
template <class T> concept Named = requires(T t) { memberNames(t); };
template <class R> using Target = std::remove_reference_t<decltype(*std::declval<R&>())>;

template <class R> bool refer(R& reference, Object* object) {
  Target<R>* found = nullptr;
  if constexpr (std::is_same_v<Target<R>, Object>) found = object;
  else if (object) found = object->get<Target<R>>();
  reference = found;
  return found;
}
Object* referred(const Value& from, Object& owner);  // throws when there is none

template <class E> void readNamed(const Value& from, E& to) {
  E all{};
  std::string_view rest = from.text;
  do {
    size_t bar = FlagSet<E> ? rest.find('|') : rest.npos;
    auto member = named<E>(rest.substr(0, bar));
    if (!member) expected("one of " + std::string(memberNames(to)), from);
    all = E(std::underlying_type_t<E>(all) | std::underlying_type_t<E>(*member));
    rest = bar == rest.npos ? "" : rest.substr(bar + 1);
  } while (!rest.empty());
  to = all;
}

template <class T> void readInto(const Value& from, T& to, Object& owner) {
  if constexpr (isReference<T>) {
    Object* object = from.text == "none" ? nullptr : referred(from, owner);
    if (!refer(to, object) && object) throw std::runtime_error(object->name() + " has no " + shortName(className(typeid(Target<T>))));
  } else if constexpr (isVector<T>) {
    T list;
    for (const Value& item : from.kind == Value::Kind::List ? from.items : std::vector<Value>{from}) {
      typename T::value_type element{};
      readInto(item, element, owner);
      list.push_back(std::move(element));
    }
    to = std::move(list);
  } else if constexpr (Readable<T>) {
    read(from, to);
  } else if constexpr (std::is_integral_v<T>) {
    to = T(readInteger(from, std::numeric_limits<T>::min(), (long long)std::min<unsigned long long>(std::numeric_limits<T>::max(), LLONG_MAX)));
  } else if constexpr (Named<T>) {
    readNamed(from, to);
  } else {
    static_assert(Record<T>, "templates can't write this type of field: give it a read(const Value&, T&)");
    recordType<T>().read(from, &to, owner);
  }
}

template <class T> void copyInto(const T& from, T& to, const Copies& copies) {
  if constexpr (isReference<T>) {
    const Target<T>* original = from.get();
    auto copy = copies.find(dynamic_cast<const Referable*>(original));
    to = copy == copies.end() ? from : T(dynamic_cast<Target<T>*>(copy->second));
  } else if constexpr (isVector<T>) {
    to.resize(from.size());
    for (size_t i = 0; i < from.size(); i++) copyInto(from[i], to[i], copies);
  } else if constexpr (Record<T>) {
    recordType<T>().copy(&from, &to, copies);
  } else {
    to = from;
  }
}
}  // namespace field

template <class T> const FieldType& fieldType() {
  static const FieldType type = [] {
    FieldType type;
    type.read = [](const Value& from, void* to, Object& owner) { field::readInto(from, *static_cast<T*>(to), owner); };
    type.copy = [](const void* from, void* to, const Copies& copies) {
      field::copyInto(*static_cast<const T*>(from), *static_cast<T*>(to), copies);
    };
    if constexpr (field::isReference<T>) {
      type.target = &typeid(field::Target<T>);
      type.isOptional = std::is_same_v<T, OptionalRef<field::Target<T>>>;
      type.isEmpty = [](const void* f) { return !static_cast<const T*>(f)->get(); };
      type.refer = [](void* f, Object* object) { return field::refer(*static_cast<T*>(f), object); };
    } else if constexpr (field::isVector<T>) {
      if constexpr (field::isReference<typename T::value_type>) {
        type.target = &typeid(field::Target<typename T::value_type>);
        type.isList = type.isOptional = true;
        type.isEmpty = [](const void* f) { return static_cast<const T*>(f)->empty(); };
        type.refer = [](void* f, Object* object) {
          typename T::value_type reference;
          if (!field::refer(reference, object)) return false;
          static_cast<T*>(f)->push_back(reference);
          return true;
        };
      }
    }
    return type;
  }();
  return type;
}

template <class T, class... Needs> void injectInto(T& component, void (T::*method)(Needs...), Container& container) {
  (component.*method)(container.need<Needs>()...);
}
template <class Method, class T> constexpr bool belongsTo = false;
template <class T, class... Needs> constexpr bool belongsTo<void (T::*)(Needs...), T> = true;
template <class Hook> constexpr bool isInherited = std::is_same_v<Hook, void (Component::*)()>;

template <class T> ComponentClass describe() {
  static_assert(requires { T::FIELD_NAMES; }, "FIELDS(...) belongs in the public part of the class");
  static_assert(requires { &T::Construct; &T::Constructor; }, "what is injected comes through one public method");
  ComponentClass result;
  result.type = &typeid(T);
  if constexpr (!std::is_abstract_v<T>) result.make = []() -> std::unique_ptr<Component> { return std::make_unique<T>(); };
  result.fieldList = &T::FIELD_NAMES;
  result.fields = &recordType<T>();
  result.self = [](Component& component) -> void* { return static_cast<T*>(&component); };
  if constexpr (belongsTo<decltype(&T::Construct), T>)
    result.inject = [](Component& c, Container& container) { injectInto(static_cast<T&>(c), &T::Construct, container); };
  if constexpr (belongsTo<decltype(&T::Constructor), T>)
    result.inject = [](Component& c, Container& container) { injectInto(static_cast<T&>(c), &T::Constructor, container); };
  // A hook that can't be reached from here is one of the class's own, not public.
  result.onFrame = !requires { requires isInherited<decltype(&T::onFrame)>; };
  result.onLateFrame = !requires { requires isInherited<decltype(&T::onLateFrame)>; };
  result.onFixedStep = !requires { requires isInherited<decltype(&T::onFixedStep)>; };
  return result;
}

#define COMPONENT(Class) COMPONENT_AT(Class, __LINE__)
#define COMPONENT_AT(Class, line) COMPONENT_NAMED(Class, line)
#define COMPONENT_NAMED(Class, line) \
  [[maybe_unused]] static const bool registered_##line = ::engine::registerClass(::engine::describe<Class>());

}  // namespace engine
