/*
 * Reacts to throws and deaths that other code reports as signals, with no per-frame update
 * declared here. The class declares no fields, so a handler has only its arguments and the frame
 * to work with. The handlers for characters, zombies and mercenaries also get a number of extra
 * items, which the crate handlers do not.
 */
#pragma once
// Whatever dies throws items around: characters, zombies, mercenaries and crates. Gadgets that leave play no longer
// count towards the limits of how many may exist.

#include "simulation/model/Signals.h"
#include "simulation/model/System.h"

class TakeableItemSignalSystem : public System,
                                 public ISignalOnThrowGadget,
                                 public ISignalOnGadgetItemFree,
                                 public ISignalOnPlayerCharacterDie,
                                 public ISignalOnZombieDie,
                                 public ISignalOnNPCDie,
                                 public ISignalOnCrateDie,
                                 public ISignalOnSmallCrateDie {
 public:
  void OnThrowGadget(Frame& f, GadgetType type, int8_t quality, RandomGenerator* rng, Vec2 pos, Fixed h,
                     Vec2 forward) override;
  // leavePlay raises this for a gadget that has timed out, exploded as a trap or been broken up. A
  // gadget that a player takes is reported through OnTakeItem instead.
  void OnGadgetItemFree(Frame& f, GadgetType gadget) override;
  void OnPlayerCharacterDie(Frame& f, EntityRef entity, LiveData* liveData, Vec2 forceVector, Place place,
                            int moreItems, PlayerRef source) override;
  void OnZombieDie(Frame& f, EntityRef zombieEntity, Zombie* zombie, Vec2 killDirection, Place place, int moreItems,
                   PlayerRef source) override;
  void OnNPCDie(Frame& f, EntityRef npc, Vec2 killDirection, Place place, int moreItems, PlayerRef source) override;
  void OnCrateDie(Frame& f, BonusCrate* crate, Vec2 killDirection, PlayerBot* bot, Place place,
                  PlayerRef source) override;
  void OnSmallCrateDie(Frame& f, SmallCrate* crate, Vec2 killDirection, PlayerBot* bot, Place place,
                       PlayerRef source) override;
};
