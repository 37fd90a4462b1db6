#include <filesystem>
#include <fstream>
#include <sstream>

#include "simulation/maps/MapCompiler.h"

static std::optional<std::string> readFile(const std::filesystem::path& path) {
  std::ifstream file(path, std::ios::binary);
  if (!file) return std::nullopt;
  std::ostringstream text;
  text << file.rdbuf();
  return text.str();
}

std::vector<std::string> loadMap(Assets& assets, const std::string& folder, const std::string& name) {
  auto pieces = readFile(folder + "/pieces.txt"), text = readFile(folder + "/" + name + ".map");
  if (!pieces || !text) return {folder + " has no " + (text ? "pieces.txt" : name + ".map")};
  CompiledMap map = compileMap(name, *pieces, *text);
  for (auto& part : map.parts) assets.add(std::move(part));
  assets.add(std::move(map.data));
  return std::move(map.mistakes);
}

std::string variantOf(const std::string& folder, const std::string& name, int variant) {
  const std::string other = name + "#" + std::to_string(variant);
  return std::filesystem::exists(folder + "/" + other + ".map") ? other : name;
}

std::vector<std::string> mapNames(const std::string& folder) {
  std::vector<std::string> names;
  for (auto& file : std::filesystem::directory_iterator(folder))
    if (file.path().extension() == ".map") names.push_back(file.path().stem().string());
  std::sort(names.begin(), names.end());
  return names;
}
