#pragma once
#include <optional>
#include <string>

// What clients fetch when they need it: the files of a folder, and "catalogue.json", which lists them.
class Files {
 public:
  explicit Files(std::string folder) : m_Folder(std::move(folder)) {}
  std::optional<std::string> read(const std::string& file) const;  // none: there is no such file inside of the folder

 private:
  std::string catalogue() const;
  std::string m_Folder;
};
