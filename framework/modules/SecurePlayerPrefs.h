#pragma once
#include "engine/core/SettingsFile.h"

namespace Corvane::Core {

// Stores encrypted values, which only a device of the same model can read. Their names are stored as checksums, so they
// tell nothing. If the key is empty, every call throws std::logic_error.
class SecurePlayerPrefs {
 public:
  explicit SecurePlayerPrefs(engine::SettingsFile& file) : m_File(file) {}
  static std::string& key();  // the pass phrase: the device's model, unless set

  void SetString(std::string_view name, std::string_view value);
  std::optional<std::string> GetString(std::string_view name) const;  // nullopt if not stored, "" if not decryptable
  bool HasKey(std::string_view name) const;
  bool Save() const { return m_File.save(); }

  static std::string GenerateMD5(std::string_view text);  // of a fixed character followed by the text

 private:
  engine::SettingsFile& m_File;
};

// AES-128 with a key derived from a pass phrase. The result is Base64 of a salt of 16 bytes and the cipher blocks.
struct AESEncryption {
  static constexpr int Iterations = 1000;
  static std::string Encrypt(std::string_view plainText, std::string_view passPhrase);
  static bool TryDecrypt(std::string_view cipherText, std::string_view passPhrase, std::string& plainText);
};

}  // namespace Corvane::Core
