/*
 * Writes values as log text and puts them into the numbered places of a pattern.
 */
#include "simulation/model/Log.h"

std::string textOf(int64_t value) { return std::to_string(value); }
std::string textOf(Fixed value) { return value.text(); }
std::string textOf(Vec2 value) { return "(" + textOf(value.x) + ", " + textOf(value.y) + ")"; }
std::string textOf(EntityRef value) { return "E." + std::to_string(value.index) + "." + std::to_string(value.version); }
std::string textOf(PlayerRef value) {
  return "[Player:" + (value.valid() ? std::to_string(value.slot()) : "None") + "]";
}

std::string formatted(std::string_view pattern, std::initializer_list<std::string> values) {
  std::string text;
  for (size_t i = 0; i < pattern.size(); i++) {
    // A place is a brace, one digit and a brace. Anything else gets a number past the values and
    // is copied as it stands: with one value, "{0}" is replaced but "{1}" stays.
    size_t number = i + 2 < pattern.size() && pattern[i] == '{' && pattern[i + 2] == '}' ? size_t(pattern[i + 1] - '0')
                                                                                         : values.size();
    if (number < values.size()) {
      text += values.begin()[number];
      i += 2;
    } else text += pattern[i];
  }
  return text;
}
