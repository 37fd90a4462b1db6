#include "framework/basics/Unicode.h"

#include <unordered_set>

namespace Corvane::Core {

std::u32string characters(std::string_view text) {
  std::u32string result;
  for (size_t i = 0; i < text.size();) {
    auto first = static_cast<unsigned char>(text[i++]);
    int more = first < 0x80                    ? 0
               : first >= 0xF0 && first < 0xF8 ? 3
               : first >= 0xE0 && first < 0xF0 ? 2
               : first >= 0xC2 && first < 0xE0 ? 1
                                               : -1;
    if (more < 0) continue;
    char32_t character = more == 0 ? first : char32_t(first & (0x3F >> more));
    for (; more > 0 && i < text.size() && (text[i] & 0xC0) == 0x80; more--)
      character = character << 6 | char32_t(text[i++] & 0x3F);
    if (more == 0 && character <= 0x10FFFF && (character < 0xD800 || character > 0xDFFF)) result += character;
  }
  return result;
}

std::string utf8(std::u32string_view characters) {
  std::string result;
  for (char32_t c : characters) {
    int more = c < 0x80 ? 0 : c < 0x800 ? 1 : c < 0x10000 ? 2 : 3;
    result += char(more == 0 ? c : (~(0x7Fu >> more) & 0xFF) | c >> 6 * more);
    while (more-- > 0) result += char(0x80 | (c >> 6 * more & 0x3F));
  }
  return result;
}

std::string shownName(std::string_view name) {
  constexpr size_t MOST = 16;  // the game's own have up to 12
  std::u32string shown = characters(name);
  std::erase_if(shown, [](char32_t c) { return c < ' ' || (c >= 0x7F && c < 0xA0) || c == 0x2028 || c == 0x2029; });
  return utf8(std::u32string_view(shown).substr(0, MOST));
}

std::u32string distinct(std::u32string_view characters) {
  std::u32string result;
  std::unordered_set<char32_t> seen;
  for (char32_t character : characters)
    if (seen.insert(character).second) result += character;
  return result;
}

}  // namespace Corvane::Core
