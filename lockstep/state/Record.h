#pragma once
// A record is a plain struct that lists its fields once:
//
//   struct Bleeding {
//     int32_t endFrame;
//     PlayerRef source;
//     FIELDS(endFrame, source)
//   };
//
// Streaming, checksum, value hash and text dump follow from that list. Its order is the order on the wire and in
// memory; the value hash takes the fields by name, upper case before lower case.

#include <array>
#include <string_view>
#include <type_traits>

#include "lockstep/state/Refs.h"
#include "lockstep/streams/FrameSerializer.h"

#define FIELDS(...)                                                                              \
  static constexpr std::string_view FIELD_NAMES = #__VA_ARGS__;                                  \
  template <class Visit> constexpr auto withFields(Visit&& visit) { return visit(__VA_ARGS__); } \
  template <class Visit> constexpr auto withFields(Visit&& visit) const { return visit(__VA_ARGS__); }

template <class T>
concept Record = requires { T::FIELD_NAMES; };

inline void serialize(EntityRef& ref, FrameSerializer& s) { s.value(ref.index); s.value(ref.version); }
inline void serialize(PlayerRef& ref, FrameSerializer& s) { s.value(ref.stored); }
inline void serialize(AssetRef& ref, FrameSerializer& s) { s.value(ref.Id); }
inline void serialize(Bool32& flag, FrameSerializer& s) { s.value(flag.value); }

template <class T>
  requires requires(T& v, FrameSerializer& s) { s.value(v); }
void serialize(T& value, FrameSerializer& s) { s.value(value); }

template <class T>
  requires std::is_enum_v<T>
void serialize(T& value, FrameSerializer& s) {
  auto number = static_cast<std::underlying_type_t<T>>(value);
  s.value(number);
  value = static_cast<T>(number);
}

template <Record T> void serialize(T& record, FrameSerializer& s);

template <class T, size_t N> void serialize(std::array<T, N>& elements, FrameSerializer& s) {
  for (T& element : elements) serialize(element, s);
}

template <Record T> void serialize(T& record, FrameSerializer& s) {
  record.withFields([&](auto&... fields) { (serialize(fields, s), ...); });
}

// True when the listed fields, in this order, fill the struct: a field left out of FIELDS doesn't compile
// where this is asserted (the registry does so for each component).
template <Record T> constexpr bool listsAllFields() {
  size_t end = 0;
  auto place = [&end](size_t size, size_t alignment) { end = (end + alignment - 1) / alignment * alignment + size; };
  T record{};
  record.withFields([&](auto&... fields) { (place(sizeof fields, alignof(std::remove_reference_t<decltype(fields)>)), ...); });
  place(0, alignof(T));
  return end == sizeof(T) || (end == 0 && std::is_empty_v<T>);
}
