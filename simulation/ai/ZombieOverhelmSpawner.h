#pragma once

#include "lockstep/state/Refs.h"
#include "simulation/model/System.h"

// For developers: surrounds a character with zombies for ten seconds.
class ZombieOverhelmSpawner : public System {
 public:
  void OnInit(Frame& f) override;
  void Update(Frame& f) override;

  static void Start(Frame& f, EntityRef character);
};
