#pragma once
// Kills make weapons grow: experience gives levels, and each level one of two upgrades. The player picks it; if he
// doesn't in time, the system does.

#include "simulation/model/Signals.h"
#include "simulation/model/System.h"
#include "simulation/model/WeaponComponents.h"

class WeaponUpgradingSystem : public System,
                              public ISignalOnZombieDie,
                              public ISignalOnNPCDie,
                              public ISignalOnPlayerCharacterDie,
                              public ISignalOnComponentAdded<WeaponLeveling> {
 public:
  void Update(Frame& f) override;

  void OnZombieDie(Frame& f, EntityRef, Zombie*, Vec2, Place, int, PlayerRef source) override;
  void OnNPCDie(Frame& f, EntityRef, Vec2, Place, int, PlayerRef source) override;
  void OnPlayerCharacterDie(Frame& f, EntityRef entity, LiveData* liveData, Vec2, Place, int,
                            PlayerRef source) override;
  void OnAdded(Frame& f, EntityRef entity, WeaponLeveling* leveling) override;
};
