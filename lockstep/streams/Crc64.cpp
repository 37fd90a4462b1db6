/*
 * Computes a 64-bit CRC, lowest bit first, taking eight bytes per step through tables and the rest
 * one by one.
 */
#include "lockstep/streams/Crc64.h"

namespace {
using Tables = std::array<std::array<uint64_t, 256>, 8>;

constexpr Tables makeTables() {
  Tables tables{};
  for (uint64_t byte = 0; byte < 256; byte++) {
    uint64_t value = byte;
    for (int bit = 0; bit < 8; bit++) value = value & 1 ? value >> 1 ^ 0x95ac9329ac4bc9b5 : value >> 1;
    tables[0][byte] = value;
  }
  // Table k holds the effect of a byte that k zero bytes follow.
  for (size_t table = 1; table < 8; table++)
    for (size_t byte = 0; byte < 256; byte++)
      tables[table][byte] = tables[table - 1][byte] >> 8 ^ tables[0][tables[table - 1][byte] & 255];
  return tables;
}
constexpr Tables TABLES = makeTables();
}  // namespace

// Passing the result for one piece as `value` for the next gives the same as both in one call.
uint64_t crc64(uint64_t value, const void* data, size_t size) {
  auto* bytes = static_cast<const uint8_t*>(data);
  for (; size >= 8; size -= 8, bytes += 8) {
    uint64_t next = 0;
    for (int i = 0; i < 8; i++) next |= uint64_t(bytes[i]) << (8 * i);
    value ^= next;
    uint64_t mixed = 0;
    // The lowest byte came first and has seven behind it, hence table 7.
    for (size_t i = 0; i < 8; i++) mixed ^= TABLES[7 - i][value >> (8 * i) & 255];
    value = mixed;
  }
  for (; size > 0; size--, bytes++) value = value >> 8 ^ TABLES[0][(value ^ *bytes) & 255];
  return value;
}
