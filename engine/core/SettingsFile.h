#pragma once
#include <map>
#include <optional>
#include <string>
#include <string_view>

namespace engine {

// Texts by key in a file of the device. Changes are kept in memory until save(), which replaces the file as a whole: a
// crash leaves the old one or the new one. A line that can't be read is left out; the others are kept.
class SettingsFile {
 public:
  explicit SettingsFile(std::string file);

  std::optional<std::string> get(std::string_view key) const;
  bool has(std::string_view key) const { return m_Values.find(key) != m_Values.end(); }
  void set(std::string_view key, std::string value);
  void remove(std::string_view key);
  void clear() { m_Values.clear(); }
  bool save() const;  // false: the disk is full or not writable; the log says so

 private:
  std::string m_File;
  std::map<std::string, std::string, std::less<>> m_Values;
};

}  // namespace engine
