/*
 * Listens to deaths and spawns, and uses Update for the summoning. The remaining kills are kept in
 * the frame's mode data, not in this class, so the system itself holds no state.
 */
#pragma once
// Survival: one player and the heroes that he summons against zombies and mercenaries. He wins when fifty of these are
// dead.

#include "lockstep/numbers/Vec2.h"
#include "simulation/model/Signals.h"
#include "simulation/model/System.h"

class SurvivalSystem : public System,
                       public ISignalOnZombieDie,
                       public ISignalOnNPCDie,
                       public ISignalOnPlayerCharacterDie,
                       public ISignalOnPlayerCharacterSpawned {
 public:
  void OnInit(Frame& f) override;
  void Update(Frame& f) override;
  void OnZombieDie(Frame& f, EntityRef zombieEntity, Zombie* zombie, Vec2 killDirection, Place place, int moreItems,
                   PlayerRef source) override;
  void OnNPCDie(Frame& f, EntityRef npc, Vec2 killDirection, Place place, int moreItems, PlayerRef source) override;
  void OnPlayerCharacterDie(Frame& f, EntityRef entity, LiveData* liveData, Vec2 forceVector, Place place,
                            int moreItems, PlayerRef source) override;
  // Called for the survivor too, who gets fresh boosts but no copied upgrades.
  void OnPlayerCharacterSpawned(Frame& f, PlayerRef player) override;

 private:
  // Only marks a free hero as not spawned and chooses his place; it creates no character.
  void SpawnHero(Frame& f);
  // Takes one death off the count, and the last one ends the game.
  void Score(Frame& f, Place place);
};
