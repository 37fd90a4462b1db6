#include "engine/core/Letters.h"

#include <locale.h>
#include <wctype.h>

namespace engine {

static locale_t unicodeLocale() {
  static locale_t locale = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
  return locale;
}
char32_t lowerCase(char32_t character) {
  return unicodeLocale() ? char32_t(towlower_l(wint_t(character), unicodeLocale())) : character;
}
char32_t upperCase(char32_t character) {
  return unicodeLocale() ? char32_t(towupper_l(wint_t(character), unicodeLocale())) : character;
}

bool isRightToLeft(char32_t character) {
  return (character >= 0x590 && character < 0x900) || (character >= 0xfb1d && character < 0xfefd);
}

}  // namespace engine
