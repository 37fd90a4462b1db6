/*
 * Keeps each sheet in an enciphered file of its own. Save, Load and remove derive the path from
 * the id in the same way, so a sheet is found again only with the same folder and name keys. Save
 * and Load also share the layout: the random first block, then the enciphered JSON.
 */
#include "framework/tables/TableCache.h"

#include <filesystem>
#include <fstream>

#include "engine/core/Log.h"
#include "tools/json/json.h"

namespace Corvane::Core {
using nlohmann::json;

std::string TableCache::GetConfigurationCryptoPath(const std::string& sheetId) const {
  std::string name = sheetId;
  // Zero characters fill the last block: a name of 20 characters grows to 32, one of 16 stays.
  name.resize((name.size() + 15) / 16 * 16);  // the cipher takes only whole blocks
  std::string token = base64(encrypted(bytesOf(name), m_Keys.names, m_Keys.nameVector, CipherPadding::None));
  while (token.ends_with('=')) token.pop_back();
  std::replace(token.begin(), token.end(), '+', '-');
  // A slash would split the name into folders.
  std::replace(token.begin(), token.end(), '/', '_');
  return m_Folder + "/" + token + ".cfg";
}

bool TableCache::Save(const std::string& sheetId, const Sheet& sheet) const {
  try {
    // The sheet goes into a second file first, so that a failed write leaves the old one whole.
    std::string path = GetConfigurationCryptoPath(sheetId), written = path + ".new";
    std::filesystem::create_directories(m_Folder);
    CipherBlock start = randomBlock();
    Bytes contents = encrypted(bytesOf(json(sheet).dump()), m_Keys.contents, start);
    std::ofstream file(written, std::ios::binary);
    file.write(reinterpret_cast<const char*>(start.data()), std::streamsize(start.size()));
    file.write(reinterpret_cast<const char*>(contents.data()), std::streamsize(contents.size()));
    // Closing writes out what is still buffered, so the check below sees those errors too.
    file.close();
    if (!file) throw std::runtime_error("can't write " + written);
    std::filesystem::rename(written, path);
    return true;
  } catch (...) {
    engine::logCaught("Configuration data were not encrypted serialized");
    return false;
  }
}

std::optional<Sheet> TableCache::Load(const std::string& sheetId) const {
  std::ifstream file(GetConfigurationCryptoPath(sheetId), std::ios::binary);
  if (!file) return std::nullopt;
  Bytes all((std::istreambuf_iterator<char>(file)), {});
  CipherBlock start;
  if (all.size() < start.size()) throw std::runtime_error("failed to read crypto data from file");
  std::copy_n(all.begin(), start.size(), start.begin());
  return json::parse(decrypted(std::span(all).subspan(start.size()), m_Keys.contents, start)).get<Sheet>();
}

void TableCache::remove(const std::string& sheetId) const {
  std::error_code ignored;
  std::filesystem::remove(GetConfigurationCryptoPath(sheetId), ignored);
}

}  // namespace Corvane::Core
