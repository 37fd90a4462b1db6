/*
 * Reads the texts of cells into typed values and says for each type whether a text was well
 * formed. formatOf picks the format by the type of a pointer, and the format's function casts the
 * untyped target back to that type and calls the reader. Readers of fixed-point numbers and their
 * lists rest on TypeExtensions, which gives malformed texts a value as well; isDecimal and
 * isDecimals then judge the text separately. So a lenient format can report a mistake and still
 * leave a usable value.
 */
#include "framework/content/config/Cells.h"

#include <charconv>
#include <cmath>

#include "tools/json/json.h"
#include "tools/numbers/ReadNumber.h"

namespace {
std::string_view trimmed(std::string_view text) {
  size_t from = text.find_first_not_of(" \t\r\n\v\f");
  if (from == text.npos) return {};
  return text.substr(from, text.find_last_not_of(" \t\r\n\v\f") - from + 1);
}

// Reads a whole number. Blanks around it and a sign before it are allowed, nothing else.
template <class T> bool readWhole(std::string_view text, T& value) {
  // The value is written only on success. FPFromStringExact relies on this: its whole part stays 0
  // if the text isn't a number.
  text = trimmed(text);
  // from_chars takes a minus but no plus, so a plus is removed first. That of "+-5" stays, which
  // makes the text malformed instead of -5.
  if (text.starts_with('+') && text.size() > 1 && text[1] != '-') text.remove_prefix(1);
  T read{};
  auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), read);
  // The number must fill the whole text and fit the type: "12.0" stops at the point, and "256" is
  // out of range for uint8_t.
  if (text.empty() || error != std::errc() || end != text.data() + text.size()) return false;
  value = read;
  return true;
}

bool readFloat(std::string_view text, float& value) {
  text = trimmed(text);
  if (text.starts_with('+') && text.size() > 1 && text[1] != '-') text.remove_prefix(1);
  float read = 0;
  auto [end, error] = readNumber(text.data(), text.data() + text.size(), read);
  // A number that isn't finite is refused like a malformed one, and the value stays as it was.
  if (text.empty() || error != std::errc() || end != text.data() + text.size() || !std::isfinite(read)) return false;
  value = read;
  return true;
}

bool readBool(std::string_view text, bool& value) {
  std::string word(trimmed(text));
  // tolower is undefined for negative values other than EOF, hence the cast to an unsigned byte.
  for (char& c : word) c = char(std::tolower(uint8_t(c)));
  if (word != "true" && word != "false") return false;
  value = word == "true";
  return true;
}

// Accepts one point or comma at any place, as in "7.", ".5" and "0,5", but needs a digit.
// Exponents and a second point are refused.
bool isDecimal(std::string_view text) {
  text = trimmed(text);
  if (text.starts_with('-') || text.starts_with('+')) text.remove_prefix(1);
  size_t digits = 0, points = 0;
  for (char c : text) {
    if (c >= '0' && c <= '9') digits++;
    else if (c == '.' || c == ',') points++;
    else return false;
  }
  return digits > 0 && points <= 1;
}

// Brackets with nothing between them are no list, so "[]" is treated as a single malformed element
// that counts as zero.
bool isList(std::string_view text) { return text.size() > 2 && text.front() == '[' && text.back() == ']'; }

// An empty cell has no elements and so passes, while "[1,,3]" fails because of its empty element.
bool isDecimals(std::string_view text) {
  auto elements = TypeExtensions::ArrayForFPValues(text);
  return std::all_of(elements.begin(), elements.end(), isDecimal);
}

// An empty cell is an empty list. After a failure the value is empty, too, never half filled.
template <class T> bool readJson(std::string_view cell, T& value) {
  value = T();
  if (trimmed(cell).empty()) return true;
  auto json = nlohmann::json::parse(cell, nullptr, false);
  if (!json.is_array()) return false;
  for (auto& element : json) {
    // The library would turn 2.5 into a whole number without complaint and would throw on an
    // element of another kind, so the kinds are checked before the conversion.
    if constexpr (std::is_same_v<T, std::vector<std::string>>) {
      if (!element.is_string()) return false;
    } else if constexpr (std::is_same_v<T, std::vector<int32_t>>) {
      if (!element.is_number_integer()) return false;
    } else if (!element.is_number()) return false;
  }
  value = json.get<T>();
  return true;
}

