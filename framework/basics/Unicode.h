#pragma once
#include <string>
#include <string_view>

#include "engine/core/Letters.h"

namespace Corvane::Core {

// The characters of a text in UTF-8. Damaged bytes are left out.
std::u32string characters(std::string_view text);
std::string utf8(std::u32string_view characters);

// What another device says that its player is called, as far as it may be seen: one line of 16 characters.
std::string shownName(std::string_view name);

using engine::lowerCase, engine::upperCase, engine::isRightToLeft;

// Each character once, in the order of its first appearance.
std::u32string distinct(std::u32string_view characters);

}  // namespace Corvane::Core
