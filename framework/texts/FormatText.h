#pragma once
#include <span>
#include <string>
#include <string_view>

namespace Corvane::Core {

// What is put into a text: a number, or another text.
class TextArgument {
 public:
  template <std::integral Number> TextArgument(Number number) : m_Text(std::to_string(number)), m_IsNumber(true) {}
  TextArgument(double number);
  TextArgument(std::string text) : m_Text(std::move(text)) {}
  TextArgument(std::string_view text) : m_Text(text) {}
  TextArgument(const char* text) : m_Text(text) {}

  std::string written(std::string_view how) const;  // "D2": a whole number with at least two digits

 private:
  std::string m_Text;
  bool m_IsNumber = false;
};

// Puts the arguments in the places of "{0}" and "{1:D2}"; "{{" is a brace. A place without an argument stays as it is,
// so that a mistake in a translation is seen and does no harm.
std::string formatText(std::string_view format, std::span<const TextArgument> arguments);

}  // namespace Corvane::Core
