#pragma once
// Who fills a match besides its players, as it was built. The simulation knows these kinds by number alone.

#include <memory>
#include <string>
#include <vector>

class NpcsAssetCreator;

struct MatchCast {
  std::shared_ptr<const NpcsAssetCreator> npcs;
  std::vector<std::string> bots;  // how good they are, by difficulty: rows of the bots' table
};
