#pragma once

namespace engine {

// The same on each device: in its own language, a Turkish one would write "İ" for "i".
char32_t lowerCase(char32_t character);
char32_t upperCase(char32_t character);

bool isRightToLeft(char32_t character);  // Hebrew, Arabic and their neighbours

}  // namespace engine
