/*
 * Goes through the text once and takes the pattern's letters in order, whatever their case. The
 * score of the latest match stays open, so that a later, better place of the same letter can
 * replace it. "ab" in "a_b" gets 10 for each letter, as both begin a word, and loses 1 for the
 * underscore: 19.
 */
#include "framework/kit/tools/FuzzySearch.h"

#include "engine/core/Utf8.h"

namespace Corvane::Core {

std::pair<int, bool> FuzzySearch::CalculateScore(std::string_view text, std::string_view pattern) {
  constexpr int ADJACENCY = 5, SEPARATOR = 10, CAMEL = 10, LEADING = -3, MOST_LEADING = -9, UNMATCHED = -1;
  std::u32string letters = engine::characters(text), wanted = engine::characters(pattern);
  int score = 0, bestScore = 0;
  // The latest letter that was found, in lower case. Its best place in the text is known only when the next letter is
  // found.
  char32_t best = 0;
  size_t matched = 0;
  bool wasMatched = false, wasLower = false, wasSeparator = true;
  auto settle = [&] {
    score += std::exchange(bestScore, 0);
    best = 0;
  };

  for (size_t i = 0; i < letters.size(); i++) {
    char32_t letter = letters[i], lower = engine::lowerCase(letter), upper = engine::upperCase(letter);
    char32_t next = matched < wanted.size() ? engine::lowerCase(wanted[matched]) : 0;
    bool isNext = next && next == lower, isRematch = best && best == lower;
    // If the pattern wants the same letter twice, the first is settled at once; otherwise the
    // second would count as its replacement.
    if (best && (isNext || next == best)) settle();
    if (isNext || isRematch) {
      if (matched == 0) score += std::max(int(i) * LEADING, MOST_LEADING);
      int worth = (wasMatched ? ADJACENCY : 0) + (wasSeparator ? SEPARATOR : 0) +
                  (wasLower && letter == upper && lower != upper ? CAMEL : 0);
      if (isNext) matched++;
      if (worth >= bestScore) {
        // The place given up now counts as an unmatched letter.
        if (best) score += UNMATCHED;
        best = lower;
        bestScore = worth;
      }
      wasMatched = true;
    } else {
      score += UNMATCHED;
      wasMatched = false;
    }
    wasLower = letter == lower && lower != upper;
    wasSeparator = letter == '_' || letter == ' ';
  }
  settle();
  return {score, matched == wanted.size()};
}

}  // namespace Corvane::Core
