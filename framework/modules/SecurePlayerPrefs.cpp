/*
 * Keeps strings in a settings file, with checksums as names and encrypted text as values. To store
 * a value, a key is derived from the pass phrase and a new random salt. To read it, the salt is
 * taken from the front of the stored value and the same key is derived again.
 */
#include "framework/modules/SecurePlayerPrefs.h"

#include <openssl/evp.h>

#include <stdexcept>

#include "engine/core/Device.h"
#include "engine/core/Utf8.h"
#include "framework/basics/Cipher.h"

namespace Corvane::Core {

static void check(bool succeeded) {
  if (!succeeded) throw std::runtime_error("the cipher failed");
}

// The salt gives each stored value a key of its own. The number of iterations enters the result
// too, so changing it would make earlier values unreadable.
static CipherBlock keyFrom(std::string_view passPhrase, const CipherBlock& salt) {
  CipherBlock key;
  check(PKCS5_PBKDF2_HMAC_SHA1(passPhrase.data(), int(passPhrase.size()), salt.data(), int(salt.size()),
                               AESEncryption::Iterations, int(key.size()), key.data()));
  return key;
}

std::string AESEncryption::Encrypt(std::string_view plainText, std::string_view passPhrase) {
  if (passPhrase.empty()) throw std::invalid_argument("passPhrase");
  CipherBlock salt = randomBlock();
  // The salt goes into both the key and the cipher, and stands in front, where TryDecrypt() looks
  // for it. With one cipher block that is 16 + 16 = 32 bytes, or 44 characters of Base64.
  Bytes all(salt.begin(), salt.end()), blocks = encrypted(bytesOf(plainText), keyFrom(passPhrase, salt), salt);
  all.insert(all.end(), blocks.begin(), blocks.end());
  return base64(all);
}

bool AESEncryption::TryDecrypt(std::string_view cipherText, std::string_view passPhrase, std::string& plainText) {
  // Cleared first, so that it is empty whenever false is returned; GetString() relies on this and
  // ignores the result.
  plainText.clear();
  if (cipherText.empty() || passPhrase.empty()) return false;
  try {
    Bytes all = fromBase64(cipherText);
    CipherBlock salt;
    // A shorter text holds no whole salt, and the copy below would read past its end.
    check(all.size() >= salt.size());
    std::copy_n(all.begin(), salt.size(), salt.begin());
    Bytes plain = decrypted(std::span(all).subspan(salt.size()), keyFrom(passPhrase, salt), salt);
    // With a wrong key, one text in 256 is deciphered without an error, by chance; but it isn't UTF-8.
    const std::string text(plain.begin(), plain.end());
    check(engine::utf8(engine::characters(text)) == text);
    plainText = text;
    return true;
  } catch (const std::exception&) {
    return false;
  }
}

std::string& SecurePlayerPrefs::key() {
  // Set from the device at the first call. If a caller assigns another phrase later, values stored
  // under the old one can't be decrypted.
  static std::string key = engine::Device::get().model;
  return key;
}

static std::string_view checkedKey() {
  if (SecurePlayerPrefs::key().empty()) throw std::logic_error("Please provide encryption key ");
  return SecurePlayerPrefs::key();
}

void SecurePlayerPrefs::SetString(std::string_view name, std::string_view value) {
  m_File.set(GenerateMD5(name), AESEncryption::Encrypt(value, checkedKey()));
}

std::optional<std::string> SecurePlayerPrefs::GetString(std::string_view name) const {
  // Comes before the search, so that an empty key throws even if nothing is stored.
  std::string_view key = checkedKey();
  auto stored = m_File.get(GenerateMD5(name));
  if (!stored) return std::nullopt;
  std::string plain;
  AESEncryption::TryDecrypt(*stored, key, plain);
  return plain;
}

bool SecurePlayerPrefs::HasKey(std::string_view name) const {
  checkedKey();
  return m_File.has(GenerateMD5(name));
}

std::string SecurePlayerPrefs::GenerateMD5(std::string_view text) {
  constexpr char PREFIX = '_';  // must never change, or stored data would no longer be found
  std::string input = PREFIX + std::string(text), digits;
  unsigned char digest[EVP_MAX_MD_SIZE];
  unsigned size = 0;
  check(EVP_Digest(input.data(), input.size(), digest, &size, EVP_md5(), nullptr));
  for (unsigned i = 0; i < size; i++) {
    // The high half goes first: 0xA7 gives A, then 7. The 16 bytes of an MD5 become 32 digits.
    digits += "0123456789ABCDEF"[digest[i] >> 4];
    digits += "0123456789ABCDEF"[digest[i] & 15];
  }
  return digits;
}

}  // namespace Corvane::Core
