#pragma once
// For .cpp files: records as JSON objects, read and written by one list that names the keys:
//
//   template <class Each> void fields(BattlePlayed& r, Each each) { each("bt", r.totalBattles), each("bs", r.seasonBattles); }
//
// A record with FIELDS (tools/names/Fields.h) needs no such list when its keys are the names of its fields.
// Keys that are missing or null leave their field as it is, unknown ones are ignored; an optional field without a value
// isn't written. A type with a form of its own brings readJson(json, value) and writeJson(value). A record that extends
// another says `using Extends = Base;` beside its own list.

#include <nlohmann/json.hpp>
#include <optional>

namespace jsonfields {
using nlohmann::json;

template <class T>
concept Listed = requires(T& record) { fields(record, [](const char*, auto&) {}); };
template <class T>
concept Named = requires { T::FIELD_NAMES; };
template <class T>
concept Special = requires(T& value, const json& from) { readJson(from, value); };
template <class T>
concept Extending = requires { typename T::Extends; };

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

template <class T> void read(const json& from, T& value);
template <class T> void read(const json& from, std::vector<T>& list) {
  list.clear();
  for (const json& element : from) {
    T value{};
    if (!element.is_null()) read(element, value);
    list.push_back(std::move(value));
  }
}
template <class T> void read(const json& from, std::map<std::string, T>& map) {
  for (const auto& [key, element] : from.items()) read(element, map[key]);
}
template <class T> void read(const json& from, std::map<int32_t, T>& map) {  // keys are texts
  for (const auto& [key, element] : from.items()) read(element, map[std::atoi(key.c_str())]);
}
template <class T> void read(const json& from, std::optional<T>& value) { read(from, value.emplace()); }
template <class T> void read(const json& from, T& value) {
  if constexpr (Extending<T>) read(from, static_cast<typename T::Extends&>(value));
  if constexpr (Special<T>) readJson(from, value);
  else if constexpr (Listed<T> || Named<T>) {
    eachField(value, [&](const char* name, auto& field) {
      if (auto found = from.find(name); found != from.end() && !found->is_null()) read(*found, field);
    });
  } else value = from.get<T>();
}

template <class T> json write(T& value);
template <class T> json write(std::vector<T>& list) {
  json to = json::array();
  for (T& element : list) to.push_back(write(element));
  return to;
}
template <class T> json write(std::map<std::string, T>& map) {
  json to = json::object();
  for (auto& [key, element] : map) to[key] = write(element);
  return to;
}
template <class T> json write(std::map<int32_t, T>& map) {
  json to = json::object();
  for (auto& [key, element] : map) to[std::to_string(key)] = write(element);
  return to;
}
template <class T> json write(std::optional<T>& value) { return value ? write(*value) : json(); }
template <class T> json write(T& value) {
  if constexpr (Special<T>) return writeJson(value);
  else if constexpr (Listed<T> || Named<T>) {
    json to = json::object();
    if constexpr (Extending<T>) to = write(static_cast<typename T::Extends&>(value));
    eachField(value, [&](const char* name, auto& field) {
      json written = write(field);
      if (!written.is_null()) to[name] = std::move(written);
    });
    return to;
  } else return value;
}

// Throws json::exception when the text doesn't fit.
template <class T> T fromText(std::string_view text) {
  T value{};
  read(json::parse(text), value);
  return value;
}
template <class T> std::string toText(T value) { return write(value).dump(); }
}  // namespace jsonfields
