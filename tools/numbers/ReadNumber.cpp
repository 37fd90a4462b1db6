#include "tools/numbers/ReadNumber.h"

#include <locale.h>

#include <cmath>
#include <string>

// The functions of C accept more than std::from_chars: blanks, a plus, "0x1p3", "infinity". Such texts are refused, or
// read only up to the part that std::from_chars wouldn't accept.
template <class Number> static std::from_chars_result read(const char* from, const char* end, Number& to,
                                                           Number (*convert)(const char*, char**, locale_t)) {
  static const locale_t plain = newlocale(LC_ALL_MASK, "C", {});  // a phone's own may want "0,25"
  const std::string text(from,
                         std::find_if(from, end, [](char c) { return !std::strchr("0123456789.eE+-", c) || !c; }));
  char* stopped = nullptr;
  const Number number = convert(text.c_str(), &stopped, plain);
  if (stopped == text.c_str() || text[0] == '+') return {from, std::errc::invalid_argument};
  const char* next = from + (stopped - text.c_str());
  if (std::isinf(number)) return {next, std::errc::result_out_of_range};
  to = number;
  return {next, {}};
}

std::from_chars_result readNumber(const char* from, const char* end, float& to) {
  return read(from, end, to, strtof_l);
}
std::from_chars_result readNumber(const char* from, const char* end, double& to) {
  return read(from, end, to, strtod_l);
}
