#pragma once
// Sheets that the server sent, each in a file that only this game reads: the random initial vector of the cipher, then
// the enciphered sheet, as JSON.

#include <optional>

#include "framework/basics/Cipher.h"
#include "framework/content/config/ConfigurationBase.h"

namespace Corvane::Core {

class TableCache {
 public:
  struct Keys {
    CipherBlock contents, names, nameVector;
  };
  TableCache(std::string folder, const Keys& keys) : m_Folder(std::move(folder)), m_Keys(keys) {}

  std::string GetConfigurationCryptoPath(const std::string& sheetId) const;  // the file's name is the enciphered id
  bool Save(const std::string& sheetId, const Sheet& sheet) const;  // false: the disk failed, and what was there stays
  std::optional<Sheet> Load(const std::string& sheetId) const;      // none: there is no file; throws for a damaged one
  void remove(const std::string& sheetId) const;

 private:
  std::string m_Folder;
  Keys m_Keys;
};

}  // namespace Corvane::Core
