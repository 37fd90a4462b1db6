#pragma once
#include <string_view>
#include <utility>

namespace Corvane::Core {

struct FuzzySearch {
  // How well a pattern fits a text, and whether it fits at all: the text must have all of the pattern's letters, in the
  // same order. Letters that follow each other, begin a word or are capitals count more.
  static std::pair<int, bool> CalculateScore(std::string_view text, std::string_view pattern);
};

}  // namespace Corvane::Core
