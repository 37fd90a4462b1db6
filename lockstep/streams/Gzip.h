#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

std::vector<uint8_t> gzip(std::span<const uint8_t> data);
// None when the data is damaged, or when it would unpack to `limit` bytes or more.
std::optional<std::vector<uint8_t>> gunzip(std::span<const uint8_t> packed, size_t limit);
