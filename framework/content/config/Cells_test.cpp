/*
 * Pins down what the number parsers make of good and malformed texts, and which cells readCell
 * reports as malformed. The raw values are in units of 1/65536, so 1 is 65536. The parsers'
 * results for malformed texts are checked as strictly as the others, because matches depend on
 * them.
 */
#include "framework/content/config/Cells.h"

#include <doctest/doctest.h>

using namespace TypeExtensions;

static std::vector<int64_t> raws(const std::vector<Fixed>& numbers) {
  std::vector<int64_t> result;
  for (Fixed number : numbers) result.push_back(number.raw);
  return result;
}

// The two texts that begin with 1.00000762 lie on either side of half of the last bit,
// 0.00000762939453125: the one ending in 6 rounds up to 65537, the one ending in 5 down to 65536.
// "-0.5" checks that the sign survives a whole part of zero.
TEST_CASE("Decimal texts become the same number on every device") {
  struct {
    const char* text;
    int64_t raw;
  } cases[] = {{"2", 131072},
               {"0.5", 32768},
               {"0,5", 32768},
               {"0.1", 6554},
               {"1.0000076293946", 65537},
               {"1.0000076293945", 65536},
               {"7.", 458752},
               {".5", 32768},
               {"abc", 0},
               {"1.2.3", 65536},
               {"1.5 ", 98304},
               {"-2.75", -180224},
               {"-0.5", -32768},
               {"", 0}};
  for (auto& c : cases) {
    CAPTURE(c.text);
    CHECK(FPFromStringExact(c.text).raw == c.raw);
  }
}

TEST_CASE("Lists of numbers") {
  constexpr int64_t ONE = 65536;
  // A minimum length doesn't lengthen an empty text's single zero, but it does repeat the last
  // number of a text that has one.
  CHECK(raws(FPArrayFromStringExact("", 3)) == std::vector<int64_t>{0});
  CHECK(raws(FPArrayFromStringExact("4", 3)) == std::vector<int64_t>{4 * ONE, 4 * ONE, 4 * ONE});
  CHECK(raws(FPArrayFromStringExact("[1, 2]", 4)) == std::vector<int64_t>{ONE, 2 * ONE, 2 * ONE, 2 * ONE});
  CHECK(raws(FPArrayFromStringExact("[1,,3]")) == std::vector<int64_t>{ONE, 0, 3 * ONE});
  CHECK(raws(FPArrayFromStringExact("[]")) == std::vector<int64_t>{0});
  CHECK(ArrayForFPValues("").empty());
  // Empty brackets come back as one element, the text itself, which is why they read as a zero
  // above.
  CHECK(ArrayForFPValues("[]") == std::vector<std::string>{"[]"});
  CHECK(ArrayForFPValues("[a,  b]") == std::vector<std::string>{"a", "b"});
  // Bytes wrap around: 300 - 256 = 44, and -1 becomes 255.
  CHECK(ByteFromArrayData("[300, -1]") == std::vector<uint8_t>{44, 255});
  CHECK(ByteFromArrayData("1.9") == std::vector<uint8_t>{1});
  CHECK(ToJson({Fixed::ratio(3, 2), Fixed(-2)}) == "{\"x\": 1.5, \"y\": -2}");
}

TEST_CASE("A pair of a smaller and a larger number") {
  using Pair = std::pair<std::string, std::string>;
  CHECK(GetMinmaxString("[1.5,3]") == Pair{"1.5", "3"});
  CHECK(GetMinmaxString("3, 7") == Pair{"3", "7"});
  // The comma is there but the second number isn't, so only the second text is empty; without a
  // comma both are.
  CHECK(GetMinmaxString("[1, ]") == Pair{"1", ""});
  CHECK(GetMinmaxString("5") == Pair{});
  CHECK(GetMinmaxString(",5") == Pair{});
}

TEST_CASE("Malformed cells are known as such") {
  // Takes the value by copy, just to choose the type. Only the verdict is checked, not what was
  // stored.
  auto reads = []<class T>(T value, const char* cell) { return readCell(cell, value); };
  CHECK(reads(int32_t(), " 12 "));
  CHECK(reads(bool(), "TRUE "));
  CHECK(reads(float(), "7.5"));
  for (const char* cell : {"", "12.0", "twelve", "99999999999"}) CHECK_FALSE(reads(int32_t(), cell));
  CHECK_FALSE(reads(uint8_t(), "256"));
  CHECK_FALSE(reads(bool(), "1"));
  // A float takes no decimal comma, though a Fixed does.
  CHECK_FALSE(reads(float(), "7,5"));
  CHECK_FALSE(reads(Fixed(), "1.2.3"));
  CHECK_FALSE(reads(Two(), "300"));
  CHECK_FALSE(reads(std::vector<int32_t>(), "[1, 2.5]"));
  CHECK_FALSE(reads(JsonText(), "{\"a\": }"));
}

TEST_CASE("Names stand between double quotes, whatever is around them") {
  // Only the first cell is valid JSON. The second has a comma too many, and the third has no
  // brackets and a semicolon, so both go through the search for quotes.
  for (const char* cell : {R"(["Harbour", "Mine"])", R"(["Harbour", "Mine",])", R"("Harbour";"Mine")"}) {
    std::vector<std::string> names;
    CHECK(readCell(cell, names));
    CHECK(names == std::vector<std::string>{"Harbour", "Mine"});
  }
  std::vector<std::string> names;
  // These have no quotes at all, a quote without a partner, and a list whose element isn't a text.
  for (const char* cell : {"Harbour", R"(["Harbour)", "[1]"}) CHECK_FALSE(readCell(cell, names));
}
