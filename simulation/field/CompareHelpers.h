#pragma once
// Who is on whose side. Owners without a slot (the world, zombies, mercenaries) fight everybody; hero bosses spare
// each other.

#include "lockstep/state/Refs.h"
#include "simulation/enums/EntityTypes.h"

class Frame;
struct InterestItem;
struct TakeableItem;

namespace CompareHelpers {
bool IsInSameTeam(const Frame& f, PlayerRef player1, PlayerRef player2);
bool IsShootableEnemy(const Frame& f, PlayerRef player1, PlayerRef player2);
bool CanAimTarget(const Frame& f, PlayerRef sourceOwner, PlayerRef targetOwner);
bool IsAllyOrEnviroment(const Frame& f, PlayerRef me, PlayerRef other);
// Whether the player `me` may take the item.
bool IsValidItemForMe(const Frame& f, EntityRef itemEntity, const TakeableItem& item, PlayerRef me);

constexpr bool IsMechanical(EntityTypes source) {
  return source == EntityTypes::Spiderling || source == EntityTypes::Turret || source == EntityTypes::Drone;
}

// Whether a bot should turn from `first`, which it cares about now, to `newRef`.
bool InterestItemHavePriority(const Frame& f, const InterestItem& first, const InterestItem& newRef,
                              bool activeMinigun);
}  // namespace CompareHelpers
