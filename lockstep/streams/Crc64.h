#pragma once
// CRC-64 with the Jones polynomial, bits reflected, started and ended without inversion: "123456789" from 0 gives
// E9C6D914C4B8D9CA. Eight tables let it take eight bytes at a time.

#include <cstddef>
#include <cstdint>

uint64_t crc64(uint64_t value, const void* data, size_t size);
