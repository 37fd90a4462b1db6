#include "framework/core/SecurePlayerPrefs.h"

#include <openssl/evp.h>
#include <openssl/rand.h>

#include <stdexcept>

#include "engine/core/Device.h"

namespace Corvane::Core {
namespace {
using Bytes = std::vector<unsigned char>;
using Cipher = std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)>;
constexpr size_t BLOCK = 16;

void check(bool succeeded) {
  if (!succeeded) throw std::runtime_error("the cipher failed");
}

// Encrypts or decrypts; the salt is the first block of the key's derivation and of the chain.
Bytes ciphered(bool encrypt, const unsigned char* data, size_t size, std::string_view passPhrase, const unsigned char* salt) {
  unsigned char key[BLOCK];
  check(PKCS5_PBKDF2_HMAC_SHA1(passPhrase.data(), int(passPhrase.size()), salt, BLOCK, AESEncryption::Iterations, BLOCK, key));
  Cipher cipher(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
  check(EVP_CipherInit_ex(cipher.get(), EVP_aes_128_cbc(), nullptr, key, salt, encrypt));
  Bytes out(size + BLOCK);
  int count = 0, last = 0;
  check(EVP_CipherUpdate(cipher.get(), out.data(), &count, data, int(size)));
  check(EVP_CipherFinal_ex(cipher.get(), out.data() + count, &last));
  out.resize(size_t(count + last));
  return out;
}

std::string base64(const Bytes& bytes) {
  std::string text((bytes.size() + 2) / 3 * 4 + 1, '\0');
  text.resize(size_t(EVP_EncodeBlock(reinterpret_cast<unsigned char*>(text.data()), bytes.data(), int(bytes.size()))));
  return text;
}

Bytes fromBase64(std::string_view text) {
  Bytes bytes(text.size() / 4 * 3 + 3);
  int size = EVP_DecodeBlock(bytes.data(), reinterpret_cast<const unsigned char*>(text.data()), int(text.size()));
  check(size >= 0);
  int padding = text.ends_with("==") ? 2 : text.ends_with("=");
  bytes.resize(size_t(std::max(0, size - padding)));
  return bytes;
}
}  // namespace

std::string AESEncryption::Encrypt(std::string_view plainText, std::string_view passPhrase) {
  if (passPhrase.empty()) throw std::invalid_argument("passPhrase");
  Bytes all(BLOCK);
  do check(RAND_bytes(all.data(), int(BLOCK)) == 1);
  while (std::find(all.begin(), all.end(), 0) != all.end());  // readers may take a zero for the salt's end
  Bytes blocks = ciphered(true, reinterpret_cast<const unsigned char*>(plainText.data()), plainText.size(), passPhrase, all.data());
  all.insert(all.end(), blocks.begin(), blocks.end());
  return base64(all);
}

bool AESEncryption::TryDecrypt(std::string_view cipherText, std::string_view passPhrase, std::string& plainText) {
  plainText.clear();
  if (cipherText.empty() || passPhrase.empty()) return false;
  try {
    Bytes all = fromBase64(cipherText);
    check(all.size() >= BLOCK);
    Bytes plain = ciphered(false, all.data() + BLOCK, all.size() - BLOCK, passPhrase, all.data());
    plainText.assign(plain.begin(), plain.end());
    return true;
  } catch (const std::exception&) {
    return false;
  }
}

std::string& SecurePlayerPrefs::key() {
  static std::string key = engine::Device::get().model;
  return key;
}

static std::string_view checkedKey() {
  if (SecurePlayerPrefs::key().empty()) throw std::logic_error("Please provide encryption key ");
  return SecurePlayerPrefs::key();
}

void SecurePlayerPrefs::SetString(std::string_view name, std::string_view value) {
  m_Store.set(GenerateMD5(name), AESEncryption::Encrypt(value, checkedKey()));
}

std::optional<std::string> SecurePlayerPrefs::GetString(std::string_view name) const {
  std::string_view key = checkedKey();
  auto stored = m_Store.get(GenerateMD5(name));
  if (!stored) return std::nullopt;
  std::string plain;
  AESEncryption::TryDecrypt(*stored, key, plain);
  return plain;
}

bool SecurePlayerPrefs::HasKey(std::string_view name) const {
  checkedKey();
  return m_Store.has(GenerateMD5(name));
}

std::string SecurePlayerPrefs::GenerateMD5(std::string_view text) {
  constexpr char PREFIX = '_';  // stored data is found by it: it stays as it is
  std::string input = PREFIX + std::string(text), digits;
  unsigned char digest[EVP_MAX_MD_SIZE];
  unsigned size = 0;
  check(EVP_Digest(input.data(), input.size(), digest, &size, EVP_md5(), nullptr));
  for (unsigned i = 0; i < size; i++) {
    digits += "0123456789ABCDEF"[digest[i] >> 4];
    digits += "0123456789ABCDEF"[digest[i] & 15];
  }
  return digits;
}

}  // namespace Corvane::Core
