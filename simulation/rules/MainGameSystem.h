#pragma once

#include "simulation/model/Signals.h"
#include "simulation/model/System.h"

// Starts the match, its rounds and its players, hurts whoever is outside the zone, and does what players command.
class MainGameSystem : public System, public ISignalOnPlayerDataSet {
 public:
  void OnInit(Frame& f) override;
  void Update(Frame& f) override;
  void OnPlayerDataSet(Frame& f, PlayerRef player) override;

  static void ResetMap(Frame& f);
};
