#pragma once
#include <string>
#include <string_view>

namespace Corvane::Core {

// The name that another device sends for its player, made fit to be shown: one line of at most 16 characters.
std::string shownName(std::string_view name);

// Each character once, in the order of its first appearance.
std::u32string distinct(std::u32string_view characters);

}  // namespace Corvane::Core
