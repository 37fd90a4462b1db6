/*
 * Wraps OpenSSL for encryption, hashes, random values and Base64. Both directions of AES share
 * ciphered, and both hexadecimal results come from digitsOf. Failures that OpenSSL reports pass
 * through check and become exceptions.
 */
#include "framework/basics/Cipher.h"

#include <openssl/evp.h>
#include <openssl/rand.h>

#include <stdexcept>

namespace Corvane::Core {
namespace {
void check(bool succeeded) {
  if (!succeeded) throw std::runtime_error("the cipher failed");
}

Bytes ciphered(bool encrypt, std::span<const uint8_t> data, const CipherBlock& key, const CipherBlock& vector,
               CipherPadding padding) {
  // Frees the context also when one of the checks below throws.
  std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)> cipher(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
  check(EVP_CipherInit_ex(cipher.get(), EVP_aes_128_cbc(), nullptr, key.data(), vector.data(), encrypt));
  EVP_CIPHER_CTX_set_padding(cipher.get(), padding == CipherPadding::Pkcs7);
  // Leaves room for one block more, since padding adds 1 to 16 bytes: 16 bytes of data become 32.
  Bytes out(data.size() + key.size());
  int count = 0, last = 0;
  check(EVP_CipherUpdate(cipher.get(), out.data(), &count, data.data(), int(data.size())));
  // Writes the last block behind the count bytes already there. It fails if decrypted data ends in
  // invalid padding, or if unpadded data doesn't fill whole blocks.
  check(EVP_CipherFinal_ex(cipher.get(), out.data() + count, &last));
  out.resize(size_t(count + last));
  return out;
}
}  // namespace

Bytes encrypted(std::span<const uint8_t> data, const CipherBlock& key, const CipherBlock& vector,
                CipherPadding padding) {
  return ciphered(true, data, key, vector, padding);
}
Bytes decrypted(std::span<const uint8_t> data, const CipherBlock& key, const CipherBlock& vector) {
  return ciphered(false, data, key, vector, CipherPadding::Pkcs7);
}

CipherBlock randomBlock() {
  CipherBlock block;
  do check(RAND_bytes(block.data(), int(block.size())) == 1);
  while (std::find(block.begin(), block.end(), 0) != block.end());
  return block;
}

static std::string digitsOf(std::span<const uint8_t> bytes) {
  std::string text;
  for (uint8_t byte : bytes) {
    // High half first: the byte 0xa7 becomes "a7".
    text += "0123456789abcdef"[byte >> 4];
    text += "0123456789abcdef"[byte & 15];
  }
  return text;
}

std::string randomText() {
  uint8_t bytes[16];
  check(RAND_bytes(bytes, sizeof bytes) == 1);
  return digitsOf(bytes);
}

std::string sha256(std::string_view data) {
  uint8_t bytes[32];
  check(EVP_Digest(data.data(), data.size(), bytes, nullptr, EVP_sha256(), nullptr) == 1);
  return digitsOf(bytes);
}

std::string base64(std::span<const uint8_t> bytes) {
  // EVP_EncodeBlock also writes a closing zero, hence the extra character. For 4 bytes this
  // reserves 9, and the resize to the returned length leaves 8.
  std::string text((bytes.size() + 2) / 3 * 4 + 1, '\0');
  text.resize(size_t(EVP_EncodeBlock(reinterpret_cast<uint8_t*>(text.data()), bytes.data(), int(bytes.size()))));
  return text;
}

Bytes fromBase64(std::string_view text) {
  Bytes bytes(text.size() / 4 * 3 + 3);
  int size = EVP_DecodeBlock(bytes.data(), reinterpret_cast<const uint8_t*>(text.data()), int(text.size()));
  check(size >= 0);
  // EVP_DecodeBlock counts padding as decoded bytes: for "TQ==" it returns 3, and taking off 2
  // leaves the one real byte.
  int padding = text.ends_with("==") ? 2 : text.ends_with("=");
  bytes.resize(size_t(std::max(0, size - padding)));
  return bytes;
}

}  // namespace Corvane::Core
