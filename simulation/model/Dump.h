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
#include "simulation/model/OneOf.h"

class Dump {
 public:
  explicit Dump(Heap& heap, bool raw = false) : m_Heap(heap), m_Raw(raw) {}

  // By path, in an order that the same paths have in every frame.
  std::map<std::string, std::string> lines;

  template <class T> void add(const std::string& path, const T& value) {
    if constexpr (Record<T>) addRecord(path, value);
    else if constexpr (requires { value.Field(); }) addSelected(path, value);
    else if constexpr (std::is_enum_v<T> && !requires { memberNames(value); })
      add(path, std::underlying_type_t<T>(value));
    else if constexpr (requires { addLeaf(path, value); }) addLeaf(path, value);
    else addElements(path, value);
  }

 private:
  template <class T>
  requires requires(const T& value) { textOf(value); }
  void addLeaf(const std::string& path, const T& value) { lines[path] = textOf(value); }
  void addLeaf(const std::string& path, const std::string& value) { lines[path] = value; }
  void addLeaf(const std::string& path, AssetRef value) { lines[path] = textOf(value.Id); }
  void addLeaf(const std::string& path, Bool32 value) { lines[path] = textOf(bool(value)); }
  void addLeaf(const std::string& path, uint64_t value) { lines[path] = textOf(int64_t(value)); }
  void addLeaf(const std::string& path, const RandomSession& value) { lines[path] = textOf(int64_t(value.state)); }
  void addLeaf(const std::string& path, Fixed value) { lines[path] = m_Raw ? textOf(value.raw) : textOf(value); }
  void addLeaf(const std::string& path, Vec2 value) {
    lines[path] = m_Raw ? textOf(value.x.raw) + ", " + textOf(value.y.raw) : textOf(value);
  }
  void addLeaf(const std::string& path, const std::vector<uint8_t>& bytes) {
    std::string& line = lines[path];
    for (uint8_t byte : bytes) line += std::to_string(byte) + " ";
  }
  template <class T> void addLeaf(const std::string& path, HeapList<T> list) {
    ListView<T> view(m_Heap, list);
    lines[path] = list ? std::to_string(view.size()) + " elements" : "no list";
    addElements(path, view);
  }
  template <class T> void addLeaf(const std::string& path, const std::optional<T>& value) {
    if (value) add(path, *value);
  }
  template <class T> void addLeaf(const std::string& path, const std::shared_ptr<T>& value) {
    if (value) add(path, *value);
  }
  template <class... Kinds> void addLeaf(const std::string& path, const std::variant<Kinds...>& value) {
    lines[path] = "kind " + std::to_string(value.index());
    std::visit(
        [&](const auto& kind) {
          if constexpr (Record<std::remove_cvref_t<decltype(kind)>>) add(path, kind);
        },
        value);
  }
  template <class List> void addElements(const std::string& path, const List& elements) {
    int number = 0;
    for (const auto& element : elements) add(path + "[" + std::to_string(number++) + "]", element);
  }
  template <class T> void addRecord(const std::string& path, const T& record) {
    record.withFields([&](const auto&... fields) {
      [[maybe_unused]] auto names = record::names<sizeof...(fields)>(T::FIELD_NAMES);  // a tag has no fields
      [[maybe_unused]] size_t at = 0;
      (add(path + "." + std::string(names[at++]), fields), ...);
    });
  }
  template <class T> void addSelected(const std::string& path, const T& tagged) {
    lines[path] = "member " + std::to_string(tagged.Field());
    tagged.visit([&](const auto& member) { add(path, member); });
  }

  Heap& m_Heap;
  bool m_Raw;  // fractions as the whole numbers behind them
};
