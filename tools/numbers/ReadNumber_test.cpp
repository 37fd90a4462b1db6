/*
 * Pins down what readNumber takes from a text, where it stops and what it does to the variable
 * when it fails. The first test runs a table of texts through the form for double. The second uses
 * the form for float, once with an end that lies inside the text and once with a number beyond the
 * range.
 */
#include "tools/numbers/ReadNumber.h"

#include <doctest/doctest.h>

TEST_CASE("a number is read up to what can't belong to it; what begins otherwise is none") {
  struct Case {
    std::string_view text;
    double number;
    std::string_view rest;
  };
  // `read` starts with this value, so the check of the number also shows that a failed read leaves
  // the variable alone. No text in the table may stand for -99 itself.
  constexpr double NONE = -99;
  for (const auto& [text, number, rest] : std::vector<Case>{{"0.25", 0.25, ""},
                                                            {"-.5,2", -0.5, ",2"},
                                                            {"1e3", 1000, ""},
                                                            {"1e", 1, "e"},
                                                            {"0x10", 0, "x10"},  // width x height, not hexadecimal
                                                            {"3-2", 3, "-2"},
                                                            {"16777217", 16777217, ""},
                                                            {"", NONE, ""},
                                                            {"+1", NONE, "+1"},
                                                            {" 1", NONE, " 1"},
                                                            {"Infection", NONE, "Infection"},
                                                            {"nan", NONE, "nan"}}) {
    CAPTURE(text);
    double read = NONE;
    const auto [next, error] = readNumber(text.data(), text.data() + text.size(), read);
    CHECK(read == number);
    CHECK(std::string_view(next, text.data() + text.size()) == rest);
    CHECK((error == std::errc{}) == (number != NONE));
  }
}

TEST_CASE("a number that is cut out of a text ends where it was cut, and one too large for its kind is refused") {
  const std::string_view text = "123456";
  float part = 0;
  CHECK(readNumber(text.data(), text.data() + 3, part).ptr == text.data() + 3);
  CHECK(part == 123);
  // A float ends near 3.4e38, so this is well written but too large; `part` keeps the 123 from
  // before.
  const std::string_view huge = "1e39";
  CHECK(readNumber(huge.data(), huge.data() + huge.size(), part).ec == std::errc::result_out_of_range);
  CHECK(part == 123);
}
