#pragma once
// What a number in a record means, for whoever shows it. It is said once, below the record:
//
//   template <> inline constexpr TimestampAttribute Corvane::Core::fieldMarker<&Offer::endTime>{"never"};

#include <string_view>

namespace Corvane::Core {

struct DurationAttribute {};

struct TimestampAttribute {
  std::string_view minusLabel;  // shown in place of a negative time
  bool allowZero = true;

  constexpr TimestampAttribute() = default;
  constexpr TimestampAttribute(std::string_view minusLabel, bool allowZero = false)
      : minusLabel(minusLabel), allowZero(allowZero) {}
};

template <auto Field> inline constexpr std::nullptr_t fieldMarker = nullptr;  // an ordinary number

}  // namespace Corvane::Core