// Names stand between double quotes. The list may lack its brackets or have a comma too many, as in some sheets from
// the server.
bool readNames(std::string_view cell, std::vector<std::string>& names) {
  // Proper JSON is tried first, and it also covers the empty cell. Only what fails there is
  // searched for pairs of quotes, whatever stands between the pairs: "Harbour";"Mine" gives two
  // names.
  if (readJson(cell, names)) return true;
  names.clear();
  for (size_t from = cell.find('"'), to; from != cell.npos; from = cell.find('"', to + 1)) {
    to = cell.find('"', from + 1);
    // A quote without a partner makes the cell malformed, but the names found before it stay in
    // the list.
    if (to == cell.npos) return false;
    names.emplace_back(cell.substr(from + 1, to - from - 1));
  }
  return !names.empty();
}

// Makes a CellFormat from a function that reads cells of one type.
template <class T, bool (*read)(std::string_view, T&)>
constexpr CellFormat format(std::string_view typeWord, std::string_view wanted, bool strict = true) {
  // The lambda captures nothing, so it converts to the plain function pointer in CellFormat. The
  // target must really be a T, since the cast can't check it.
  return {typeWord, wanted, strict,
          [](std::string_view cell, void* value) { return read(cell, *static_cast<T*>(value)); }};
}

bool readText(std::string_view cell, std::string& value) {
  value = cell;
  return true;
}
// The number is stored even if the cell is malformed: "1.2.3" stores 1 and returns false.
bool readFixed(std::string_view cell, Fixed& value) {
  value = TypeExtensions::FPFromStringExact(cell);
  return isDecimal(cell);
}
bool readFixedList(std::string_view cell, std::vector<Fixed>& value) {
  value = TypeExtensions::FPArrayFromStringExact(cell);
  return isDecimals(cell);
}
// Goes through the elements itself, because FPArrayFromStringExact would make one zero of an empty
// cell, where this type needs no numbers.
bool readValueList(std::string_view cell, ValueList& value) {
  value.clear();
  for (const std::string& element : TypeExtensions::ArrayForFPValues(cell))
    value.push_back(TypeExtensions::FPFromStringExact(element));
  return isDecimals(cell);
}
bool readBytes(std::string_view cell, std::vector<uint8_t>& value) {
  value = TypeExtensions::ByteFromArrayData(cell);
  return isDecimals(cell);
}
bool readShorts(std::string_view cell, std::vector<uint16_t>& value) {
  value = TypeExtensions::UshortFromArrayData(cell);
  return isDecimals(cell);
}
// A cell "4" fills all places with 4, and numbers beyond N are dropped. Only an empty cell gives
// fewer than N numbers; it returns false and leaves the value alone.
template <size_t N> bool readFixeds(std::string_view cell, Fixeds<N>& value) {
  auto read = TypeExtensions::FPArrayFromStringExact(cell, N);
  if (read.size() < N) return false;
  std::copy_n(read.begin(), N, value.begin());
  return isDecimals(cell);
}
// Unlike Fixeds, a single number isn't repeated: "300" leaves two zeros and is malformed.
bool readTwo(std::string_view cell, Two& value) {
  auto read = TypeExtensions::FPArrayFromStringExact(cell);
  value = {};
  if (read.size() < 2) return false;
  value = {read[0], read[1]};
  return isDecimals(cell);
}
// A cell without a comma gives two empty texts, which become zeros and count as malformed.
bool readMinmax(std::string_view cell, Minmax& value) {
  auto [min, max] = TypeExtensions::GetMinmaxString(cell);
  value = {TypeExtensions::FPFromStringExact(min), TypeExtensions::FPFromStringExact(max)};
  return isDecimal(min) && isDecimal(max);
}
// The text is kept even if it isn't valid JSON, so a lenient format passes it on as it stands. An
// empty cell is accepted.
template <class T> bool readDocument(std::string_view cell, T& value) {
  value.text = cell;
  return trimmed(cell).empty() || nlohmann::json::accept(cell);
}
}  // namespace

