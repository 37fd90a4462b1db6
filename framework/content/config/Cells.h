#pragma once
// The texts in a table's cells. A column's type fixes the format of its cells:
//
//   std::string             the cell as it stands
//   int32_t, uint8_t, ...   a whole number
//   bool, float             True or False; a decimal number
//   Fixed                   a decimal number, read digit by digit: every device gets the same one
//   std::vector<Fixed>      a number or [1, 2.5]; an empty cell is one zero
//   std::vector<uint8_t>    like std::vector<Fixed>, but only whole parts are kept; std::vector<uint16_t> is the same
//   Fixeds<3>               a number or [1, 2.5, 3]; the last number also stands for those that are missing
//   ValueList               like std::vector<Fixed>, but an empty cell has no numbers
//   Two                     [1, 2.5], both needed
//   Minmax                  [1, 2.5] or 1, 2.5; a single number is malformed
//   std::vector<int32_t>    [1, 2], and the same for texts and floats
//   Json, JsonText          a JSON document for its reader to understand

#include "lockstep/numbers/Vec2.h"

template <size_t N> using Fixeds = std::array<Fixed, N>;
struct ValueList : std::vector<Fixed> {};
struct Two {
  Fixed first, second;
};
struct Minmax {
  Fixed min, max;
};
struct JsonText {
  std::string text;
};
struct Json : JsonText {};

struct CellFormat {
  std::string_view typeWord;  // how the second line of a sheet names it
  std::string_view wanted;    // for messages: "a whole number from 0 to 255"
  bool strict;  // true: a malformed cell makes the sheet unusable; false: the cell is read as far as possible
  bool (*read)(std::string_view cell, void* value);  // false: malformed
};

const CellFormat& formatOf(const std::string*);
const CellFormat& formatOf(const bool*);
const CellFormat& formatOf(const uint8_t*);
const CellFormat& formatOf(const uint16_t*);
const CellFormat& formatOf(const int32_t*);
const CellFormat& formatOf(const int64_t*);
const CellFormat& formatOf(const float*);
const CellFormat& formatOf(const Fixed*);
const CellFormat& formatOf(const Fixeds<2>*);
const CellFormat& formatOf(const Fixeds<3>*);
const CellFormat& formatOf(const Fixeds<4>*);
const CellFormat& formatOf(const Two*);
const CellFormat& formatOf(const Minmax*);
const CellFormat& formatOf(const ValueList*);
const CellFormat& formatOf(const std::vector<Fixed>*);
const CellFormat& formatOf(const std::vector<uint8_t>*);
const CellFormat& formatOf(const std::vector<uint16_t>*);
const CellFormat& formatOf(const std::vector<int32_t>*);
const CellFormat& formatOf(const std::vector<float>*);
const CellFormat& formatOf(const std::vector<std::string>*);
const CellFormat& formatOf(const Json*);
const CellFormat& formatOf(const JsonText*);

template <class T> bool readCell(std::string_view cell, T& value) { return formatOf(&value).read(cell, &value); }

// The parsers of number texts. The results of a match depend on them, so malformed texts have a fixed meaning, too.
namespace TypeExtensions {
Fixed FPFromStringExact(std::string_view text);
std::vector<Fixed> FPArrayFromStringExact(std::string_view text, size_t minLen = 0);
std::vector<std::string> ArrayForFPValues(std::string_view text);
std::pair<std::string, std::string> GetMinmaxString(std::string_view text);
std::vector<uint8_t> ByteFromArrayData(std::string_view text);
std::vector<uint16_t> UshortFromArrayData(std::string_view text, size_t minLen = 0);
std::string ToJson(Vec2 vector);
}  // namespace TypeExtensions
