/*
 * Shortens names for display and removes repeated characters, both on whole code points, so that
 * no UTF-8 sequence is cut in two.
 */
#include "framework/basics/Unicode.h"

#include <unordered_set>

#include "engine/core/Utf8.h"

namespace Corvane::Core {

std::string shownName(std::string_view name) {
  constexpr size_t MOST = 16;  // characters
  std::u32string shown = engine::characters(name);
  // Control characters and the separators U+2028 and U+2029 go before the cut, so they don't use
  // up the 16.
  std::erase_if(shown, [](char32_t c) { return c < ' ' || (c >= 0x7F && c < 0xA0) || c == 0x2028 || c == 0x2029; });
  return engine::utf8(std::u32string_view(shown).substr(0, MOST));
}

std::u32string distinct(std::u32string_view characters) {
  std::u32string result;
  std::unordered_set<char32_t> seen;
  for (char32_t character : characters)
    if (seen.insert(character).second) result += character;
  return result;
}

}  // namespace Corvane::Core
