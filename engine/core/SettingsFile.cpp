/*
 * Keeps texts in a map and moves them to and from a file of escaped lines. The constructor parses
 * what the file holds, and an unreadable file gives an empty map. The accessors touch only the
 * map; save() writes it all to a second file and renames that over the first.
 */
#include "engine/core/SettingsFile.h"

#include <fcntl.h>
#include <unistd.h>

#include "engine/core/Content.h"
#include "engine/core/Log.h"

namespace engine {
namespace {
// Escapes line breaks, tabulators and backslashes: a line of the file holds one key, a tabulator and one value.
std::string written(std::string_view text) {
  std::string result;
  for (char c : text)
    if (c == '\n') result += "\\n";
    else if (c == '\t') result += "\\t";
    else if (c == '\\') result += "\\\\";
    else result += c;
  return result;
}

// Undoes written(). A backslash at the very end stays as it is, and an unknown pair such as \x
// gives just the x.
std::string meant(std::string_view text) {
  std::string result;
  for (size_t i = 0; i < text.size(); i++) {
    if (text[i] != '\\' || i + 1 == text.size()) result += text[i];
    else result += text[++i] == 'n' ? '\n' : text[i] == 't' ? '\t' : text[i];
  }
  return result;
}

bool writeDurably(const std::string& file, std::string_view text) {
  int handle = open(file.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600);
  if (handle < 0) return false;
  // write() may take only a part of the text, so the loop goes on with the rest.
  while (!text.empty()) {
    ssize_t count = write(handle, text.data(), text.size());
    if (count <= 0) break;
    text.remove_prefix(size_t(count));
  }
  // The data must be on the disk before save() renames the file, or a crash could leave the new
  // name with incomplete content.
  bool isWritten = text.empty() && fsync(handle) == 0;
  return close(handle) == 0 && isWritten;
}
}  // namespace

SettingsFile::SettingsFile(std::string file) : m_File(std::move(file)) {
  std::string text = Content::read(m_File).value_or("");
  for (std::string_view rest = text; !rest.empty();) {
    std::string_view line = rest.substr(0, rest.find('\n'));
    // The last line may lack its line break, so the step is capped at what is left.
    rest.remove_prefix(std::min(rest.size(), line.size() + 1));
    size_t tab = line.find('\t');
    if (tab == line.npos) logWarning(m_File + " has a damaged line; it is left out");
    else m_Values[meant(line.substr(0, tab))] = meant(line.substr(tab + 1));
  }
}

std::optional<std::string> SettingsFile::get(std::string_view key) const {
  auto found = m_Values.find(key);
  return found == m_Values.end() ? std::nullopt : std::optional(found->second);
}

void SettingsFile::set(std::string_view key, std::string value) {
  m_Values.insert_or_assign(std::string(key), std::move(value));
}

void SettingsFile::remove(std::string_view key) {
  if (auto found = m_Values.find(key); found != m_Values.end()) m_Values.erase(found);
}

bool SettingsFile::save() const {
  std::string text, beside = m_File + ".new";
  for (auto& [key, value] : m_Values) text += written(key) + "\t" + written(value) + "\n";
  if (writeDurably(beside, text) && rename(beside.c_str(), m_File.c_str()) == 0) return true;
  logError("can't write " + m_File + ": " + std::strerror(errno));
  return false;
}

}  // namespace engine
