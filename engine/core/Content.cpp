#include "engine/core/Content.h"

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <fstream>
#include <sstream>

namespace engine {
namespace fs = std::filesystem;
namespace {
struct Index {
  std::vector<std::string> folders{"content"};
  std::map<std::string, std::string, std::less<>> files;        // whole paths, by the paths below their folder
  std::multimap<std::string, std::string, std::less<>> byStem;  // paths below a folder, by names such as "Languages"
  std::chrono::steady_clock::time_point lookedAt;               // when the folders were last checked for changes
  std::map<std::string, fs::file_time_type> changes;  // when a file was last added to or removed from each folder
  std::map<std::pair<std::type_index, std::string>, std::weak_ptr<void>> cache;
};
Index& index() {
  static Index instance;
  return instance;
}

fs::file_time_type changeOf(const std::string& folder) {
  std::error_code error;
  return fs::last_write_time(folder, error);
}

// File systems round the time of a change, so two changes shortly after each other may have the same time. A folder
// that has just changed gets a time that no folder has, so that it is read again the next time.
fs::file_time_type settledChangeOf(const std::string& folder) {
  constexpr auto TICK = std::chrono::milliseconds(50);
  const auto time = changeOf(folder);
  return time < fs::file_time_type::clock::now() - TICK ? time : fs::file_time_type::min();
}

void readFolders(Index& index) {
  index.lookedAt = std::chrono::steady_clock::now();
  auto isSame = [](const auto& folder) { return changeOf(folder.first) == folder.second; };
  if (!index.changes.empty() && std::ranges::all_of(index.changes, isSame)) return;
  index.files.clear();
  index.byStem.clear();
  index.changes.clear();
  for (const std::string& folder : index.folders) {
    index.changes[folder] = settledChangeOf(folder);
    std::error_code error;
    for (auto it = fs::recursive_directory_iterator(folder, error); !error && it != fs::recursive_directory_iterator();
         it.increment(error)) {
      if (it->is_directory(error)) index.changes[it->path().string()] = settledChangeOf(it->path().string());
      if (!it->is_regular_file(error)) continue;
      const std::string path = it->path().lexically_relative(folder).generic_string();
      const bool isNew = index.files.insert_or_assign(path, folder + "/" + path).second;
      if (isNew) index.byStem.emplace(it->path().stem().string(), path);
    }
  }
}

// "Language/Languages" fits "Definitions/Language/Languages.txt".
bool isNamed(std::string_view file, std::string_view path) {
  std::string_view whole = file.substr(0, file.rfind('.'));
  return whole.ends_with(path) && (whole.size() == path.size() || whole[whole.size() - path.size() - 1] == '/');
}

std::optional<std::string> findIn(const Index& files, std::string_view path, std::string_view extension) {
  std::optional<std::string> best;
  auto [first, last] = files.byStem.equal_range(path.substr(path.rfind('/') + 1));
  for (; first != last; ++first) {
    const std::string& file = first->second;
    if (isNamed(file, path) && file.ends_with(extension) && (!best || file < *best)) best = file;
  }
  return best;
}
}  // namespace

static int s_FolderNumber = 0;
int Content::folderNumber() { return s_FolderNumber; }

void Content::setFolder(std::string folder) {
  s_FolderNumber++;
  index() = {};
  index().folders = {std::move(folder)};
}

std::string Content::folder(std::string_view name) { return fs::path(index().folders.front()) / name; }

void Content::addFolder(std::string folder) {
  s_FolderNumber++;
  auto& folders = index().folders;
  if (std::find(folders.begin(), folders.end(), folder) == folders.end()) folders.push_back(std::move(folder));
  index().changes.clear();
  readFolders(index());
}

// A name that isn't known may belong to a file that somebody has just added, so the folders are read again: once a
// second at most, as asking for a missing file must stay cheap.
std::optional<std::string> Content::find(std::string_view path, std::string_view extension) {
  Index& files = index();
  auto found = findIn(files, path, extension);
  if (!found && std::chrono::steady_clock::now() - files.lookedAt > std::chrono::seconds(1)) {
    readFolders(files);
    found = findIn(files, path, extension);
  }
  if (!found) return std::nullopt;
  return files.files.at(*found);
}

std::vector<std::string> Content::all(std::string_view folder, std::string_view extension) {
  Index& files = index();
  readFolders(files);
  std::vector<std::string> found;
  for (auto& [stem, file] : files.byStem)
    if (file.starts_with(folder) && file.ends_with(extension)) found.push_back(files.files.at(file));
  std::sort(found.begin(), found.end());
  return found;
}

std::optional<std::string> Content::read(const std::string& file) {
  std::ifstream stream(file, std::ios::binary);
  if (!stream) return std::nullopt;
  std::ostringstream text;
  text << stream.rdbuf();
  return text.str();
}

int64_t Content::changed(const std::string& file) {
  std::error_code error;
  auto time = fs::last_write_time(file, error);
  return error ? 0 : time.time_since_epoch().count();
}

std::weak_ptr<void>& Content::cached(std::type_index type, std::string_view path) {
  return index().cache[{type, std::string(path)}];
}

}  // namespace engine
