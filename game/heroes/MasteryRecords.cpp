/*
 * Holds the level arithmetic of the mastery records and the JSON keys under which their fields are
 * stored. Levels count from 1, lists from 0.
 */
#include "game/heroes/MasteryRecords.h"

#include <numeric>

#include "framework/content/config/JsonRecord.h"
#include "game/requests/RewardRecord.h"

namespace QV::Meta {

// With levelXps {100, 150}, level 1 gives 100, level 2 gives 150, and level 3, the last, gives -1.
int MasteryPathSeasonDataRaw::GetXpForLevelUp(int level) const {
  return level >= 1 && level < maxLevel() ? levelXps[size_t(level) - 1] : -1;
}
int MasteryPathSeasonDataRaw::TotalXpForLevel(int level) const {
  // With {100, 150}, level 2 gives 250. The clamp keeps the end inside the list, so level 9 gives
  // 250 too and level 0 gives 0.
  return std::accumulate(levelXps.begin(), levelXps.begin() + std::clamp(level, 0, int(levelXps.size())), 0);
}

bool MasteryPathHeroRaw::HaveNotClaimedUnlock(const MasteryPathDefinion& path) const {
  // Node 0 belongs to level 2, so a hero at level 3 has nodes 0 and 1 open, and at level 1 none.
  for (size_t node = 0; int(node) + 2 <= level && node < path.nodes.size(); node++)
    for (size_t reward = 0; reward < path.nodes[node].size(); reward++)
      if (!isClaimed(node, reward)) return true;
  return false;
}

template <class Each> void fields(MasteryPathReward& r, Each each) {
  each("r", r.reward);
  each("hl", r.isHighlighted);
}
template <class Each> void fields(MasteryPathDefinion& r, Each each) { each("nodes", r.nodes); }
template <class Each> void fields(MasteryPathSeasonDataRaw& r, Each each) {
  each("lxp", r.levelXps);
  each("hp", r.heroPaths);
}
template <class Each> void fields(MasteryPathHeroRaw& r, Each each) {
  each("level", r.level);
  each("xp", r.xp);
  each("lvlShown", r.levelShown);
  each("cl", r.claimed);
}
template <class Each> void fields(MasteryPathPlayerDataRaw& r, Each each) { each("data", r.data); }
JSON_RECORD(MasteryPathSeasonDataRaw)
JSON_RECORD(MasteryPathPlayerDataRaw)

}  // namespace QV::Meta
