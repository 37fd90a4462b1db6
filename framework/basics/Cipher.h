#pragma once
// AES-128 in CBC mode, SHA-256, random values and Base64.

#include <array>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace Corvane::Core {

using Bytes = std::vector<uint8_t>;
using CipherBlock = std::array<uint8_t, 16>;

enum class CipherPadding { None, Pkcs7 };  // without padding, data must fill whole blocks

// All of these throw std::runtime_error when they fail.
Bytes encrypted(std::span<const uint8_t> data, const CipherBlock& key, const CipherBlock& vector,
                CipherPadding padding = CipherPadding::Pkcs7);
Bytes decrypted(std::span<const uint8_t> data, const CipherBlock& key, const CipherBlock& vector);
CipherBlock randomBlock();  // no byte is zero: some readers take a zero for the end of the block
std::string randomText();   // 32 random hexadecimal digits, which nobody can guess

std::string sha256(std::string_view data);  // as 64 hexadecimal digits

std::string base64(std::span<const uint8_t> bytes);
Bytes fromBase64(std::string_view text);

inline std::span<const uint8_t> bytesOf(std::string_view text) {
  return {reinterpret_cast<const uint8_t*>(text.data()), text.size()};
}

}  // namespace Corvane::Core
