/*
 * Splits the hunt into free functions, which place tokens over time and count the taken ones, and
 * a system that answers to deaths and new rounds. They meet in the single ScavengeHuntSpawner.
 */
#pragma once
// The scavenger hunt: tokens lie on the map and fall out of whatever dies. They are of use only outside the match.

#include "simulation/model/Signals.h"
#include "simulation/model/System.h"

struct ScavengeHuntEvent;

namespace ScavengeHunt {
// Must come before Update, which returns at once when there is no spawner.
void Initialize(Frame& f);
// Counts the interval in its own calls, so it belongs in the tick exactly once.
void Update(Frame& f, const ScavengeHuntEvent& event);
void ProcessTaken(Frame& f, PlayerRef player, int quality);
}  // namespace ScavengeHunt

// The handlers use the config's scavengeEvent without a check, so this system may be added only
// when that event is set.
class ScavangeHuntSystem : public System,
                           public ISignalOnCrateDie,
                           public ISignalOnSmallCrateDie,
                           public ISignalOnNPCDie,
                           public ISignalOnZombieDie,
                           public ISignalOnPlayerCharacterDie,
                           public ISignalOnPrepareNextRound {
 public:
  void OnCrateDie(Frame& f, BonusCrate* crate, Vec2 killDirection, PlayerBot* bot, Place place,
                  PlayerRef source) override;
  void OnSmallCrateDie(Frame& f, SmallCrate* crate, Vec2 killDirection, PlayerBot* bot, Place place,
                       PlayerRef source) override;
  void OnNPCDie(Frame& f, EntityRef npc, Vec2 killDirection, Place place, int moreItems, PlayerRef source) override;
  void OnZombieDie(Frame& f, EntityRef zombieEntity, Zombie* zombie, Vec2 killDirection, Place place, int moreItems,
                   PlayerRef source) override;
  void OnPlayerCharacterDie(Frame& f, EntityRef entity, LiveData* liveData, Vec2 forceVector, Place place,
                            int moreItems, PlayerRef source) override;
  void OnPrepareNextRound(Frame& f) override;
};
