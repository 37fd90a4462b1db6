/*
 * Fills places such as {0} or {1:D3} with arguments that already became text when they were
 * constructed. formatText goes through the format once and leaves what it can't fill as it stands,
 * so a bad place never fails.
 */
#include "framework/core/FormatText.h"

#include <charconv>

namespace Corvane::Core {

TextArgument::TextArgument(double number) : m_IsNumber(true) {
  char text[32];
  // As a float the shortest text is found: 0.1 + 0.2 gives 0.3, not 0.30000000000000004.
  m_Text.assign(text, std::to_chars(text, text + sizeof text, float(number)).ptr);
}

std::string TextArgument::written(std::string_view how) const {
  if (!m_IsNumber || !how.starts_with('D')) return m_Text;
  size_t digits = 0, sign = m_Text.starts_with('-');
  std::from_chars(how.data() + 1, how.data() + how.size(), digits);
  std::string text = m_Text;
  // Zeros go behind the sign, which doesn't count as a digit: -7 with D3 becomes -007.
  if (text.size() - sign < std::min<size_t>(digits, 20)) text.insert(sign, digits - (text.size() - sign), '0');
  return text;
}

std::string formatText(std::string_view format, std::span<const TextArgument> arguments) {
  std::string result;
  for (size_t i = 0; i < format.size(); i++) {
    char c = format[i];
    // A doubled brace stands for one brace, so {{0}} gives {0}.
    if ((c == '{' || c == '}') && i + 1 < format.size() && format[i + 1] == c) {
      result += format[i++];
      continue;
    }
    size_t end = c == '{' ? format.find('}', i) : format.npos, index = 0;
    if (end != format.npos) {
      std::string_view place = format.substr(i + 1, end - i - 1);
      auto [rest, error] = std::from_chars(place.data(), place.data() + place.size(), index);
      std::string_view how = place.substr(size_t(rest - place.data()));
      // {name}, or {5} with two arguments, fails here, and its brace is copied like any other
      // letter.
      if (error == std::errc{} && index < arguments.size() && (how.empty() || how[0] == ':')) {
        result += arguments[index].written(how.empty() ? how : how.substr(1));
        // Goes on behind the place, so braces within an argument aren't filled in turn.
        i = end;
        continue;
      }
    }
    result += c;
  }
  return result;
}

}  // namespace Corvane::Core
