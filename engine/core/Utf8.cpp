/*
 * Decoding and encoding of text, and case mapping for single characters. Both decoders run the
 * same loop in decoded() and differ only in what they add for a damaged sequence: nothing, or
 * U+FFFD. utf8() goes the other way and gives back the same bytes for undamaged text.
 */
#include "engine/core/Utf8.h"

#include <locale.h>
#include <wctype.h>

namespace engine {

static std::u32string decoded(std::string_view text, std::u32string_view forDamage) {
  std::u32string result;
  for (size_t i = 0; i < text.size();) {
    const auto first = uint8_t(text[i++]);
    // Counts the bytes that must follow. 0x80 to 0xc1 and 0xf8 upward can't begin a character and
    // get -1.
    int more = first < 0x80                    ? 0
               : first >= 0xf0 && first < 0xf8 ? 3
               : first >= 0xe0 && first < 0xf0 ? 2
               : first >= 0xc2 && first < 0xe0 ? 1
                                               : -1;
    const char32_t least = more == 3 ? 0x10000 : more == 2 ? 0x800 : 0;  // smaller ones need fewer bytes
    // Keeps the payload bits of the first byte: 0xe2 has more == 2, so the mask is 0x0f and 2
    // remains.
    char32_t character = more <= 0 ? first : first & (0x3f >> more);
    // Stops at a byte that doesn't continue the character, so that this byte is read as the next
    // beginning; more then stays above 0, which marks the damage.
    for (; more > 0 && i < text.size() && (text[i] & 0xc0) == 0x80; more--)
      character = character << 6 | (text[i++] & 0x3f);
    const bool isHalf = character >= 0xd800 && character < 0xe000;  // half of a UTF-16 pair, so no character
    if (more == 0 && character >= least && character < 0x110000 && !isHalf) result += character;
    else result += forDamage;
  }
  return result;
}
std::u32string characters(std::string_view text) { return decoded(text, U""); }
std::u32string shownCharacters(std::string_view text) { return decoded(text, U"\ufffd"); }

std::string utf8(std::u32string_view characters) {
  std::string result;
  for (char32_t c : characters) {
    int more = c < 0x80 ? 0 : c < 0x800 ? 1 : c < 0x10000 ? 2 : 3;
    // The first byte has a 1 bit for each byte of the sequence: é (0xe9) has more == 1, giving
    // 0xc0 | 3 = 0xc3, then 0xa9.
    result += char(more == 0 ? c : (~(0x7fu >> more) & 0xff) | c >> 6 * more);
    while (more-- > 0) result += char(0x80 | (c >> 6 * more & 0x3f));
  }
  return result;
}

static locale_t unicodeLocale() {
  // Made once, at the first use. If that fails it stays null, and characters keep their case.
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
