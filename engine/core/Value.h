#pragma once
// A value as people write it in a template or scene:
//
//   12   0.5   yes   OutBack   top/left/name        a word
//   "Hello, hero"                                   a text
//   0,-60   640x480   #2080ff80   rose              a word that can be read as a vector, a size or a colour
//   {mode=Plunder animation=PlunderCard}            a record
//   [1 2 3]   [{x=1} {x=2}]                         a list
//
// read() turns it into a variable and throws std::runtime_error with what was expected. Another type can be read, too,
// if a read() is declared beside it.

#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/core/Vector.h"

namespace engine {

struct Value {
  enum class Kind { Word, Text, Record, List };
  Kind kind = Kind::Word;
  std::string text;
  struct Member;
  std::vector<Member> members;  // of a record
  std::vector<Value> items;     // of a list
};
struct Value::Member {
  std::string name;
  Value value;
};

[[noreturn]] void expected(std::string_view what, const Value& instead);

void read(const Value& from, bool& to);  // yes, no
void read(const Value& from, float& to);
void read(const Value& from, double& to);
void read(const Value& from, std::string& to);
void read(const Value& from, Vector2& to);
void read(const Value& from, Vector3& to);     // a single number sets all three
void read(const Value& from, Quaternion& to);  // in degrees about x, y, z
void read(const Value& from, Color& to);
long long readInteger(const Value& from, long long least, long long most);
std::vector<float> readNumbers(const Value& from, size_t least, size_t most);

}  // namespace engine
