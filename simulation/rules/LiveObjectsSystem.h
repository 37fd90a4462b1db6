#pragma once

#include "lockstep/numbers/Fixed.h"
#include "simulation/model/Signals.h"
#include "simulation/model/System.h"

// Marks whoever can't be aimed at because a pole or a drone of his side hides him. Runs before the systems that aim.
class PrepareFrameSystem : public System {
 public:
  void Update(Frame& f) override;
};

// Kills a thing because the player or boss who placed it is dead. `h` is the height at which the thing stands.
void dieWithMaster(Frame& f, EntityRef entity, LiveData& live, Fixed h);

// Ends each frame: removes things whose time has come, and heals whoever hasn't been hurt for a while. When a player
// dies, what he placed dies with him.
class LiveObjectsSystem : public System, public ISignalOnPlayerCharacterDie, public ISignalOnCleanLastRound {
 public:
  void Update(Frame& f) override;
  void OnPlayerCharacterDie(Frame& f, EntityRef entity, LiveData* liveData, Vec2 forceVector, Place place,
                            int moreItems, PlayerRef source) override;
  void OnCleanLastRound(Frame& f) override;
};
