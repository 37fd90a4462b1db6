#pragma once
// Whether each enumeration in a record has one of its members. Rules look things up by them, and what comes from
// another device may have any number.

#include <ranges>

#include "lockstep/state/Heap.h"
#include "lockstep/state/Record.h"
#include "tools/names/Enum.h"

template <class T> constexpr bool isHeapList = false;
template <class T> constexpr bool isHeapList<HeapList<T>> = true;

template <class T> bool hasOnlyMembers(const T& value, Heap& heap) {
  if constexpr (std::is_enum_v<T>) {
    if constexpr (FlagSet<T> || !requires { memberNames(value); }) return true;
    else {
      constexpr int COUNT = memberCount<T>();
      const int64_t number = std::underlying_type_t<T>(value);
      return number >= 0 && number < COUNT;
    }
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
