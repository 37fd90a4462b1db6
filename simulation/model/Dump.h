#pragma once
// A record as text, one line for each value: "LiveData.hp = 50". The names come from FIELDS.

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <variant>
#include <vector>

#include "lockstep/state/Heap.h"
#include "simulation/model/Log.h"
#include "simulation/model/Members.h"
#include "simulation/model/OneOf.h"

class Dump {
 public:
  explicit Dump(Heap& heap, bool raw = false) : m_Heap(heap), m_Raw(raw) {}

  // Values by their paths, sorted, so that two dumps can be compared line by line.
  std::map<std::string, std::string> lines;

  template <class T> void add(const std::string& path, const T& value) {
    if constexpr (Record<T>) addRecord(path, value);
    else if constexpr (requires { value.Field(); }) addSelected(path, value);
    else if constexpr (isAnyNumber<T>) add(path, std::underlying_type_t<T>(value));
    else if constexpr (std::is_enum_v<T>) set(path, std::string(nameOf(value)));
    else if constexpr (requires { addLeaf(path, value); }) addLeaf(path, value);
    else addElements(path, value);
  }

 private:
  template <class T>
  requires requires(const T& value) { textOf(value); }
  void addLeaf(const std::string& path, const T& value) { set(path, textOf(value)); }
  void addLeaf(const std::string& path, const std::string& value) { set(path, value); }
  void addLeaf(const std::string& path, AssetRef value) { set(path, textOf(value.Id)); }
  void addLeaf(const std::string& path, Bool32 value) { set(path, textOf(bool(value))); }
  void addLeaf(const std::string& path, uint64_t value) { set(path, textOf(int64_t(value))); }
  void addLeaf(const std::string& path, const RandomSession& value) { set(path, textOf(int64_t(value.state))); }
  void addLeaf(const std::string& path, Fixed value);
  void addLeaf(const std::string& path, Vec2 value);
  void addLeaf(const std::string& path, const std::vector<uint8_t>& bytes);
  template <class T> void addLeaf(const std::string& path, HeapList<T> list) {
    ListView<T> view(m_Heap, list);
    set(path, list ? std::to_string(view.size()) + " elements" : "no list");
    addElements(path, view);
  }
  template <class T> void addLeaf(const std::string& path, const std::optional<T>& value) {
    if (value) add(path, *value);
  }
  template <class T> void addLeaf(const std::string& path, const std::shared_ptr<T>& value) {
    if (value) add(path, *value);
  }
  template <class... Kinds> void addLeaf(const std::string& path, const std::variant<Kinds...>& value) {
    set(path, "kind " + std::to_string(value.index()));
    std::visit(
        [&](const auto& kind) {
          if constexpr (Record<std::remove_cvref_t<decltype(kind)>>) add(path, kind);
        },
        value);
  }
  template <class List> void addElements(const std::string& path, const List& elements) {
    int number = 0;
    for (const auto& element : elements) add(elementOf(path, number++), element);
  }
  template <class T> void addRecord(const std::string& path, const T& record) {
    record.withFields([&](const auto&... fields) {
      [[maybe_unused]] auto names = record::names<sizeof...(fields)>(T::FIELD_NAMES);  // unused for an empty record
      [[maybe_unused]] size_t at = 0;
      (addField(path, names[at++], fields), ...);
    });
  }
  template <class T> void addField(const std::string& path, std::string_view name, const T& value) {
    add(fieldOf(path, name), value);
  }
  template <class T> void addSelected(const std::string& path, const T& tagged) {
    set(path, "member " + std::to_string(tagged.Field()));
    tagged.visit([&](const auto& member) { add(path, member); });
  }

  // These aren't templates, so that they are compiled once, not for each record.
  void set(const std::string& path, std::string value);
  static std::string fieldOf(const std::string& path, std::string_view name);
  static std::string elementOf(const std::string& path, int number);

  Heap& m_Heap;
  bool m_Raw;  // true: fixed-point numbers appear as their raw integers
};
