#pragma once
// Mastery: each season, every hero has a row of rewards. Points that are earned with him open them one after the other.

#include <map>

#include "game/requests/Rewards.h"

namespace QV::Meta {

struct MasteryPathReward {
  Server::RewardDataRaw reward;
  bool isHighlighted = false;
};
using MasteryPathNode = std::vector<MasteryPathReward>;  // the rewards of one level
struct MasteryPathDefinion {
  std::vector<MasteryPathNode> nodes;  // from level 2 on
};

// What the season offers.
struct MasteryPathSeasonDataRaw {
  std::vector<int32_t> levelXps;  // from each level to the next
  std::map<std::string, MasteryPathDefinion> heroPaths;

  int maxLevel() const { return int(levelXps.size()) + 1; }
  int GetXpForLevelUp(int level) const;  // -1: it is the last one
  int TotalXpForLevel(int level) const;  // all points from the beginning until the player leaves the level
};

struct MasteryPathHeroRaw {
  int32_t level = 1;
  int32_t xp = 0;  // since the player reached that level
  int32_t levelShown = 0;
  std::vector<std::vector<bool>> claimed;  // by node and reward; the lists may end early

  bool haveLastLevelSeen() const { return levelShown == level; }
  bool isClaimed(size_t node, size_t reward) const {
    return node < claimed.size() && reward < claimed[node].size() && claimed[node][reward];
  }
  bool HaveNotClaimedUnlock(const MasteryPathDefinion& path) const;
};
struct MasteryPathPlayerDataRaw {
  std::map<std::string, MasteryPathHeroRaw> data;
};

}  // namespace QV::Meta
