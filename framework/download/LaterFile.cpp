#include "framework/download/LaterFile.h"

#include <filesystem>

#include "framework/content/config/JsonRecord.h"

namespace Corvane::Core {
namespace fs = std::filesystem;

struct Catalogue {
  std::optional<std::vector<LaterFile>> files;
  FIELDS(files)
};
JSON_RECORD(Catalogue)

// The list comes from outside: its paths mustn't lead out of the content's folder.
static bool isSafe(const LaterFile& file) {
  const fs::path path(file.file);
  const bool isInside = !path.empty() && path.is_relative() && path == path.lexically_normal() && *path.begin() != "..";
  const bool isSum = file.sha256.size() == 64 && file.sha256.find_first_not_of("0123456789abcdef") == std::string::npos;
  return isInside && isSum && file.size >= 0;
}

bool LaterFile::belongsTo(const std::string& key) const {
  const std::string_view path = file, name = path.substr(0, path.rfind('.'));
  const bool isNamed = name.ends_with(key) && (name.size() == key.size() || name[name.size() - key.size() - 1] == '/');
  return isNamed || path.starts_with(key + "/");
}

// Throws if the text isn't such a list: a network's sign-in page may have come instead of it.
std::vector<LaterFile> catalogueFrom(const std::string& text) {
  Catalogue catalogue;
  try {
    readJsonText(text, catalogue);
  } catch (const std::exception& error) {
    throw std::runtime_error(error.what());
  }
  if (!catalogue.files) throw std::runtime_error("it lists no files");
  std::erase_if(*catalogue.files, [](const LaterFile& file) { return !isSafe(file); });
  return std::move(*catalogue.files);
}

}  // namespace Corvane::Core
