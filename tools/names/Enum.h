#pragma once
// An enumeration whose members are known by name at run time (log texts, tables, dumps). Members count from 0.
//
//   ENUM(ItemType, uint8_t, Unknown, CommonItem, Gadget)
//   nameOf(ItemType::Gadget) == "Gadget";  named<ItemType>("Gadget") == ItemType::Gadget

#include <cstdint>
#include <optional>
#include <string_view>
#include <type_traits>

#define ENUM(Name, Number, ...)             \
  enum class Name : Number { __VA_ARGS__ }; \
  constexpr std::string_view memberNames(Name) { return #__VA_ARGS__; }

// "?" for a number that no member has.
template <class E> constexpr std::string_view nameOf(E value) {
  std::string_view rest = memberNames(value);
  for (auto number = static_cast<std::underlying_type_t<E>>(value); number != 0; number--) {
    size_t comma = rest.find(',');
    if (comma == rest.npos) return "?";
    rest.remove_prefix(comma + 2);
  }
  return rest.substr(0, rest.find(','));
}

template <class E> constexpr int memberCount() {
  int count = 1;
  for (char c : memberNames(E{})) count += c == ',';
  return count;
}

template <class E> constexpr std::optional<E> named(std::string_view name) {
  for (int number = 0; number < memberCount<E>(); number++)
    if (nameOf(static_cast<E>(number)) == name) return static_cast<E>(number);
  return std::nullopt;
}

// Sets of flags: `FLAGS(DenyAimIndicators)` after the enumeration gives it | & ~ and has().
#define FLAGS(Name) \
  constexpr bool isFlags(Name) { return true; }
template <class E>
concept FlagSet = requires(E e) {
  isFlags(e);
};

template <FlagSet E> constexpr E operator|(E a, E b) {
  return E(std::underlying_type_t<E>(a) | std::underlying_type_t<E>(b));
}
template <FlagSet E> constexpr E operator&(E a, E b) {
  return E(std::underlying_type_t<E>(a) & std::underlying_type_t<E>(b));
}
template <FlagSet E> constexpr E operator~(E a) { return E(~std::underlying_type_t<E>(a)); }
template <FlagSet E> constexpr E& operator|=(E& a, E b) { return a = a | b; }
template <FlagSet E> constexpr E& operator&=(E& a, E b) { return a = a & b; }
template <FlagSet E> constexpr bool has(E set, E any) { return (set & any) != E{}; }
