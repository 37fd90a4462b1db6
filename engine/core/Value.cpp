/*
 * Conversion of parsed values into variables. Whatever doesn't fit ends in expected(), which
 * throws, so callers have no result to check. Vectors and rotations get their parts from
 * readNumbers(), which also checks how many there are; colours come from the palette or from hex
 * digits.
 */
#include "engine/core/Value.h"

#include <charconv>
#include <stdexcept>

#include "engine/core/Palette.h"
#include "tools/numbers/ReadNumber.h"

namespace engine {

void expected(std::string_view what, const Value& instead) {
  // In the order of Value::Kind, which is the index. A word has no prefix, so the message ends in,
  // say, "not 'abc'".
  const char* kinds[] = {"", "the text ", "a record", "a list"};
  std::string found = kinds[int(instead.kind)];
  if (instead.kind <= Value::Kind::Text) found += "'" + instead.text + "'";
  throw std::runtime_error("expects " + std::string(what) + ", not " + found);
}

void read(const Value& from, bool& to) {
  if (from.text == "yes" || from.text == "true") to = true;
  else if (from.text == "no" || from.text == "false") to = false;
  else expected("yes or no", from);
}

// Takes "," and "x" alike as separators, so 640x480 gives 640 and 480. Only a number that ends
// exactly at the end of the text can return; a wrong kind, an empty text, a trailing comma, an
// infinite number or a wrong count all reach expected().
std::vector<float> readNumbers(const Value& from, size_t least, size_t most) {
  std::vector<float> numbers;
  const char *at = from.text.data(), *end = at + from.text.size();
  while (from.kind == Value::Kind::Word && at < end) {
    float number;
    auto [next, error] = readNumber(at, end, number);
    if (error != std::errc{} || !std::isfinite(number)) break;
    numbers.push_back(number);
    if (next == end) {
      if (numbers.size() < least || numbers.size() > most) break;
      return numbers;
    }
    if (*next != ',' && *next != 'x') break;
    at = next + 1;
  }
  expected(most == 1 ? "a number" : std::to_string(most) + " numbers such as " + (most == 2 ? "4,-2.5" : "4,-2.5,0"),
           from);
}

// There is exactly one number here, or readNumbers() has thrown.
void read(const Value& from, float& to) { to = readNumbers(from, 1, 1)[0]; }

void read(const Value& from, double& to) {
  auto [next, error] = readNumber(from.text.data(), from.text.data() + from.text.size(), to);
  // The number must use up the whole text, so 12a is refused.
  if (error != std::errc{} || next != from.text.data() + from.text.size()) expected("a number", from);
}

void read(const Value& from, std::string& to) {
  // Relies on the order of the kinds: words and texts come before records and lists.
  if (from.kind > Value::Kind::Text) expected("a text", from);
  to = from.text;
}

void read(const Value& from, Vector2& to) {
  auto n = readNumbers(from, 2, 2);
  to = {n[0], n[1]};
}

void read(const Value& from, Vector3& to) {
  auto n = readNumbers(from, 1, 3);
  // 2 becomes 2,2,2, while 4,5 becomes 4,5,0.
  to = n.size() == 1 ? Vector3{n[0], n[0], n[0]} : Vector3{n[0], n[1], n.size() > 2 ? n[2] : 0};
}

void read(const Value& from, Quaternion& to) {
  auto n = readNumbers(from, 3, 3);
  to = Quaternion::degrees({n[0], n[1], n[2]});
}

void read(const Value& from, Color& to) {
  constexpr std::string_view digits = "0123456789abcdef";
  // Alpha stays 1 if only three parts are given.
  float parts[4] = {1, 1, 1, 1};
  std::string_view hex = from.text;
  if (from.kind == Value::Kind::Word && !hex.starts_with('#')) {
    auto color = paletteColor(hex);
    if (!color) expected("a colour of the palette, or one such as #2080ff", from);
    to = *color;
    return;
  }
  // Digits per part. #2080ff has 7 characters, so the width is 2 and 1 + 3 * 2 fits; any other
  // length is refused below.
  size_t width = hex.size() == 4 || hex.size() == 5 ? 1 : 2;  // #rgb, #rgba, #rrggbb, #rrggbbaa
  if (!hex.starts_with('#') || (hex.size() != 1 + 3 * width && hex.size() != 1 + 4 * width))
    expected("a colour such as #2080ff", from);
  for (size_t i = 0; 1 + (i + 1) * width <= hex.size(); i++) {
    int value = 0;
    for (size_t j = 0; j < width; j++) {
      size_t digit = digits.find(char(std::tolower(hex[1 + i * width + j])));
      if (digit == digits.npos) expected("a colour such as #2080ff", from);
      value = value * 16 + int(digit);
    }
    // Divides by the largest value of that width, so that f and ff both give 1.
    parts[i] = float(value) / (width == 1 ? 15 : 255);
  }
  to = {parts[0], parts[1], parts[2], parts[3]};
}

long long readInteger(const Value& from, long long least, long long most) {
  long long number;
  auto [next, error] = std::from_chars(from.text.data(), from.text.data() + from.text.size(), number);
  // The error comes first, because number has no value if parsing failed. A number too large for
  // long long is an error, too.
  if (error != std::errc{} || next != from.text.data() + from.text.size() || number < least || number > most)
    expected("a whole number from " + std::to_string(least) + " to " + std::to_string(most), from);
  return number;
}

}  // namespace engine
