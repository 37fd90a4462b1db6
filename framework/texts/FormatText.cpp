#include "framework/texts/FormatText.h"

#include <algorithm>
#include <charconv>

#include "engine/core/Utf8.h"

namespace Corvane::Core {

TextArgument::TextArgument(double number) : m_IsNumber(true) {
  char text[32];
  m_Text.assign(text, std::to_chars(text, text + sizeof text, float(number)).ptr);
}

// Keeps a name's direction of writing from changing that of the sentence around it. Otherwise a sentence that begins
// with an Arabic name would be read from the right, and "A removed B" would say that B removed A.
static std::string closed(const std::string& text) {
  constexpr std::string_view POP = "\u202C", POP_ISOLATE = "\u2069", ISOLATE = "\u2068";
  std::vector<std::string_view> open;  // for each open mark, the one that closes it
  for (size_t i = text.find('\xE2'); i < text.size(); i = text.find('\xE2', i + 1)) {
    const std::string_view mark = std::string_view(text).substr(i, 3);
    if (mark == "\u202A" || mark == "\u202B" || mark == "\u202D" || mark == "\u202E") open.push_back(POP);
    else if (mark == "\u2066" || mark == "\u2067" || mark == "\u2068") open.push_back(POP_ISOLATE);
    else if (!open.empty() && mark == open.back()) open.pop_back();
  }
  std::string result = text;
  for (; !open.empty(); open.pop_back()) result += open.back();
  if (std::ranges::any_of(engine::characters(text), engine::isRightToLeft))
    result.insert(0, ISOLATE).append(POP_ISOLATE);
  return result;
}

std::string TextArgument::written(std::string_view how) const {
  if (!m_IsNumber) return closed(m_Text);
  if (!how.starts_with('D')) return m_Text;
  size_t digits = 0, sign = m_Text.starts_with('-');
  std::from_chars(how.data() + 1, how.data() + how.size(), digits);
  std::string text = m_Text;
  if (text.size() - sign < std::min<size_t>(digits, 20)) text.insert(sign, digits - (text.size() - sign), '0');
  return text;
}

std::string formatText(std::string_view format, std::span<const TextArgument> arguments) {
  std::string result;
  for (size_t i = 0; i < format.size(); i++) {
    char c = format[i];
    if ((c == '{' || c == '}') && i + 1 < format.size() && format[i + 1] == c) {
      result += format[i++];
      continue;
    }
    size_t end = c == '{' ? format.find('}', i) : format.npos, index = 0;
    if (end != format.npos) {
      std::string_view place = format.substr(i + 1, end - i - 1);
      auto [rest, error] = std::from_chars(place.data(), place.data() + place.size(), index);
      std::string_view how = place.substr(size_t(rest - place.data()));
      if (error == std::errc{} && index < arguments.size() && (how.empty() || how[0] == ':')) {
        result += arguments[index].written(how.empty() ? how : how.substr(1));
        i = end;
        continue;
      }
    }
    result += c;
  }
  return result;
}

}  // namespace Corvane::Core
