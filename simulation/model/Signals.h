#pragma once
// Signals: how systems call each other. `f.signal(&ISignalOnTakeItem::OnTakeItem, item, ...)` calls each system that
// implements the interface and is switched on, in the order of the systems, before it returns. Listeners may raise
// further signals, create and destroy entities, and switch systems on and off.

#include "lockstep/numbers/Vec2.h"
#include "lockstep/state/Refs.h"
#include "simulation/enums/GadgetType.h"

class Frame;
struct BonusCrate;
struct CollisionInfo2D;
struct LiveData;
struct PlayerBot;
struct RandomGenerator;
struct SmallCrate;
struct TakeableItem;
struct TakeableItemData;
struct Transform2D;
struct TransformVertical;
struct WeaponLeveling;
struct Zombie;

// Where an entity died, or where the taker of an item stands.
struct Place {
  Transform2D* transform;
  TransformVertical* vertical;
};

struct ISignalOnTakeItem {
  virtual void OnTakeItem(Frame& f, EntityRef itemRef, TakeableItem* item, TakeableItemData* itemData, Vec2 pos,
                          Fixed h, EntityRef character, Place place, LiveData* live) = 0;
};
struct ISignalOnPlayerCharacterDie {
  virtual void OnPlayerCharacterDie(Frame& f, EntityRef entity, LiveData* liveData, Vec2 forceVector, Place place,
                                    int moreItems, PlayerRef source) = 0;
};
struct ISignalOnZombieDie {
  virtual void OnZombieDie(Frame& f, EntityRef zombieEntity, Zombie* zombie, Vec2 killDirection, Place place,
                           int moreItems, PlayerRef source) = 0;
};
struct ISignalOnNPCDie {
  virtual void OnNPCDie(Frame& f, EntityRef npc, Vec2 killDirection, Place place, int moreItems, PlayerRef source) = 0;
};
struct ISignalOnHeroBossDie {
  virtual void OnHeroBossDie(Frame& f, EntityRef npc, Vec2 killDirection, Place place, int moreItems,
                             PlayerRef source) = 0;
};
struct ISignalOnCrateDie {  // `bot` opened it; none when damage destroyed it or a human opened it
  virtual void OnCrateDie(Frame& f, BonusCrate* crate, Vec2 killDirection, PlayerBot* bot, Place place,
                          PlayerRef source) = 0;
};
struct ISignalOnSmallCrateDie {
  virtual void OnSmallCrateDie(Frame& f, SmallCrate* crate, Vec2 killDirection, PlayerBot* bot, Place place,
                               PlayerRef source) = 0;
};
struct ISignalOnVehicleDie {
  virtual void OnVehicleDie(Frame& f, Place place) = 0;
};
struct ISignalOnTreasureHit {  // raised only for a MovingTreasure
  virtual void OnTreasureHit(Frame& f, EntityRef treasure, Vec2 direction) = 0;
};
struct ISignalOnPlayerCharacterRevived {
  virtual void OnPlayerCharacterRevived(Frame& f, EntityRef entity, LiveData* liveData, PlayerRef source) = 0;
};
struct ISignalOnPlayerCharacterSpawned {
  virtual void OnPlayerCharacterSpawned(Frame& f, PlayerRef player) = 0;
};
struct ISignalOnThrowGadget {
  virtual void OnThrowGadget(Frame& f, GadgetType type, int8_t quality, RandomGenerator* rng, Vec2 pos, Fixed h,
                             Vec2 forward) = 0;
};
struct ISignalOnGadgetItemFree {
  virtual void OnGadgetItemFree(Frame& f, GadgetType gadget) = 0;
};
struct ISignalOnCleanLastRound {
  virtual void OnCleanLastRound(Frame& f) = 0;
};
struct ISignalOnPrepareNextRound {
  virtual void OnPrepareNextRound(Frame& f) = 0;
};
struct ISignalOnEntityDuplicate {  // `canKeep`: whoever aimed at the source may go on doing so
  virtual void OnEntityDuplicate(Frame& f, EntityRef source, std::span<const EntityRef> clones, bool canKeep) = 0;
};
struct ISignalOnCollision2D {  // raised in each frame of a contact; with info.ignore set, both pass through each other
  virtual void OnCollision2D(Frame& f, CollisionInfo2D& info) = 0;
};
struct ISignalOnCollisionEnter2D {
  virtual void OnCollisionEnter2D(Frame& f, CollisionInfo2D& info) = 0;
};
struct ISignalOnTrigger2D {  // raised in each frame of an overlap
  virtual void OnTrigger2D(Frame& f, CollisionInfo2D& info) = 0;
};
struct ISignalOnNavMeshWaypointReached {  // `resetAgent` is always true, and what a listener sets is ignored
  virtual void OnNavMeshWaypointReached(Frame& f, EntityRef entity, Vec2 waypoint, int waypointFlags,
                                        bool& resetAgent) = 0;
};
struct ISignalOnPlayerDataSet {
  virtual void OnPlayerDataSet(Frame& f, PlayerRef player) = 0;
};

// Raised only for a new WeaponLeveling, see Frame's constructor. Listeners for other components don't compile.
template <class Component> struct ISignalOnComponentAdded;
template <> struct ISignalOnComponentAdded<WeaponLeveling> {
  virtual void OnAdded(Frame& f, EntityRef entity, WeaponLeveling* component) = 0;
};
