#pragma once
#include <algorithm>
#include <string_view>

// The names of the qualities, as in the sheets of crates. Each "+" is a step within one colour.
inline constexpr std::string_view GEAR_QUALITY_NAMES[] = {"Basic",       "Common",       "Rare",      "Epic",
                                                          "Epic+",       "Epic++",       "Legendary", "Legendary+",
                                                          "Legendary++", "Legendary+++", "Mythic"};

inline int gearPluses(int quality) {
  return quality < 0 ? 0 : int(std::ranges::count(GEAR_QUALITY_NAMES[quality], '+'));
}
