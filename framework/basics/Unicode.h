#pragma once
#include <string>
#include <string_view>

namespace Corvane::Core {

// What another device says that its player is called, as far as it may be seen: one line of 16 characters.
std::string shownName(std::string_view name);

// Each character once, in the order of its first appearance.
std::u32string distinct(std::u32string_view characters);

}  // namespace Corvane::Core
