#pragma once
// Payload: a machine in the middle of the map walks for the team that has more people beside it, along that team's path
// to its end.

#include "simulation/model/System.h"

class PayloadSystem : public System {
 public:
  void OnInit(Frame& f) override;
  void Update(Frame& f) override;
};
