#pragma once
// From the text of a map to what a match reads: colliders, heights, spawn areas, navigation meshes. Whole numbers and
// fixed point only, so that every device makes the same; GameMapData::hash tells whether it did.
//
// content/maps/pieces.txt explains the words, and names the pieces that all maps are built of.

#include <memory>
#include <string>
#include <vector>

#include "simulation/field/GameMapData.h"

struct CompiledMap {
  std::shared_ptr<GameMapData> data;
  std::vector<std::shared_ptr<Asset>> parts;  // that the map refers to: meshes, special colliders
  std::vector<std::string> mistakes;          // "Yard.map:12: ..."
};

CompiledMap compileMap(const std::string& name, std::string_view pieces, std::string_view text);

// Reads NAME.map in the folder, adds it with its parts to the assets and answers the mistakes found. Its path is
// "Maps/NAME".
std::vector<std::string> loadMap(Assets& assets, const std::string& folder, const std::string& name);
// Begins to compile it aside, for whoever will load it in a moment.
void prepareMap(const std::string& folder, const std::string& name);
// A map may have variants, files of their own: "NAME#2.map". Where there is none of this number, it is the map itself.
std::string variantOf(const std::string& folder, const std::string& name, int variant);
std::vector<std::string> mapNames(const std::string& folder);
