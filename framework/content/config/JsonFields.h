#pragma once
// For .cpp files: records as JSON objects, read and written by one list that names the keys:
//
//   template <class Each> void fields(BattlePlayed& r, Each each) {
//     each("bt", r.totalBattles);
//     each("bs", r.seasonBattles);
//   }
//
// A record with FIELDS (tools/names/Fields.h) needs no such list when its keys are the names of its fields.
// Keys that are missing or null leave their field as it is, unknown ones are ignored; an optional field without a value
// isn't written. A type with a form of its own brings readJson(json, value) and writeJson(json, value). A record that
// extends another says `using Extends = Base;` beside its own list.
//
// The JSON library stays in JsonFields.cpp: in each file that includes it, it takes the compiler some seconds.

#include <map>
#include <memory>
#include <nlohmann/json_fwd.hpp>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "tools/names/Enum.h"

namespace jsonfields {
using nlohmann::json;

std::shared_ptr<json> parse(std::string_view text);  // throws a std::exception for what is no JSON
bool isTooDeep(std::string_view text);               // deeper than any genuine message: refuse to parse it
std::shared_ptr<json> blank();
std::string dump(const json& from);  // invalid UTF-8 is replaced

const json* find(const json& object, const char* key);  // null: the key is missing, or its value is null
std::vector<const json*> elements(const json& from);
std::vector<std::pair<std::string, const json*>> members(const json& from);
bool isNull(const json& from);
bool isText(const json& from);
// These throw a std::exception for a value of another kind.
void readValue(const json& from, bool& value);
void readValue(const json& from, int64_t& value);
void readValue(const json& from, double& value);
void readValue(const json& from, std::string& value);

void makeObject(json& to);
void makeArray(json& to);
json& append(json& array);
json& member(json& object, const char* key);
void dropNull(json& object, const char* key);
void writeValue(json& to, bool value);
void writeValue(json& to, int64_t value);
void writeValue(json& to, uint64_t value);
void writeValue(json& to, double value);
void writeValue(json& to, const std::string& value);

template <class T>
concept Listed = requires(T& record) {
  fields(record, [](const char*, auto&) {});
};
template <class T>
concept Named = requires {
  T::FIELD_NAMES;
};
template <class T>
concept Special = requires(T& value, const json& from) {
  readJson(from, value);
};
template <class T>
concept Extending = requires {
  typename T::Extends;
};

template <class T, class Each> void eachField(T& record, Each each) requires Listed<T> { fields(record, each); }
template <Named T, class Each> void eachField(T& record, Each each) requires(!Listed<T>) {
  std::string_view names = T::FIELD_NAMES;
  auto visit = [&](auto& field) {
    std::string name(names.substr(0, names.find(',')));
    names.remove_prefix(std::min(names.size(), name.size() + 2));
    each(name.c_str(), field);
  };
  record.withFields([&](auto&... all) { (visit(all), ...); });
}

// Converts the value to one of the types that readValue and writeValue take.
template <class T> auto plain(const T& value) {
  if constexpr (std::is_enum_v<T>) return plain(std::underlying_type_t<T>(value));
  else if constexpr (std::is_same_v<T, bool> || std::is_same_v<T, std::string>) return value;
  else if constexpr (std::is_floating_point_v<T>) return double(value);
  else if constexpr (std::is_unsigned_v<T>) return uint64_t(value);
  else if constexpr (requires { int64_t(value); }) return int64_t(value);
  else static_assert(!sizeof(T), "T's fields aren't known here: JSON_RECORD needs a file of records alone");
}

template <class T> void read(const json& from, T& value);
template <class T> void read(const json& from, std::vector<T>& list) requires(!Special<std::vector<T>>);
template <class T> void read(const json& from, std::set<T>& set);
template <class Key, class T> void read(const json& from, std::map<Key, T>& map);
template <class T> void read(const json& from, std::optional<T>& value) { read(from, value.emplace(T{})); }

template <class T> void read(const json& from, std::vector<T>& list) requires(!Special<std::vector<T>>) {
  list.clear();
  for (const json* element : elements(from)) {
    T value{};
    if (!isNull(*element)) read(*element, value);
    list.push_back(std::move(value));
  }
}
template <class T> void read(const json& from, std::set<T>& set) {
  std::vector<T> all;
  read(from, all);
  set = {all.begin(), all.end()};
}
template <class Key, class T> void read(const json& from, std::map<Key, T>& map) {
  for (const auto& [key, element] : members(from))
    if constexpr (std::is_same_v<Key, std::string>) read(*element, map[key]);
    else read(*element, map[Key(std::atoi(key.c_str()))]);  // keys of JSON objects are always texts
}
template <class T> void read(const json& from, T& value) {
  if constexpr (Extending<T>) read(from, static_cast<typename T::Extends&>(value));
  if constexpr (Special<T>) readJson(from, value);
  else if constexpr (Listed<T> || Named<T>) {
    eachField(value, [&](const char* name, auto& field) {
      if (const json* found = find(from, name)) read(*found, field);
    });
  } else if constexpr (std::is_unsigned_v<T>) {
    int64_t number = 0;
    readValue(from, number);
    value = T(number);
  } else {
    if constexpr (requires { memberNames(value); })
      if (isText(from)) {  // an enum's member may be given by its name instead of its number
        std::string name;
        readValue(from, name);
        value = named<T>(name).value();
        return;
      }
    decltype(plain(value)) found{};
    readValue(from, found);
    value = T(std::move(found));
  }
}

template <class T> void write(json& to, T& value);
template <class T> void write(json& to, std::vector<T>& list);
template <class T> void write(json& to, std::set<T>& set);
template <class Key, class T> void write(json& to, std::map<Key, T>& map);
template <class T> void write(json& to, std::optional<T>& value) {
  if (value) write(to, *value);
}

template <class T> void write(json& to, std::vector<T>& list) {
  makeArray(to);
  if constexpr (std::is_same_v<T, bool>)  // a vector<bool> has no references to its elements
    for (bool element : list) writeValue(append(to), element);
  else
    for (T& element : list) write(append(to), element);
}
template <class T> void write(json& to, std::set<T>& set) {
  std::vector<T> all(set.begin(), set.end());
  write(to, all);
}
template <class Key, class T> void write(json& to, std::map<Key, T>& map) {
  makeObject(to);
  for (auto& [key, element] : map)
    if constexpr (std::is_same_v<Key, std::string>) write(member(to, key.c_str()), element);
    else write(member(to, std::to_string(key).c_str()), element);
}
template <class T> void write(json& to, T& value) {
  if constexpr (Special<T>) writeJson(to, value);
  else if constexpr (Listed<T> || Named<T>) {
    if constexpr (Extending<T>) write(to, static_cast<typename T::Extends&>(value));
    else makeObject(to);
    eachField(value, [&](const char* name, auto& field) {
      write(member(to, name), field);
      dropNull(to, name);
    });
  } else writeValue(to, plain(value));
}

template <class T> void readText(std::string_view text, T& value) { read(*parse(text), value); }
template <class T> T fromText(std::string_view text) {
  T value{};
  readText(text, value);
  return value;
}
template <class T> std::string toText(T value) {
  auto to = blank();
  write(*to, value);
  return dump(*to);
}
}  // namespace jsonfields
