#pragma once
// All assets of a match as bytes, so that a replay plays after the tables have changed.

#include <span>
#include <string>
#include <vector>

class Assets;

std::vector<uint8_t> saveAssets(const Assets& assets);
std::string loadAssets(Assets& assets, std::span<const uint8_t> data);  // what is wrong with the data, or nothing
