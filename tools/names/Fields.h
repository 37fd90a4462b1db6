#pragma once
// A type whose fields are read and written one by one lists them once:
//
//   struct Bleeding {
//     int32_t endFrame;
//     PlayerRef source;
//     FIELDS(endFrame, source)
//   };
//
// With this list, such a type can be saved, sent, compared by checksum, printed, and filled in from files of `content`.

#include <string_view>

#define FIELDS(...)                                                                              \
  static constexpr std::string_view FIELD_NAMES = #__VA_ARGS__;                                  \
  template <class Visit> constexpr auto withFields(Visit&& visit) { return visit(__VA_ARGS__); } \
  template <class Visit> constexpr auto withFields(Visit&& visit) const { return visit(__VA_ARGS__); }

template <class T>
concept Record = requires {
  T::FIELD_NAMES;
};
