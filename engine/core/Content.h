#pragma once
// The files in content/, which people edit. They are named by the end of their path, without the extension: "Languages"
// or "Definitions/Language/Languages" both mean content/Definitions/Language/Languages.txt.

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <typeindex>
#include <vector>

namespace engine {

class Content {
 public:
  static void setFolder(std::string folder);  // "content" unless set
  static void addFolder(std::string folder);  // its files replace those with the same path in other folders
  // A folder that came with the program: "maps" gives content/maps, "" gives content itself. Downloads lie elsewhere.
  static std::string folder(std::string_view name = "");
  static int folderNumber();  // changes with each setFolder and addFolder: files that were read before may be outdated

  // The file's path; none if there is no such file. With an extension such as ".scene", only files that have it are
  // searched.
  static std::optional<std::string> find(std::string_view path, std::string_view extension = "");
  static std::vector<std::string> all(std::string_view folder, std::string_view extension = "");  // sorted
  static std::optional<std::string> read(const std::string& file);
  static int64_t changed(const std::string& file);  // grows when somebody saves the file; 0 if it is gone

  // The file as a T, loaded once by `static std::shared_ptr<T> T::load(const std::string& file)` and kept while anybody
  // uses it. None if there is no such file; asking again is cheap.
  template <class T> static std::shared_ptr<T> get(std::string_view path) {
    std::weak_ptr<void>& kept = cached(typeid(T), path);
    if (auto known = std::static_pointer_cast<T>(kept.lock())) return known;
    auto file = find(path, T::EXTENSION);
    auto loaded = file ? T::load(*file) : nullptr;
    cached(typeid(T), path) = loaded;
    return loaded;
  }

 private:
  static std::weak_ptr<void>& cached(std::type_index type, std::string_view path);
};

}  // namespace engine
