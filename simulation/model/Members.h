#pragma once
// Checks that each enumeration in a record holds one of its members: rules look things up by them, and a record from
// another device may hold any number.

#include <ranges>

#include "lockstep/state/Heap.h"
#include "lockstep/state/Record.h"
#include "tools/names/Enum.h"

template <class T> constexpr bool isHeapList = false;
template <class T> constexpr bool isHeapList<HeapList<T>> = true;

// True for flags, and for enumerations that convert to a number: they may hold any number. Any other enumeration must
// be defined with ENUM: without the list of its members, hasOnlyMembers doesn't compile.
template <class T> constexpr bool isAnyNumber = FlagSet<T> || (std::is_enum_v<T> && std::is_convertible_v<T, int64_t>);

template <class T> bool hasOnlyMembers(const T& value, Heap& heap) {
  if constexpr (isAnyNumber<T>) return true;
  else if constexpr (std::is_enum_v<T>) {
    constexpr int COUNT = memberCount<T>();
    const int64_t number = std::underlying_type_t<T>(value);
    return number >= 0 && number < COUNT;
  } else if constexpr (Record<T>) {
    return value.withFields([&](const auto&... fields) { return (true && ... && hasOnlyMembers(fields, heap)); });
  } else if constexpr (requires { value.Field(); }) {
    bool isSound = true;
    value.visit([&](const auto& member) { isSound = hasOnlyMembers(member, heap); });
    return isSound;
  } else if constexpr (isHeapList<T>) {
    T list = value;
    return hasOnlyMembers(ListView(heap, list), heap);
  } else if constexpr (std::ranges::range<const T>) {
    return std::ranges::all_of(value, [&](const auto& element) { return hasOnlyMembers(element, heap); });
  } else {
    return true;
  }
}
