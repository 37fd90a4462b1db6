#pragma once
// Texts by name, in the order in which they were added: the fields of a request's form, the headers of a StompMessage.

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

namespace Corvane::Core {

// Writes a value as the server reads it: numbers in decimals, flags as True or False.
template <class T> std::string formText(const T& value) {
  if constexpr (std::is_same_v<T, bool>) return value ? "True" : "False";
  else if constexpr (std::is_arithmetic_v<T>) return std::to_string(value);
  else return std::string(value);
}

inline bool isBlank(std::string_view text) { return text.find_first_not_of(" \t\r\n") == text.npos; }

class TextMap {
 public:
  using Entry = std::pair<std::string, std::string>;

  // An entry that is set again keeps its place.
  template <class T> TextMap& set(std::string_view name, const T& value) {
    at(name) = formText(value);
    return *this;
  }
  template <class T> TextMap& setIf(bool condition, std::string_view name, const T& value) {
    return condition ? set(name, value) : *this;
  }
  template <class T> TextMap& setIf(std::string_view name, const std::optional<T>& value) {
    return value ? set(name, *value) : *this;
  }
  const std::string& get(std::string_view name) const;  // empty, if there is none

  auto begin() const { return m_Entries.begin(); }
  auto end() const { return m_Entries.end(); }
  size_t size() const { return m_Entries.size(); }
  bool empty() const { return m_Entries.empty(); }
  std::string json() const;  // a JSON object whose values are all texts
  bool operator==(const TextMap&) const = default;

 private:
  std::string& at(std::string_view name);
  std::vector<Entry> m_Entries;
};

}  // namespace Corvane::Core
