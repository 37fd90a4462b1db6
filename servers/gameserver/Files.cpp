/*
 * Serves the files of one folder by name, and a catalogue of their sizes and hashes that is built
 * anew for each request, so that a changed file shows at once.
 */
#include "servers/gameserver/Files.h"

#include <filesystem>

#include "engine/core/Content.h"
#include "framework/basics/Cipher.h"
#include "tools/json/json.h"

namespace fs = std::filesystem;

std::string Files::catalogue() const {
  auto files = nlohmann::json::array();
  std::error_code none;
  // With the error code, a folder that doesn't exist gives an empty list instead of an exception.
  for (const auto& entry : fs::recursive_directory_iterator(m_Folder, none)) {
    if (!entry.is_regular_file()) continue;
    const std::string content = engine::Content::read(entry.path().string()).value_or("");
    files.push_back({{"file", entry.path().lexically_relative(m_Folder).generic_string()},
                     {"size", content.size()},
                     {"sha256", Corvane::Core::sha256(content)}});
  }
  return nlohmann::json{{"files", files}}.dump();
}

std::optional<std::string> Files::read(const std::string& file) const {
  if (file == "catalogue.json") return catalogue();
  const fs::path path = (fs::path(m_Folder) / file).lexically_normal();
  // "a/../b" is read as "b", while "../b" still begins with ".." once normalized and gives none.
  const fs::path inside = path.lexically_relative(fs::path(m_Folder).lexically_normal());
  if (inside.empty() || *inside.begin() == ".." || !fs::is_regular_file(path)) return std::nullopt;
  return engine::Content::read(path.string());
}
