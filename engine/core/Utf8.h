#pragma once

#include <string>
#include <string_view>

namespace engine {

// Texts are in UTF-8.
std::u32string characters(std::string_view text);       // leaves out damaged characters
std::u32string shownCharacters(std::string_view text);  // has U+FFFD in place of damaged characters
std::string utf8(std::u32string_view characters);

// These don't depend on the device's language: by Turkish rules, "i" would become "İ".
char32_t lowerCase(char32_t character);
char32_t upperCase(char32_t character);

bool isRightToLeft(char32_t character);  // Hebrew, Arabic and similar scripts

}  // namespace engine
