#pragma once
// Turns the text of a map into what a match reads: colliders, heights, spawn areas, navigation meshes. It uses only
// whole numbers and fixed point, so that every device gets the same result; GameMapData::hash tells whether it did.
//
// content/maps/pieces.txt explains the words that such a text may use, and names the pieces that all maps are built of.

#include <memory>
#include <string>
#include <vector>

#include "simulation/field/GameMapData.h"

struct CompiledMap {
  std::shared_ptr<GameMapData> data;
  std::vector<std::shared_ptr<Asset>> parts;  // assets that the map refers to, such as meshes
  std::vector<std::string> mistakes;          // "Yard.map:12: ..."
};

CompiledMap compileMap(const std::string& name, std::string_view pieces, std::string_view text);

// Reads NAME.map in the folder, adds the map and its parts to the assets and returns the mistakes found. The map's path
// among the assets is "Maps/NAME".
std::vector<std::string> loadMap(Assets& assets, const std::string& folder, const std::string& name);
// Begins to compile the map on another thread, so that a loadMap soon after takes less time.
void prepareMap(const std::string& folder, const std::string& name);
// A map may have variants in files of their own, such as "NAME#2.map". Returns the variant's name, or the map's own if
// there is no variant of this number.
std::string variantOf(const std::string& folder, const std::string& name, int variant);
std::vector<std::string> mapNames(const std::string& folder);
