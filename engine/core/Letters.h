#pragma once

#include <string>
#include <string_view>

namespace engine {

// Texts are in UTF-8.
std::u32string characters(std::string_view text);       // without what is damaged
std::u32string shownCharacters(std::string_view text);  // with U+FFFD in its place
std::string utf8(std::u32string_view characters);

// The same on each device: in its own language, a Turkish one would write "İ" for "i".
char32_t lowerCase(char32_t character);
char32_t upperCase(char32_t character);

bool isRightToLeft(char32_t character);  // Hebrew, Arabic and their neighbours

}  // namespace engine
