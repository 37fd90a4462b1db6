#pragma once

#include "simulation/model/System.h"

// The second match of a new player: he plunders alone on a prepared map, and for the last minute rivals join him.
class Tutorial2System : public System {
 public:
  void OnInit(Frame& f) override;
  void Update(Frame& f) override;
};
