#pragma once
// FieldType describes the type of a component's field, so that *.template files can set the field and Object::copy()
// can copy it. FieldType.cpp does this with the same code for all types, so that components compile fast.

#include <climits>
#include <limits>

#include "engine/core/Event.h"
#include "engine/core/Object.h"
#include "engine/core/Value.h"
#include "tools/names/Enum.h"

namespace engine {

struct RecordType;
using Copies = std::unordered_map<uint64_t, Referable*>;  // from an original's id to its copy

// A plain value, a reference, an event, a list, or a record: exactly one of read, refer, connect, element and record is
// set.
struct FieldType {
  void (*read)(const Value& from, void* to) = nullptr;
  void (*copy)(const void* from, void* to) = nullptr;  // for values and references only

  // Points the reference at `to`. If `to` has another type, the reference becomes none, and the result is false.
  bool (*refer)(void* reference, Referable* to) = nullptr;
  Handle (*referred)(const void* reference) = nullptr;
  const std::type_info* target = nullptr;
  bool isOptional = false;

  void (*connect)(void* event, const Wire& wire) = nullptr;
  AnyEvent& (*event)(void* event) = nullptr;
  const std::type_info* told = nullptr;  // type of the event's only argument; none: it hasn't exactly one

  const FieldType* element = nullptr;
  size_t elementSize = 0;
  // Replaces the elements of the list by `count` new ones, and returns the first.
  void* (*renew)(void* list, size_t count) = nullptr;
  size_t (*count)(const void* list) = nullptr;
  const void* (*first)(const void* list) = nullptr;

  const RecordType* record = nullptr;
};

struct RecordType {
  std::string_view names;
  std::vector<const FieldType*> types;
  void (*addresses)(void* record, void** fields) = nullptr;  // sets the fields' addresses, in the order of `names`

  std::vector<std::string_view> fieldNames() const;
  std::vector<void*> addressesIn(void* record) const;
};

// Throws std::runtime_error with what is wrong. The search for an object that `from` names begins below `owner`, then
// goes on below the parent of `owner`, and so on.
void readField(const FieldType& type, const Value& from, void* to, Object& owner);
void copyField(const FieldType& type, const void* from, void* to, const Copies& copies);
void copyRecord(const RecordType& type, void* from, void* to, const Copies& copies);

// Points a reference at an object or at its component of the right type; false if there is none.
bool referField(const FieldType& type, void* reference, Object& target);
// Fills a list with references to all targets that have the list's type, or a component of it.
void referList(const FieldType& type, void* list, const std::vector<Object*>& targets);

// Templates write the field m_Title as Title or title.
bool isFieldNamed(std::string_view field, std::string_view written);

template <class T> const FieldType& fieldType();

template <class... Fields> struct TypeList {
  static std::vector<const FieldType*> types() { return {&fieldType<Fields>()...}; }
};
struct ListTypes {
  template <class... Fields> TypeList<Fields...> operator()(Fields&...) const { return {}; }
};

template <class T> const RecordType& recordType() {
  using Types = decltype(std::declval<T&>().withFields(ListTypes{}));
  static const RecordType type{
      T::FIELD_NAMES, Types::types(), [](void* record, void** out) {
        static_cast<T*>(record)->withFields([&](auto&... fields) { ((*out++ = &fields), ...); });
      }};
  return type;
}

namespace field {
template <class T> constexpr bool isReference = false;
template <class T> constexpr bool isReference<Ref<T>> = true;
template <class T> constexpr bool isReference<OptionalRef<T>> = true;
template <class T> constexpr bool isList = false;
template <class T> constexpr bool isList<std::vector<T>> = true;

template <class E> void readNamed(const Value& from, E& to) {
  using Number = std::underlying_type_t<E>;
  Number all = 0;
  std::string_view rest = from.text;
  do {
    size_t bar = FlagSet<E> ? rest.find('|') : rest.npos;
    auto member = named<E>(rest.substr(0, bar));
    if (!member) expected("one of " + std::string(memberNames(to)), from);
    all = Number(all | Number(*member));
    rest = bar == rest.npos ? "" : rest.substr(bar + 1);
  } while (!rest.empty());
  to = E(all);
}

template <class T> void readValue(const Value& from, void* to) {
  T& value = *static_cast<T*>(to);
  if constexpr (requires { read(from, value); }) {
    read(from, value);
  } else if constexpr (std::is_integral_v<T>) {
    constexpr auto most = std::min<unsigned long long>(std::numeric_limits<T>::max(), LLONG_MAX);
    value = T(readInteger(from, std::numeric_limits<T>::min(), (long long)most));
  } else {
    constexpr bool isNamed = requires { memberNames(value); };
    static_assert(isNamed, "templates can't write this type of field: give it a read(const Value&, T&)");
    readNamed(from, value);
  }
}

template <class T> FieldType describe() {
  FieldType type;
  if constexpr (isReference<T>) {
    using Target = typename T::Target;
    type.refer = [](void* reference, Referable* to) {
      T& field = *static_cast<T*>(reference);
      field = dynamic_cast<Target*>(to);
      return field.get() != nullptr;
    };
    type.referred = [](const void* reference) { return static_cast<const T*>(reference)->handle(); };
    type.target = &typeid(Target);
    type.isOptional = std::is_same_v<T, OptionalRef<Target>>;
  } else if constexpr (std::is_base_of_v<AnyEvent, T>) {
    type.connect = [](void* event, const Wire& wire) { static_cast<T*>(event)->connect(wire); };
    type.event = [](void* event) -> AnyEvent& { return *static_cast<T*>(event); };
    type.told = T::told();
  } else if constexpr (isList<T>) {
    using Element = typename T::value_type;
    static_assert(!std::is_same_v<Element, bool>, "a vector of bool has no elements to point at; use uint8_t");
    type.element = &fieldType<Element>();
    type.elementSize = sizeof(Element);
    type.renew = [](void* list, size_t count) -> void* {
      T& field = *static_cast<T*>(list);
      field = T(count);
      return field.data();
    };
    type.count = [](const void* list) { return static_cast<const T*>(list)->size(); };
    type.first = [](const void* list) -> const void* { return static_cast<const T*>(list)->data(); };
  } else if constexpr (Record<T>) {
    type.record = &recordType<T>();
  } else {
    type.read = readValue<T>;
  }
  if constexpr (!isList<T> && !Record<T> && !std::is_base_of_v<AnyEvent, T>)
    type.copy = [](const void* from, void* to) { *static_cast<T*>(to) = *static_cast<const T*>(from); };
  return type;
}
}  // namespace field

template <class T> const FieldType& fieldType() {
  static const FieldType type = field::describe<T>();
  return type;
}

}  // namespace engine
