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
// memory. Only the value hash takes the fields in alphabetical order, upper case before lower case.

#include <array>
#include <string_view>
#include <type_traits>

#include "lockstep/numbers/RandomSession.h"
#include "lockstep/numbers/Vec2.h"
#include "lockstep/state/Refs.h"
#include "lockstep/streams/FrameSerializer.h"
#include "tools/names/Fields.h"

inline void serialize(EntityRef& ref, FrameSerializer& s) {
  s.value(ref.index);
  s.value(ref.version);
}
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

// A type that isn't just written field by field has a method Serialize.
template <class T>
concept HasOwnForm = requires(T& t, FrameSerializer& s) {
  t.Serialize(s);
};
template <HasOwnForm T> void serialize(T& value, FrameSerializer& s) { value.Serialize(s); }

template <Record T>
requires(!HasOwnForm<T>) void serialize(T& record, FrameSerializer& s);

template <class T, size_t N> void serialize(std::array<T, N>& elements, FrameSerializer& s) {
  for (T& element : elements) serialize(element, s);
}

template <Record T>
requires(!HasOwnForm<T>) void serialize(T& record, FrameSerializer& s) {
  record.withFields([&](auto&... fields) { (serialize(fields, s), ...); });
}

// True when the listed fields, in this order, fill the struct: a field left out of FIELDS doesn't compile
// where this is asserted (the registry does so for each component).
template <Record T> constexpr bool listsAllFields() {
  size_t end = 0;
  auto place = [&end](size_t size, size_t alignment) { end = (end + alignment - 1) / alignment * alignment + size; };
  T record{};
  record.withFields(
      [&](auto&... fields) { (place(sizeof fields, alignof(std::remove_reference_t<decltype(fields)>)), ...); });
  place(0, alignof(T));
  return end == sizeof(T) || (end == 0 && std::is_empty_v<T>);
}

// eventHash() combines the value hashes of an event's fields, to tell events apart.
constexpr int32_t valueHash(uint8_t v) { return v; }
constexpr int32_t valueHash(uint16_t v) { return v; }
constexpr int32_t valueHash(int32_t v) { return v; }
constexpr int32_t valueHash(uint32_t v) { return int32_t(v); }
constexpr int32_t valueHash(int8_t v) { return v ^ (int32_t(v) << 8); }
constexpr int32_t valueHash(int16_t v) { return (v & 0xffff) | (int32_t(v) << 16); }
constexpr int32_t valueHash(int64_t v) { return int32_t(v) ^ int32_t(v >> 32); }
constexpr int32_t valueHash(uint64_t v) { return valueHash(int64_t(v)); }
constexpr int32_t valueHash(bool v) { return v; }
constexpr int32_t valueHash(Bool32 v) { return v.value; }
constexpr int32_t valueHash(Fixed v) { return valueHash(v.raw); }
constexpr int32_t valueHash(Vec2 v) { return 16337 + 31 * valueHash(v.x) + valueHash(v.y); }
constexpr int32_t valueHash(EntityRef v) { return v.index * 59209 + v.version; }
constexpr int32_t valueHash(PlayerRef v) { return v.stored; }
constexpr int32_t valueHash(AssetRef v) { return valueHash(v.Id); }
inline int32_t valueHash(const RandomSession& v) { return 16337 + 31 * valueHash(v.state) + valueHash(v.increment); }

template <class T>
requires std::is_enum_v<T>
constexpr int32_t valueHash(T v) { return valueHash(static_cast<std::underlying_type_t<T>>(v)); }

template <Record T> constexpr int32_t valueHash(const T& record);

template <class T, size_t N> constexpr int32_t valueHash(const std::array<T, N>& elements) {
  int32_t h = 0;
  for (const T& element : elements) h = h * 31 + valueHash(element);
  return h;
}

namespace record {
template <size_t N> constexpr std::array<std::string_view, N> names(std::string_view list) {
  std::array<std::string_view, N> result;
  for (std::string_view& name : result) {
    size_t comma = list.find(',');
    name = list.substr(0, comma);
    list = comma == list.npos ? "" : list.substr(comma + 2);
  }
  return result;
}

// The indices of the listed fields, in the order of their names.
template <size_t N> constexpr std::array<size_t, N> byName(std::string_view list) {
  auto all = names<N>(list);
  std::array<size_t, N> order{};
  for (size_t i = 0; i < N; i++) {
    size_t place = 0;
    for (size_t j = 0; j < N; j++) place += all[j] < all[i];
    order[place] = i;
  }
  return order;
}
}  // namespace record

template <Record T> constexpr int32_t valueHash(const T& record, int32_t seed) {
  return record.withFields([seed](const auto&... fields) {
    constexpr size_t N = sizeof...(fields);
    constexpr auto order = record::byName<N>(T::FIELD_NAMES);
    std::array<int32_t, N> hashes{valueHash(fields)...};
    int32_t h = seed;
    for (size_t field : order) h = h * 31 + hashes[field];
    return h;
  });
}

// A record inside another one has a seed of its own: `static constexpr int32_t HASH_SEED = 1249;`
template <Record T> constexpr int32_t valueHash(const T& record) { return valueHash(record, T::HASH_SEED); }
