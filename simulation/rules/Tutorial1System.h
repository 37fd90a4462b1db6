#pragma once

#include "simulation/model/Signals.h"
#include "simulation/model/System.h"

// The first match of a new player: a script that teaches one thing after the other. Each step ends when the player has
// done what it asks for, and prepares the next one. Its map marks the places; see TutorialStage.h.
class Tutorial1System : public System,
                        public ISignalOnPlayerDataSet,
                        public ISignalOnTakeItem,
                        public ISignalOnZombieDie,
                        public ISignalOnNPCDie,
                        public ISignalOnPlayerCharacterDie,
                        public ISignalOnPlayerCharacterRevived,
                        public ISignalOnCollision2D,
                        public ISignalOnTrigger2D {
 public:
  void OnInit(Frame& f) override;
  void Update(Frame& f) override;
  void OnPlayerDataSet(Frame& f, PlayerRef player) override;
  void OnTakeItem(Frame& f, EntityRef itemRef, TakeableItem* item, TakeableItemData* itemData, Vec2 pos, Fixed h,
                  EntityRef character, Place place, LiveData* live) override;
  void OnZombieDie(Frame& f, EntityRef zombieEntity, Zombie* zombie, Vec2 killDirection, Place place, int moreItems,
                   PlayerRef source) override;
  void OnNPCDie(Frame& f, EntityRef npc, Vec2 killDirection, Place place, int moreItems, PlayerRef source) override;
  void OnPlayerCharacterDie(Frame& f, EntityRef entity, LiveData* liveData, Vec2 forceVector, Place place,
                            int moreItems, PlayerRef source) override;
  void OnPlayerCharacterRevived(Frame& f, EntityRef entity, LiveData* liveData, PlayerRef source) override;
  void OnCollision2D(Frame& f, CollisionInfo2D& info) override;
  void OnTrigger2D(Frame& f, CollisionInfo2D& info) override;
};
