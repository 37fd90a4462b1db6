#pragma once
// The platform's ids of the achievements (content/Definitions/Achievements.json), each with the number that the player
// must reach for it, such as a level.

#include <cstdint>
#include <string>
#include <vector>

#include "tools/names/Fields.h"

namespace QV::Meta {

struct NumString {
  int32_t num = 0;
  std::string id;  // empty: the platform has no such achievement
  FIELDS(num, id)
};
struct Achievements {
  using Table = std::vector<NumString>;
  Table BOOTCAMP_COMPLETED, PLAYER_LEVELS, WIN_STREAK;  // the game reports them when they are reached
  Table PLAY_BATTLES, KILL_HERO, KILL_NPC;  // the game reports each battle or kill, and the platform counts them
  FIELDS(BOOTCAMP_COMPLETED, PLAYER_LEVELS, WIN_STREAK, PLAY_BATTLES, KILL_HERO, KILL_NPC)
};

}  // namespace QV::Meta
