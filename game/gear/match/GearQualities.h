#pragma once
#include <algorithm>
#include <string_view>

// The names of the qualities, the lowest first, as the tables of crates (crate-*.json) write them. Qualities that
// differ only in their "+" have the same colour.
inline constexpr std::string_view GEAR_QUALITY_NAMES[] = {"Basic",       "Common",       "Rare",      "Epic",
                                                          "Epic+",       "Epic++",       "Legendary", "Legendary+",
                                                          "Legendary++", "Legendary+++", "Mythic"};

inline int gearPluses(int quality) {
  return quality < 0 ? 0 : int(std::ranges::count(GEAR_QUALITY_NAMES[quality], '+'));
}
