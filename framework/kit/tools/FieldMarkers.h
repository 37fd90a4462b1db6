#pragma once
// Says what a number in a record means, so that tools can show it properly. This is declared once, below the record:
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

// Without a marker, a field is an ordinary number.
template <auto Field> inline constexpr std::nullptr_t fieldMarker = nullptr;

}  // namespace Corvane::Core