// The pointer parameter only selects the overload and is never followed, so null will do. The
// format is static, so there is one object per type and its address identifies the type;
// ConfigurationBase::keyOf compares such addresses. The variadic part lets the format's template
// arguments contain commas.
#define FORMAT(Type, ...)                             \
  const CellFormat& formatOf(const Type*) {           \
    static constexpr CellFormat FORMAT = __VA_ARGS__; \
    return FORMAT;                                    \
  }
// A false at the end makes a format lenient. The type word is the one for the sheet's second line,
// so several types may share it: Fixed and its lists are "string" there.
FORMAT(std::string, format<std::string, readText>("string", "a text"))
FORMAT(bool, format<bool, readBool>("bool", "True or False"))
FORMAT(uint8_t, format<uint8_t, readWhole>("int", "a whole number from 0 to 255"))
FORMAT(uint16_t, format<uint16_t, readWhole>("int", "a whole number from 0 to 65535"))
FORMAT(int32_t, format<int32_t, readWhole>("int", "a whole number"))
FORMAT(int64_t, format<int64_t, readWhole>("long", "a whole number"))
FORMAT(float, format<float, readFloat>("float", "a number"))
FORMAT(Fixed, format<Fixed, readFixed>("string", "a number", false))
FORMAT(Fixeds<2>, format<Fixeds<2>, readFixeds>("string", "a number or a list of two", false))
FORMAT(Fixeds<3>, format<Fixeds<3>, readFixeds>("string", "a number or a list of three", false))
FORMAT(Fixeds<4>, format<Fixeds<4>, readFixeds>("string", "a number or a list of four", false))
FORMAT(Two, format<Two, readTwo>("string", "a list of two numbers", false))
FORMAT(Minmax, format<Minmax, readMinmax>("string", "a list of two numbers", false))
FORMAT(ValueList, format<ValueList, readValueList>("string", "numbers", false))
FORMAT(std::vector<Fixed>, format<std::vector<Fixed>, readFixedList>("string", "a number or a list of numbers", false))
FORMAT(std::vector<uint8_t>, format<std::vector<uint8_t>, readBytes>("string", "a number or a list of numbers", false))
FORMAT(std::vector<uint16_t>,
       format<std::vector<uint16_t>, readShorts>("string", "a number or a list of numbers", false))
FORMAT(std::vector<int32_t>, format<std::vector<int32_t>, readJson>("json", "a list of whole numbers", false))
FORMAT(std::vector<float>, format<std::vector<float>, readJson>("json", "a list of numbers", false))
FORMAT(std::vector<std::string>, format<std::vector<std::string>, readNames>("json", "a list of texts", false))
FORMAT(Json, format<Json, readDocument>("json", "a JSON document"))
FORMAT(JsonText, format<JsonText, readDocument>("json", "a JSON document", false))

