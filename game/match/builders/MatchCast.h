#pragma once
// The kinds of NPCs and bots in a match. The simulation knows them only by number.

#include <memory>
#include <string>
#include <vector>

class NpcsAssetCreator;

struct MatchCast {
  std::shared_ptr<const NpcsAssetCreator> npcs;
  std::vector<std::string> bots;  // rows of the bots' table, by a bot's botDifficulty, which says how good the bot is
};