namespace TypeExtensions {
// Uses only whole-number arithmetic, so no device's floating-point rounding can affect the result.
// The fraction becomes a count of 10^-18 parts, is turned into 16 bits and is rounded to the
// nearest. For "0.1" the exact value would be 6553.6 of 65536 parts, so the result is 6554.
Fixed FPFromStringExact(std::string_view text) {
  constexpr int64_t ONE = 1'000'000'000'000'000'000, HALF_OF_LAST_BIT = 7'629'394'531'250;
  size_t point = text.find('.');
  // A comma counts as the decimal sign only if there is no point.
  if (point == text.npos) point = text.find(',');
  int64_t whole = 0;
  // With nothing before the point, as in ".5", the whole text is passed; it fails to read and
  // leaves 0.
  readWhole(point == text.npos || point == 0 ? text : text.substr(0, point), whole);
  int64_t raw = int64_t(uint64_t(whole) << Fixed::FRACTION_BITS);
  if (point == text.npos || point + 1 == text.size()) return Fixed::fromRaw(raw);

  std::string digits(trimmed(text.substr(point + 1)));
  // Exactly 18 digits give the count of 10^-18 parts: "5" becomes 5 followed by 17 zeros, and
  // digits after the 18th are cut off.
  digits.resize(18, '0');
  int64_t fraction = 0;
  // For "1.2.3" the digits contain a point, so just the whole part, 1, remains.
  if (!readWhole(digits, fraction)) return Fixed::fromRaw(raw);
  int64_t bits = 0;
  // Takes away a half, a quarter and so on, and notes a 1 for each part that fits. The halving
  // leaves no remainder, as 10^18 is divisible by 2^18.
  for (int64_t bit = ONE / 2, i = 0; i < Fixed::FRACTION_BITS; i++, bit /= 2) {
    bits *= 2;
    if (fraction >= bit) {
      fraction -= bit;
      bits++;
    }
  }
  // What is left is rounded up from half of the last bit on. After sixteen ones this carries into
  // the whole part, which the addition below handles.
  bits += fraction >= HALF_OF_LAST_BIT;
  // The sign comes from the text, since the whole part of "-0.5" is 0 and has lost it. For "-2.75"
  // the raw value is -131072 - 49152 = -180224.
  return Fixed::fromRaw(trimmed(text).starts_with('-') ? raw - bits : raw + bits);
}

std::vector<std::string> ArrayForFPValues(std::string_view text) {
  if (text.empty()) return {};
  // Without brackets the text is one element, so the comma of "0,5" stays a decimal sign.
  if (!isList(text)) return {std::string(text)};
  std::vector<std::string> elements;
  text = text.substr(1, text.size() - 2);
  for (;;) {
    size_t comma = text.find(',');
    elements.emplace_back(text.substr(0, comma));
    if (comma == text.npos) return elements;
    text.remove_prefix(comma + 1);
    // Spaces after a comma are skipped; if only spaces are left, min keeps the count within the
    // text.
    text.remove_prefix(std::min(text.find_first_not_of(' '), text.size()));
  }
}

std::vector<Fixed> FPArrayFromStringExact(std::string_view text, size_t minLen) {
  // An empty text gives a single zero, whatever minLen is; readFixeds recognizes an empty cell by
  // this.
  if (text.empty()) return {Fixed()};
  std::vector<Fixed> numbers;
  for (const std::string& element : ArrayForFPValues(text)) numbers.push_back(FPFromStringExact(element));
  // The last number fills the missing places: "[1, 2]" with a minLen of 4 becomes 1, 2, 2, 2.
  // There is at least one number here, because a text that isn't empty has at least one element.
  if (numbers.size() < minLen) numbers.resize(minLen, Fixed(numbers.back()));
  return numbers;
}

// Splits at the first comma and drops brackets and spaces, so "[1.5,3]" and "1.5, 3" give the same
// pair. Without a comma, or with nothing before it, both texts are empty.
std::pair<std::string, std::string> GetMinmaxString(std::string_view text) {
  size_t comma = text.find(',');
  if (comma == text.npos || comma == 0) return {};
  std::string_view min = text.substr(0, comma), max = text.substr(comma + 1);
  min.remove_prefix(std::min(min.find_first_not_of("[ "), min.size()));
  max.remove_prefix(std::min(max.find_first_not_of(' '), max.size()));
  // If only brackets and spaces are left, the search gives npos, and npos + 1 is 0, so the text
  // becomes empty.
  max = max.substr(0, max.find_last_not_of("] ") + 1);
  return {std::string(min), std::string(max)};
}

// Rounds down and then keeps the low bits that fit: as bytes, 300 becomes 44 and -1 becomes 255.
template <class T> static std::vector<T> wholeParts(const std::vector<Fixed>& numbers) {
  std::vector<T> parts;
  for (Fixed number : numbers) parts.push_back(T(number.floor()));
  return parts;
}
std::vector<uint8_t> ByteFromArrayData(std::string_view text) {
  return wholeParts<uint8_t>(FPArrayFromStringExact(text));
}
std::vector<uint16_t> UshortFromArrayData(std::string_view text, size_t minLen) {
  return wholeParts<uint16_t>(FPArrayFromStringExact(text, minLen));
}

std::string ToJson(Vec2 vector) {
  // to_chars writes the shortest text that reads back as the same float, with a point in every
  // locale: 1.5, but -2 without a fraction.
  auto decimal = [](Fixed number) {
    char text[40];
    return std::string(text,
                       std::to_chars(text, text + sizeof text, float(number.raw) / (1 << Fixed::FRACTION_BITS)).ptr);
  };
  return "{\"x\": " + decimal(vector.x) + ", \"y\": " + decimal(vector.y) + "}";
}
}  // namespace TypeExtensions
